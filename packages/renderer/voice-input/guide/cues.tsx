import type { ReactNode } from 'react'
import { hasMacKeyboard } from '#renderer/foundation/browser/keyboard-chords'
import * as m from '#renderer/messages/voice-input-guide'
import { voiceHistoryDeepPolish } from '#renderer/messages/voice-input-history'
import { voiceSettingsOpenKeyboard } from '#renderer/messages/voice-input-settings'
import { Button } from '#renderer/ui/button'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { isEmptyRecognition, toastText } from '../overlay/toast-text'
import { AudioInputDevicePicker } from '../settings/microphone/audio-input-device-picker'
import { useVoiceInputSettings } from '../settings/voice-input-settings'
import { openKeyboardSettings, saveVoiceSettings } from '../settings/voice-keyboard-actions'
import { isFnOnly, withChord, withElement } from './chord-text'
import type { Cue } from './cue-panel'
import type { VoiceGuideState } from './guide-state'

type Chord = VoiceInputActivationShortcut

function noResponseText(chord: Chord): string {
  if (!isFnOnly(chord)) return m.guideKeyNoResponse()
  return hasMacKeyboard() ? m.guideKeyNoFn() : m.guideKeyNoRightControl()
}

export function keyCue({ phase }: VoiceGuideState, chord: Chord): Cue {
  switch (phase) {
    case 'hold':
      return { icon: 'key', tone: 'live', text: m.guideKeyHold() }
    case 'done':
      return { icon: 'check', text: m.guideKeyDone() }
    case 'no_response':
      return { icon: 'key', tone: 'amber', text: noResponseText(chord) }
    case 'conflict': {
      const footer = (
        <Button variant="link" className="-ms-2" onClick={openKeyboardSettings}>
          {voiceSettingsOpenKeyboard()}
        </Button>
      )
      return { icon: 'warn', tone: 'warn', text: withChord(m.guideKeyConflict, chord), footer }
    }
    default:
      return { icon: 'key', text: withChord(m.guideKeyPrompt, chord) }
  }
}

function NothingHeard() {
  const { audioDevice } = useVoiceInputSettings()
  const [first, ...rest] = m.guideDictEmpty().split('\n')
  return (
    <div className="flex flex-col items-start gap-1.5">
      <p>{first}</p>
      <p>{rest.join(' ')}</p>
      <AudioInputDevicePicker
        selectedDeviceName={audioDevice}
        onSelect={(name) => void saveVoiceSettings({ audioDevice: name })}
      />
      <p>{m.guideDictEmptyClosing()}</p>
    </div>
  )
}

/** What the capsule says too, unless that is only that nothing was heard: then the user can do better. */
function failureText({ failure }: VoiceGuideState): string | null {
  return failure === null || isEmptyRecognition(failure) ? null : toastText(failure)
}

function withPolishSwitch(message: (params: { polish: string }) => string): ReactNode {
  return withElement(
    (polish) => message({ polish }),
    <strong className="font-semibold">{voiceHistoryDeepPolish()}</strong>,
  )
}

export function dictCue(state: VoiceGuideState, chord: Chord): Cue {
  const { phase, toggled, polishOn } = state
  const speak = { icon: 'mic', script: m.guideDictScript() } as const
  switch (phase) {
    case 'hold':
      return { ...speak, tone: 'live', text: withChord(m.guideListening, chord) }
    case 'think':
      return { ...speak, tone: 'live', text: m.guideDictThink() }
    case 'short':
      return { ...speak, tone: 'warn', text: withChord(m.guideDictShort, chord) }
    case 'wrong-slot':
      return { ...speak, tone: 'warn', text: withChord(m.guideDictWrongSlot, chord) }
    case 'empty':
      return { ...speak, tone: 'warn', text: failureText(state) ?? <NothingHeard /> }
    case 'polishing':
      return { icon: 'spark', tone: 'live', text: m.guidePolishing() }
    case 'polish-failed':
      return { icon: 'spark', tone: 'warn', text: withPolishSwitch(m.guidePolishFailed) }
    case 'done':
      if (!toggled) return { icon: 'spark', text: withPolishSwitch(m.guidePolishInvitation) }
      return { icon: 'spark', text: polishOn ? m.guidePolishOn() : m.guidePolishOff() }
    default:
      return { ...speak, text: withChord(m.guideDictPrompt, chord) }
  }
}

export function rewriteCue(state: VoiceGuideState, chord: Chord): Cue {
  const { phase, rewriteSelectionText, rewriteDraft } = state
  const speak = { icon: 'mic', quote: rewriteSelectionText || rewriteDraft, script: m.guideRewriteScript() } as const
  switch (phase) {
    case 'pick':
      return { icon: 'select', text: m.guideRewritePick() }
    case 'nosel':
      return { icon: 'select', tone: 'warn', text: withChord(m.guideRewriteNoSelection, chord) }
    case 'hold':
      return { ...speak, tone: 'live', text: withChord(m.guideListening, chord) }
    case 'think':
      return { ...speak, tone: 'live', text: m.guideRewriteThink() }
    case 'short':
      return { ...speak, tone: 'warn', text: failureText(state) ?? withChord(m.guideNoResult, chord) }
    case 'card':
      return { icon: 'select', tone: 'warn', text: m.guideRewriteCard() }
    case 'done':
      return { icon: 'check', text: m.guideRewriteDone() }
    default:
      return { ...speak, text: withChord(m.guideRewritePrompt, chord) }
  }
}

export function askCue(state: VoiceGuideState, chord: Chord): Cue {
  const speak = { icon: 'spark', script: m.guideAskScript() } as const
  switch (state.phase) {
    case 'hold':
      return { ...speak, tone: 'live', text: withChord(m.guideListening, chord) }
    case 'think':
      return { ...speak, tone: 'live', text: m.guideAskThink() }
    case 'short':
      return { ...speak, tone: 'warn', text: failureText(state) ?? withChord(m.guideNoResult, chord) }
    case 'wrong-slot':
      return { ...speak, tone: 'warn', text: withChord(m.guideAskWrongSlot, chord) }
    case 'card':
      return { icon: 'check', text: m.guideAskCard() }
    case 'done':
      return { icon: 'check', text: m.guideAskDone() }
    default:
      return { ...speak, text: withChord(m.guideAskPrompt, chord) }
  }
}
