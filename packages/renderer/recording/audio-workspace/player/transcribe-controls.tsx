/*
 * Shows progress, a refresh button, nothing, or a language menu with a start button, depending on
 * where the transcription stands. The checks run in that order and the first match wins. All state
 * and actions come from the `transcription` object, so the component holds nothing itself.
 */
import { Menu } from '@base-ui/react/menu'
import { InterfaceIconChevronDown } from '#renderer/icons/workspace-icons'
import * as m from '#renderer/messages/audio-workspace'
import { findTranscriptionLanguage, TRANSCRIPTION_LANGUAGES } from '#renderer/messages/transcription-languages'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { MENU_ROW } from '#renderer/ui/popup-look'
import { Spinner } from '#renderer/ui/spinner'
import { TranslationCheckMark } from '../../translation/translation-target-menu'
import { AUTO_LANGUAGE, type TranscriptionControlState } from './use-transcription-control'

/**
 * A code that the lookup does not find gets the automatic label, which also names the
 * `AUTO_LANGUAGE` row.
 */
const languageLabel = (code: string) => findTranscriptionLanguage(code)?.nativeName ?? m.transcribeAutomatic()

export function TranscribeControls({ transcription }: { transcription: TranscriptionControlState }) {
  const { outcome, language, setLanguage } = transcription
  if (transcription.isTranscribing) {
    return (
      <output className="flex shrink-0 items-center gap-2 px-1 text-xs text-muted-foreground">
        <Spinner aria-hidden="true" className="size-3.5" />
        {m.transcribing()}
      </output>
    )
  }
  // This outcome does not allow a new start, so without this branch the user would be left with no
  // control at all. When a refresh is not possible either, nothing is rendered.
  if (outcome === 'unconfirmed') {
    return (
      transcription.canRefresh && (
        <Button
          variant="secondary"
          size="lg"
          disabled={transcription.isRefreshing}
          onClick={transcription.handleRefresh}
        >
          {m.transcribeRefresh()}
        </Button>
      )
    )
  }
  if (!transcription.canStartTranscription) return null

  // Builds the automatic row and the listed languages alike, so the check mark and the label
  // follow the same rule. `closeOnClick` is needed because a radio item leaves the menu open by
  // default.
  const row = (code: string) => (
    <Menu.RadioItem key={code} value={code} closeOnClick className={MENU_ROW}>
      <TranslationCheckMark selected={code === language} />
      {languageLabel(code)}
    </Menu.RadioItem>
  )
  // The first start and the retry share one button and one handler; only the label differs. A
  // retry uses the language that is selected at that moment, so the user can change it after a
  // failure.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={`${m.transcribeLanguage()} ${languageLabel(language)}`}
          render={<Button variant="secondary" size="lg" className="group/language" />}
        >
          {languageLabel(language)}
          <InterfaceIconChevronDown className="size-4 transition-transform group-aria-expanded/language:rotate-180" />
        </DropdownMenuTrigger>
        <DropdownMenuContent data-audio-workspace="" side="top" align="end" sideOffset={8}>
          <DropdownMenuRadioGroup value={language} onValueChange={(code: string) => setLanguage(code)}>
            {row(AUTO_LANGUAGE)}
            <DropdownMenuSeparator />
            {TRANSCRIPTION_LANGUAGES.map(({ code }) => row(code))}
          </DropdownMenuRadioGroup>
        </DropdownMenuContent>
      </DropdownMenu>
      <Button size="lg" className="px-3.5" onClick={transcription.handleTranscribe}>
        {transcription.isTranscriptionFailed ? uiRetry() : m.transcribe()}
      </Button>
    </>
  )
}
