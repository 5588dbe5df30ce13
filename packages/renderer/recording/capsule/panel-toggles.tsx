import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { MaterialSymbolIconExpandLess, MaterialSymbolIconFlag } from '#renderer/icons/audio-icons'
import { captionsTitle, markersTitle } from '#renderer/messages/recording-panels'
import { Button } from '#renderer/ui/button'
import type { RecordingNotice } from '../notices/notice-catalogue'
import { describeRecordingNotice } from '../notices/notice-copy'
import type { RecordingPanels } from './use-recording-panels'

interface PanelTogglesProps {
  panels: RecordingPanels
  aboveNotice: RecordingNotice | null
  hasFlag: boolean
}

function CaptionsGlyph() {
  return (
    <svg aria-hidden="true" viewBox="0 0 16 16" fill="none" stroke="currentColor" strokeWidth="1.25">
      <rect x="1.75" y="3.25" width="12.5" height="9.5" rx="2.25" />
      <path strokeLinecap="round" d="M4.5 7h2M8.5 7h3M4.5 9.75h4M10.5 9.75h1" />
    </svg>
  )
}

/** While all panels are closed, a waiting notice shows as a dot on the caret, which then opens that notice. */
export function PanelToggles({ panels, aboveNotice, hasFlag }: PanelTogglesProps) {
  const { panel, sheetOpen } = panels
  const waiting = panel === null && !sheetOpen ? aboveNotice : null
  const label = waiting ? describeRecordingNotice(waiting).title : captionsTitle()
  const isOpen = panel === 'captions'
  return (
    <>
      <Button
        variant="ghost"
        size="lg"
        aria-label={label}
        aria-expanded={isOpen}
        data-tip={label}
        className="relative gap-0.5 ps-2 pe-1.5"
        onMouseDown={keepFocus}
        onClick={waiting ? panels.openNotice : panels.toggleCaptions}
      >
        <CaptionsGlyph />
        <MaterialSymbolIconExpandLess className={isOpen ? 'size-3.5 rotate-180' : 'size-3.5'} />
        {waiting && (
          <i className="absolute start-5 top-1.5 size-1.5 rounded-full bg-warning-mark ring-2 ring-popover" />
        )}
      </Button>
      {hasFlag && (
        <Button
          variant="ghost"
          size="icon-lg"
          aria-label={markersTitle()}
          aria-expanded={panel === 'markers'}
          data-tip={markersTitle()}
          onMouseDown={keepFocus}
          onClick={panels.toggleMarkers}
        >
          <MaterialSymbolIconFlag />
        </Button>
      )}
    </>
  )
}
