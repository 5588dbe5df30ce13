import { SEGMENTED_TRACK, SegmentedHighlight } from '../segmented-highlight'

interface UsageSegmentedControlProps<Value extends string> {
  /** Absent when none of the options is selected. */
  readonly value: Value | undefined
  readonly options: readonly { readonly value: Value; readonly label: string }[]
  readonly ariaLabel: string
  /** Groups the radio buttons. */
  readonly name: string
  readonly onChange: (value: Value) => void
}

export function UsageSegmentedControl<Value extends string>(props: UsageSegmentedControlProps<Value>) {
  const { value, options, ariaLabel, name, onChange } = props
  const selectedIndex = options.findIndex((option) => option.value === value)
  return (
    <fieldset className={SEGMENTED_TRACK}>
      <legend className="sr-only">{ariaLabel}</legend>
      {selectedIndex >= 0 && <SegmentedHighlight index={selectedIndex} count={options.length} />}
      {options.map((option) => (
        <label
          key={option.value}
          className="relative grid h-6.5 min-w-0 place-items-center rounded-sm px-1 text-xs @md:px-2 font-medium text-muted-foreground outline-ring has-checked:text-foreground has-focus-visible:outline-2"
        >
          <input
            type="radio"
            name={name}
            value={option.value}
            checked={option.value === value}
            className="absolute inset-0 size-full appearance-none opacity-0"
            onChange={() => onChange(option.value)}
          />
          <span title={option.label} className="pointer-events-none max-w-full truncate">
            {option.label}
          </span>
        </label>
      ))}
    </fieldset>
  )
}
