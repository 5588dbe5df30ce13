import { uiLoading } from '#renderer/messages/ui'
import { Skeleton } from '#renderer/ui/skeleton'

const SIDEBAR_GROUPS = [
  ['w-24', 'w-32', 'w-20'],
  ['w-28', 'w-20', 'w-36', 'w-24'],
]

const DRAG_STRIP = <div className="app-drag-region h-12 shrink-0" />

/** Stands in for the workspace or the settings window while its route loads. The window can be moved meanwhile. */
export function AppShellSkeleton() {
  return (
    <div data-app-shell="root" aria-busy="true" className="relative h-dvh w-full overflow-clip">
      <div data-workspace-drag-underlay="" className="app-drag-region absolute inset-x-0 top-0 h-12" />
      <output aria-live="polite" aria-label={uiLoading()} className="flex size-full">
        <div className="flex w-(--sidebar-width) shrink-0 flex-col px-5 pb-4 max-md:hidden">
          {DRAG_STRIP}
          {SIDEBAR_GROUPS.map((widths) => (
            <div key={widths.join()} className="mt-2 mb-6 flex flex-col gap-5">
              {widths.map((width) => (
                <Skeleton key={width} className={`h-3.5 ${width}`} />
              ))}
            </div>
          ))}
          <div className="mt-auto mb-4 h-px bg-border" />
          <Skeleton className="h-6 w-full" />
        </div>
        <div className="flex-1 border-l border-border bg-background">
          {DRAG_STRIP}
          <div className="mx-auto flex max-w-180 flex-col gap-3 px-8">
            <Skeleton className="h-7 w-56" />
            <Skeleton className="h-3.5 w-2/3" />
            <div className="mt-5 flex items-center gap-4">
              <Skeleton className="size-14 rounded-full" />
              <div className="flex flex-col gap-2">
                <Skeleton className="h-4 w-36" />
                <Skeleton className="h-3 w-48" />
              </div>
            </div>
            <SectionSkeleton />
            <SectionSkeleton />
          </div>
        </div>
      </output>
    </div>
  )
}

function SectionSkeleton() {
  return (
    <div className="mt-6 flex flex-col gap-3">
      <Skeleton className="h-4 w-28" />
      <div className="h-px bg-border" />
      <Skeleton className="h-3.5 w-full" />
      <Skeleton className="h-3.5 w-5/6" />
      <Skeleton className="h-3.5 w-3/5" />
    </div>
  )
}
