import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'
import { CATALOGUE_GRID } from '../catalogue/catalogue-page'

export function CardSkeletons({ count, className }: { count: number; className?: string }) {
  return (
    <div aria-hidden="true" className={joinClassNames('grid gap-3', className)}>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders are all alike
        <div key={index} className="flex min-h-26 flex-col gap-3 rounded-lg bg-card p-3 shadow-card">
          <div className="flex items-center gap-2.5">
            <Skeleton className="size-8 rounded-md" />
            <div className="flex flex-col gap-2">
              <Skeleton className="h-3 w-28" />
              <Skeleton className="h-2.5 w-20" />
            </div>
          </div>
          <Skeleton className="h-3 w-4/5" />
        </div>
      ))}
    </div>
  )
}

export function ConnectorsSkeleton() {
  return (
    <div aria-hidden="true">
      <div className="mb-4 flex h-7 items-center gap-2">
        <Skeleton className="h-7 w-16 rounded-full" />
        <Skeleton className="h-7 w-20 rounded-full" />
      </div>
      <CardSkeletons count={4} className={CATALOGUE_GRID} />
    </div>
  )
}
