export const SEGMENTED_TRACK = 'relative isolate grid auto-cols-fr grid-flow-col rounded-md bg-foreground/6 p-0.5'

/** Slides under the selected one of `count` equal segments. */
export function SegmentedHighlight({ index, count }: { index: number; count: number }) {
  return (
    <span
      aria-hidden="true"
      style={{ width: `calc((100% - 4px) / ${count})`, translate: `${index * 100}%` }}
      className="absolute inset-y-0.5 start-0.5 -z-1 rounded-sm bg-card shadow-card transition-[translate] duration-200 ease-out motion-reduce:transition-none dark:bg-foreground/14"
    />
  )
}
