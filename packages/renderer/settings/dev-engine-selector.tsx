/*
 * Draws a segmented control for choosing the memo engine. One table supplies the buttons, the
 * highlight's position and the type of value that `onSelect` receives, so a new entry there
 * extends all three.
 */
import { SEGMENTED_TRACK, SegmentedHighlight } from './segmented-highlight'

// Only developers see these, so they are not translated.
const MEMO_ENGINES = [
  { value: 'v2', label: 'Rich text' },
  { value: 'block', label: 'Blocks' },
] as const

interface DevEngineSelectorProps {
  readonly engine: string
  readonly onSelect: (engine: (typeof MEMO_ENGINES)[number]['value']) => void
}

export function DevEngineSelector({ engine, onSelect }: DevEngineSelectorProps) {
  // An engine that is not in the table gives -1, which is raised to 0 below: the highlight rests
  // on the first segment, but no button counts as pressed.
  const index = MEMO_ENGINES.findIndex(({ value }) => value === engine)
  return (
    <div className={SEGMENTED_TRACK}>
      <SegmentedHighlight index={Math.max(0, index)} count={MEMO_ENGINES.length} />
      {MEMO_ENGINES.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          aria-pressed={value === engine}
          data-testid={`settings-dev-engine-${value}`}
          className="h-6 rounded-sm px-3 text-xs font-medium text-muted-foreground outline-ring focus-visible:outline-2 aria-pressed:text-foreground"
          onClick={() => onSelect(value)}
        >
          {label}
        </button>
      ))}
    </div>
  )
}
