import type { VoiceInputDictationPostProcessLevel } from '#shared/voice-input-domain/dictation-polish-level'
import type { VoiceInputMode } from '#shared/voice-input-domain/session-events'
import type { VoiceInputToast } from '#shared/voice-input-domain/session-toast'
import type { ShortcutSlotId } from '#shared/voice-input-domain/shortcut-chord'

export type GuideStep = 'perm' | 'key' | 'dict' | 'rewrite' | 'ask'

export type GuidePhase =
  /** Every step opens in this phase. */
  | 'idle'
  | 'hold'
  /** The press has ended and its result is pending. */
  | 'think'
  | 'done'
  | 'no_response'
  | 'conflict'
  /** The press produced no text. */
  | 'short'
  | 'wrong-slot'
  | 'empty'
  | 'polishing'
  | 'polish-failed'
  /** The user has to select text; in `nosel` they pressed the chord without. */
  | 'pick'
  | 'nosel'
  /** The result came as a card. */
  | 'card'

export interface VoiceGuideState {
  readonly flow: readonly GuideStep[]
  readonly permOnly: boolean
  readonly step: GuideStep
  readonly phase: GuidePhase
  readonly completed: readonly GuideStep[]
  /** The closing view after the last step is shown. */
  readonly unlocked: boolean
  readonly initialPolishOn: boolean
  readonly polishOn: boolean
  /** The user has used the polish switch. */
  readonly toggled: boolean
  /** The user has seen a polished text. */
  readonly sawPolish: boolean
  readonly dictValue: string
  readonly rewriteValue: string
  readonly rewriteDraft: string
  readonly rewriteSelectionText: string
  readonly dictTyped: string
  readonly dictPolished: string | null
  /** Set from a counted press until its result is known. Events of other sessions are ignored while it is null. */
  readonly pressStartedAtMs: number | null
  readonly pressedWithSelection: boolean
  readonly pressedSlot: ShortcutSlotId
  readonly pressedInAssistantMode: boolean
  readonly sawThinking: boolean
  /** Why the last press produced no text, if the core has said so. */
  readonly failure: VoiceInputToast | null
}

export type VoiceGuideEvent =
  | {
      readonly type: 'session-started'
      readonly atMs: number
      readonly hasSelection: boolean
      readonly slot: ShortcutSlotId
      readonly mode: VoiceInputMode
    }
  | { readonly type: 'session-ended' | 'session-aborted'; readonly atMs: number }
  | { readonly type: 'session-mode-changed'; readonly mode: VoiceInputMode }
  | { readonly type: 'session-thinking' | 'thinking-exited' | 'nothing-delivered' }
  | { readonly type: 'session-failed'; readonly toast: VoiceInputToast | null }
  | { readonly type: 'rewrite-card' | 'assistant-card' }
  | { readonly type: 'polish-ready'; readonly text: string }
  | { readonly type: 'toggle-polish' | 'polish-failed' }
  | { readonly type: 'text-changed'; readonly value: string }
  | { readonly type: 'selection-changed'; readonly hasSelection: boolean; readonly selectedText: string }
  | {
      readonly type: 'probe-down' | 'probe-up' | 'probe-conflict' | 'probe-reset' | 'probe-silent' | 'shortcut-changed'
    }
  | { readonly type: 'permissions-changed'; readonly granted: boolean }
  | { readonly type: 'next' | 'back' }

export interface VoiceGuideInput {
  readonly rewriteAvailable: boolean
  readonly askAvailable?: boolean
  readonly permOnly: boolean
  readonly permissionsGranted: boolean
  readonly initialPolishOn: boolean
  readonly content: { readonly draft: string }
}

export function createVoiceGuideState(input: VoiceGuideInput): VoiceGuideState {
  const { permissionsGranted, initialPolishOn, content } = input
  const practice: GuideStep[] = ['key', 'dict']
  if (input.rewriteAvailable) practice.push('rewrite')
  if (input.askAvailable !== false) practice.push('ask')
  const permOnly = input.permOnly && !permissionsGranted
  return {
    flow: permissionsGranted ? practice : ['perm', ...(permOnly ? [] : practice)],
    permOnly,
    step: permissionsGranted ? 'key' : 'perm',
    phase: 'idle',
    completed: permissionsGranted ? ['perm'] : [],
    unlocked: false,
    initialPolishOn,
    polishOn: false,
    toggled: false,
    sawPolish: false,
    dictValue: '',
    rewriteValue: content.draft,
    rewriteDraft: content.draft,
    rewriteSelectionText: '',
    dictTyped: '',
    dictPolished: null,
    pressStartedAtMs: null,
    pressedWithSelection: false,
    pressedSlot: 'dictation',
    pressedInAssistantMode: false,
    sawThinking: false,
    failure: null,
  }
}

/** The polish level to save: only one that the user chose after seeing both versions, and that is a change. */
export function chosenPolishLevel(state: VoiceGuideState): VoiceInputDictationPostProcessLevel | undefined {
  if (!state.sawPolish || state.polishOn === state.initialPolishOn) return undefined
  return state.polishOn ? 2 : 1
}
