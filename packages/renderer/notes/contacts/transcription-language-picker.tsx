import { useState } from 'react'
import { MaterialSymbolIconTranslate } from '#renderer/icons/audio-icons'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/workspace-icons'
import { findTranscriptionLanguage, TRANSCRIPTION_LANGUAGES } from '#renderer/messages/transcription-languages'
import { buttonClassNames } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'

interface TranscriptionLanguagePickerProps {
  /** A language code. One that is not offered is shown as it is. */
  value: string
  ariaLabel: string
  disabled?: boolean
  className?: string
  onChange(code: string): void
}

export function TranscriptionLanguagePicker({
  value,
  ariaLabel,
  disabled,
  className,
  onChange,
}: TranscriptionLanguagePickerProps) {
  const [open, setOpen] = useState(false)
  const selected = findTranscriptionLanguage(value)
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={ariaLabel}
        disabled={disabled}
        className={buttonClassNames({ variant: 'ghost', className })}
      >
        <MaterialSymbolIconTranslate />
        {selected?.nativeName ?? value}
        <InterfaceIconChevronDown className={joinClassNames('size-3 transition-transform', open && 'rotate-180')} />
      </PopoverTrigger>
      <PopoverContent align="end" sideOffset={8} className="flex w-auto min-w-40 flex-col p-1">
        {TRANSCRIPTION_LANGUAGES.map((language) => (
          <button
            key={language.code}
            type="button"
            aria-pressed={language === selected}
            className="flex min-h-7 items-center justify-between gap-3 rounded-md px-2 outline-none hover:bg-accent focus-visible:bg-accent"
            onClick={() => {
              onChange(language.code)
              setOpen(false)
            }}
          >
            <span lang={language.code}>{language.nativeName}</span>
            {language === selected && <ControlIconCheck className="size-3.5" />}
          </button>
        ))}
      </PopoverContent>
    </Popover>
  )
}
