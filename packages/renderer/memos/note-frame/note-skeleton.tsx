import { Skeleton } from '#renderer/ui/skeleton'

const MEMO_LINES = [
  ['w-full', 'w-11/12', 'w-3/5'],
  ['w-5/6', 'w-2/5'],
]

export function NoteSkeleton({ omitTitle = false }: { omitTitle?: boolean }) {
  const timeline = (
    <div data-slot="note-timeline-skeleton" aria-hidden="true" className="flex flex-col gap-10 pt-3.5">
      {MEMO_LINES.map((lines) => (
        <div key={lines.length} className="relative flex flex-col gap-3 ps-7">
          <Skeleton className="absolute start-0.75 size-3 rounded-full" />
          <Skeleton className="h-3 w-12" />
          {lines.map((width) => (
            <Skeleton key={width} className={`h-3 ${width}`} />
          ))}
        </div>
      ))}
    </div>
  )
  if (omitTitle) return timeline
  return (
    <div data-slot="note-skeleton" aria-hidden="true">
      <Skeleton className="mt-1 h-7 w-3/5" />
      <Skeleton className="mt-4 mb-4 h-3 w-32" />
      {timeline}
    </div>
  )
}
