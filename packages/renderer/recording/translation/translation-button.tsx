import { MaterialSymbolIconTranslate } from '#renderer/icons/audio-icons'
import {
  captionsTranslate,
  captionsTranslateOff,
  captionsTranslateUnavailable,
} from '#renderer/messages/recording-panels'
import { DropdownMenu, DropdownMenuItem, DropdownMenuSeparator, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { ToolbarButton } from '../capsule/panel-frame'
import { getRecordingSession } from '../engine/session-host'
import { TranslationCheckMark, TranslationTargetMenu } from './translation-target-menu'
import { translationTargetLabel } from './translation-targets'

const translateInto = (language: string | null) => getRecordingSession().dispatch({ type: 'set-translate', language })

/** Chooses the language into which the live captions are translated. */
export function TranslationButton({ target, isAvailable }: { target: string | null; isAvailable: boolean }) {
  const language = target && translationTargetLabel(target)
  const label = language ? `${captionsTranslate()} ${language}` : captionsTranslate()
  const tip = isAvailable ? label : captionsTranslateUnavailable()
  const header = (
    <>
      <DropdownMenuItem onClick={() => translateInto(null)}>
        <TranslationCheckMark selected={target === null} />
        {captionsTranslateOff()}
      </DropdownMenuItem>
      <DropdownMenuSeparator />
    </>
  )
  return (
    // A disabled button gets no pointer events, so the reason is on its wrapper.
    <span data-tip={tip} className="flex">
      <DropdownMenu>
        <DropdownMenuTrigger
          disabled={!isAvailable}
          className={language ? 'w-auto px-1.5' : undefined}
          render={<ToolbarButton label={label} />}
        >
          <MaterialSymbolIconTranslate />
          {language}
        </DropdownMenuTrigger>
        <TranslationTargetMenu side="top" align="end" value={target ?? ''} header={header} onChange={translateInto} />
      </DropdownMenu>
    </span>
  )
}
