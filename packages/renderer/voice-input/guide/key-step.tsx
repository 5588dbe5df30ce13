import { useEffect, useState } from 'react'
import { hasMacKeyboard } from '#renderer/foundation/browser/keyboard-chords'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { guideKeyOptions } from '#renderer/messages/voice-input-guide'
import type { VoiceInputSettingsPatch } from '#shared/ipc/voice-input'
import {
  areShortcutChordsEqual,
  DEFAULT_ASSISTANT_SHORTCUT,
  DEFAULT_DICTATION_SHORTCUT,
  isAssistantSpaceSupersetOfDictation,
  type VoiceInputActivationShortcut,
  type VoiceInputShortcutSlots,
} from '#shared/voice-input-domain/shortcut-chord'
import { ShortcutKeyCaps } from '../key-caps'
import { saveVoiceSettings } from '../settings/voice-keyboard-actions'
import { formatActivationShortcut } from '../shortcut-labels'
import { CuePanel } from './cue-panel'
import { keyCue } from './cues'
import type { VoiceGuideEvent, VoiceGuideState } from './guide-state'
import { useShortcutProbe } from './use-shortcut-probe'

const NO_RESPONSE_MS = 10_000

const listOptions = (): readonly VoiceInputActivationShortcut[] => [
  DEFAULT_DICTATION_SHORTCUT,
  // On a Mac, Control and Option are the screen reader's own keys.
  { keys: ['control', hasMacKeyboard() ? 'command' : 'option'] },
  { keys: ['option', 'command'] },
]

/** An assistant chord of "the dictation keys plus Space" follows along: a keyboard without Fn cannot press it either. */
function toPatch(
  { keys }: VoiceInputActivationShortcut,
  { dictationShortcut, assistantShortcut }: VoiceInputShortcutSlots,
): VoiceInputSettingsPatch {
  const follows =
    assistantShortcut !== null &&
    (areShortcutChordsEqual(assistantShortcut, DEFAULT_ASSISTANT_SHORTCUT) ||
      isAssistantSpaceSupersetOfDictation(dictationShortcut, assistantShortcut))
  return { dictationShortcut: { keys: [...keys] }, ...(follows && { assistantShortcut: { keys: [...keys, 'space'] } }) }
}

interface KeyStepProps {
  readonly state: VoiceGuideState
  readonly slots: VoiceInputShortcutSlots
  readonly dispatch: (event: VoiceGuideEvent) => void
}

function ShortcutSwitcher({ state, slots, dispatch }: KeyStepProps) {
  const { dictationShortcut, assistantShortcut } = slots
  const [applying, setApplying] = useState<VoiceInputActivationShortcut | null>(null)
  const options = listOptions().filter(
    (option) => assistantShortcut === null || !areShortcutChordsEqual(option, assistantShortcut),
  )

  async function apply(option: VoiceInputActivationShortcut): Promise<void> {
    setApplying(option)
    if (await saveVoiceSettings(toPatch(option, slots))) dispatch({ type: 'shortcut-changed' })
    setApplying(null)
  }
  // A disabled button would lose the focus.
  const isBlocked = applying !== null || state.phase === 'hold'
  return (
    <fieldset className="mt-auto">
      <legend className="pb-2 text-xs text-muted-foreground">{guideKeyOptions()}</legend>
      <div className="flex flex-wrap gap-2">
        {options.map((option) => {
          const isCurrent = areShortcutChordsEqual(option, dictationShortcut)
          return (
            <button
              key={option.keys.join()}
              type="button"
              aria-label={formatActivationShortcut(option)}
              aria-pressed={isCurrent}
              aria-busy={option === applying}
              aria-disabled={isBlocked}
              className="flex h-10 items-center gap-1.5 rounded-lg border border-border px-2 outline-ring focus-visible:outline-2 not-aria-disabled:hover:bg-foreground/4 aria-disabled:opacity-60 aria-pressed:border-primary"
              onClick={isCurrent || isBlocked ? undefined : () => void apply(option)}
            >
              <ShortcutKeyCaps keys={option.keys} />
              {isCurrent && <ControlIconCheck className="size-3.5 text-primary" />}
            </button>
          )
        })}
      </div>
    </fieldset>
  )
}

/** The probe runs in this step only, since the later steps need real sessions. */
export function KeyStep(props: KeyStepProps) {
  const { state, slots, dispatch } = props
  useShortcutProbe((notification) => dispatch({ type: `probe-${notification}` }))

  const isWaiting = state.phase === 'idle'
  useEffect(() => {
    if (!isWaiting) return
    const timer = setTimeout(() => dispatch({ type: 'probe-silent' }), NO_RESPONSE_MS)
    return () => clearTimeout(timer)
  }, [isWaiting, dispatch])

  return (
    <>
      <CuePanel cue={keyCue(state, slots.dictationShortcut)} />
      <ShortcutSwitcher {...props} />
    </>
  )
}
