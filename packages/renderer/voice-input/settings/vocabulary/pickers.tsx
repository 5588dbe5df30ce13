/*
 * Provides a general option picker for the vocabulary settings and a language picker built on it.
 * The language picker only prepares options and the current value; selection, layout and the
 * filtering of empty choices stay in the general one. Both are controlled: the parent holds the
 * value and receives changes through a callback.
 */
import { Fragment } from 'react'
import { findTranscriptionLanguage, TRANSCRIPTION_LANGUAGES } from '#renderer/messages/transcription-languages'
import { vocabularyAutomatic, vocabularyLanguage, vocabularyOption } from '#renderer/messages/voice-input-settings'
import { MENU_RULE } from '#renderer/ui/popup-look'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#renderer/ui/select'

interface PickerProps {
  readonly value: string
  readonly disabled?: boolean
  readonly onChange: (value: string) => void
}

interface VocabularyOptionPickerProps extends PickerProps {
  /**
   * The flag draws a separating line after the option, as below the automatic choice in the
   * language list.
   */
  readonly options: readonly { readonly value: string; readonly label: string; readonly hasRuleBelow?: boolean }[]
  readonly label?: string
}

export function VocabularyOptionPicker({
  options,
  label = vocabularyOption(),
  value,
  disabled,
  onChange,
}: VocabularyOptionPickerProps) {
  // The select may report null, but the callback accepts only strings, so null is dropped here.
  return (
    <Select items={options} value={value} disabled={disabled} onValueChange={(next) => next !== null && onChange(next)}>
      <SelectTrigger aria-label={label} className="w-40 text-row">
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end">
        {options.map((option) => (
          <Fragment key={option.value}>
            <SelectItem value={option.value}>{option.label}</SelectItem>
            {option.hasRuleBelow && <div className={MENU_RULE} />}
          </Fragment>
        ))}
      </SelectContent>
    </Select>
  )
}

/** The value is `auto` or an ISO 639-3 code. */
export function VocabularyLanguagePicker({ value, ...props }: PickerProps) {
  const options = [
    { value: 'auto', label: vocabularyAutomatic(), hasRuleBelow: true },
    ...TRANSCRIPTION_LANGUAGES.map(({ settingsCode, nativeName }) => ({ value: settingsCode, label: nativeName })),
  ]
  // Maps a recognised value to the code used in the options, so that the select finds a matching
  // entry. A value that the lookup does not find is kept as it is.
  const current = findTranscriptionLanguage(value)?.settingsCode ?? value
  // The raw value was taken out of the props above, so the spread cannot overwrite the mapped one;
  // it passes on the callback and the disabled flag.
  return <VocabularyOptionPicker options={options} label={vocabularyLanguage()} value={current} {...props} />
}
