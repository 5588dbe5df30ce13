import { Fragment, useState } from 'react'
import { findTranscriptionLanguage, TRANSCRIPTION_LANGUAGES } from '#renderer/messages/transcription-languages'
import { vocabularyAutomatic, vocabularyLanguage, vocabularyOption } from '#renderer/messages/voice-input-settings'
import { Popover, PopoverContent } from '#renderer/ui/popover'
import { MENU_RULE } from '#renderer/ui/popup-look'
import { Choice, ChoiceTrigger } from '../choice-popover'

interface PickerProps {
  readonly value: string
  readonly disabled?: boolean
  readonly onChange: (value: string) => void
}

interface VocabularyOptionPickerProps extends PickerProps {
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
  const [isOpen, setOpen] = useState(false)
  const shown = options.find((option) => option.value === value)?.label ?? value

  function choose(next: string): void {
    onChange(next)
    setOpen(false)
  }
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <ChoiceTrigger aria-label={`${label}: ${shown}`} disabled={disabled} className="min-w-40">
        {shown}
      </ChoiceTrigger>
      <PopoverContent aria-label={label} align="end" sideOffset={8} className="w-auto min-w-48 p-1">
        {options.map((option) => (
          <Fragment key={option.value}>
            <Choice label={option.label} isSelected={option.value === value} onSelect={() => choose(option.value)} />
            {option.hasRuleBelow && <div className={MENU_RULE} />}
          </Fragment>
        ))}
      </PopoverContent>
    </Popover>
  )
}

/** The value is `auto` or an ISO 639-3 code. */
export function VocabularyLanguagePicker({ value, ...props }: PickerProps) {
  const options = [
    { value: 'auto', label: vocabularyAutomatic(), hasRuleBelow: true },
    ...TRANSCRIPTION_LANGUAGES.map(({ settingsCode, nativeName }) => ({ value: settingsCode, label: nativeName })),
  ]
  const current = findTranscriptionLanguage(value)?.settingsCode ?? value
  return <VocabularyOptionPicker options={options} label={vocabularyLanguage()} value={current} {...props} />
}
