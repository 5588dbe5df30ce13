/*
 * Lays out the settings row for one shortcut slot: title, detail, the capture field, buttons to
 * clear or reset, and a notice below. It keeps no state of its own; the chord, phase and callbacks
 * come from the session, and readiness comes from the availability. Both slots use the same
 * component, and the slot name selects the texts and whether clearing is offered.
 */
import { type ReactNode, useId } from 'react'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { voiceHistoryAskAi, voiceHistoryDictation } from '#renderer/messages/voice-input-history'
import * as m from '#renderer/messages/voice-input-settings'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import { areShortcutChordsEqual, type ShortcutSlotId } from '#shared/voice-input-domain/shortcut-chord'
import { formatActivationShortcut } from '../../shortcut-labels'
import type { ShortcutCaptureAvailability } from '../listener-availability'
import { ShortcutCaptureField } from './capture-field'
import { ShortcutCaptureFeedbackNotice } from './feedback-notice'
import { toFieldNotice } from './notices'
import type { ShortcutCaptureSession } from './use-capture-sessions'

/**
 * Holds the message functions themselves; the row calls them while rendering.
 */
const TEXTS = {
  dictation: {
    title: voiceHistoryDictation,
    detail: m.voiceSettingsDictationDetail,
    change: m.voiceSettingsChangeDictation,
  },
  assistant: {
    title: voiceHistoryAskAi,
    detail: m.voiceSettingsAssistantDetail,
    change: m.voiceSettingsChangeAssistant,
  },
} as const

/**
 * An icon alone has no accessible name, so the label is given both to assistive technology and to
 * the tip.
 */
function ShortcutCaptureIconButton({
  label,
  onClick,
  children,
}: {
  label: string
  onClick: () => void
  children: ReactNode
}) {
  return (
    <Button variant="ghost" size="icon-sm" aria-label={label} data-tip={label} onClick={onClick}>
      {children}
    </Button>
  )
}

interface ShortcutRowProps {
  readonly slot: ShortcutSlotId
  readonly session: ShortcutCaptureSession
  readonly availability: ShortcutCaptureAvailability
}

export function ShortcutRow({ slot, session, availability }: ShortcutRowProps) {
  const { shortcut, defaultShortcut, uiState } = session
  const { title, detail, change } = TEXTS[slot]
  // Links the capture field to the hidden text of the current chord. An id reference can still
  // read an element that is hidden, and useId keeps the ids of the two rows distinct.
  const chordId = useId()
  const isReady = availability.status === 'ready'
  // An empty slot does not count as default, so after the assistant chord is cleared the reset
  // button is still there to bring the default back.
  const isDefault = shortcut !== null && areShortcutChordsEqual(shortcut, defaultShortcut)
  const notice = toFieldNotice(session.activeFeedback, availability)

  // The ref must enclose the buttons as well as the field, because the session uses it to
  // recognise a press on a neighbouring control. Clearing is limited to the idle phase, while
  // reset stays available during a capture.
  const controls = (
    <div ref={session.controlsRef} className="flex items-center gap-1.5">
      {isReady && slot === 'assistant' && shortcut !== null && uiState.phase === 'idle' && (
        <ShortcutCaptureIconButton label={m.voiceSettingsClear()} onClick={session.clearShortcut}>
          <ControlIconClose className="size-4" />
        </ShortcutCaptureIconButton>
      )}
      {isReady && !isDefault && (
        <ShortcutCaptureIconButton label={m.voiceSettingsReset()} onClick={session.resetShortcut}>
          <InterfaceIconRefresh className="size-4" />
        </ShortcutCaptureIconButton>
      )}
      <ShortcutCaptureField session={session} isCaptureReady={isReady} changeLabel={change()} valueId={chordId} />
      <span id={chordId} hidden>
        {shortcut === null ? m.voiceSettingsUnset() : formatActivationShortcut(shortcut)}
      </span>
    </div>
  )
  return (
    <SettingsRow slot={`${slot}-shortcut-setting`} label={title()} description={detail()} control={controls}>
      {notice && <ShortcutCaptureFeedbackNotice notice={notice} />}
    </SettingsRow>
  )
}
