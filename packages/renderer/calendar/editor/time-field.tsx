import { useMemo, useState } from 'react'
import { FILLED_CHIP } from '../cards/card-controls'
import { SuggestionField } from '../cards/suggestion-field'
import { minuteText } from '../time-texts'
import { buildTimeOptions, NEXT_DAY_SUFFIX, parseTypedTime } from './time-options'

interface TimeFieldProps {
  label: string
  value: number | null
  /** Makes it the field of an end within a day from this start. */
  startMin?: number
  isEnd?: boolean
  onChange: (minute: number) => void
  /** Without it, an emptied field gets its time back. */
  onClear?: () => void
}

export function TimeField({ label, value, startMin, isEnd = false, onChange, onClear }: TimeFieldProps) {
  const [typed, setTyped] = useState<string | null>(null)
  const read = (text: string) => parseTypedTime(text, { value, isEnd, startMin })
  const current = (typed === null ? value : read(typed)) ?? value ?? 540
  const options = useMemo(() => buildTimeOptions(current, startMin), [current, startMin])
  const isNextDay = value !== null && startMin !== undefined && value <= startMin
  const shown = value === null ? '' : minuteText(value) + (isNextDay ? NEXT_DAY_SUFFIX : '')

  function apply(minute: number | null): void {
    setTyped(null)
    if (minute !== null && minute !== value) onChange(minute)
  }

  function commit(): void {
    if (typed?.trim() === '') onClear?.()
    apply(typed === null ? null : read(typed))
  }

  return (
    <SuggestionField
      aria-label={label}
      placeholder={label}
      aria-invalid={Boolean(typed?.trim()) && read(typed ?? '') === null}
      value={typed ?? shown}
      suggestions={options.map(({ value: minute, label: content, selected }) => ({
        key: String(minute),
        content,
        selected,
        choose: () => apply(minute),
      }))}
      onType={setTyped}
      onCommit={commit}
      onFocus={({ target }) => target.select()}
      className={`${FILLED_CHIP} field-sizing-content min-w-12 text-center aria-invalid:text-destructive placeholder:text-subtle-foreground`}
    />
  )
}
