import type { VoiceInputComposeToolStage } from './compose-request'
import type { VoiceInputDictationPostProcessLevel } from './dictation-polish-level'
import type { VoiceInputHistoryTranscriptionFailure, VoiceInputHistoryTrigger } from './history-entry'
import type { VoiceInputFnSystemSuppressionStatus, VoiceInputTapTier } from './key-listener-vocabulary'
import type { VoiceInputResult } from './result-card'
import type {
  VoiceInputContextCapture,
  VoiceInputPopupPlacement,
  VoiceInputSelectionObservation,
} from './selection-context'
import type {
  NativeListenerStatus,
  VoiceInputMode,
  VoiceInputRingPurpose,
  VoiceInputTranscript,
} from './session-events'
import type { VoiceInputToast, VoiceInputUnsupportedHandoff } from './session-toast'
import {
  DEFAULT_ASSISTANT_SHORTCUT,
  DEFAULT_DICTATION_SHORTCUT,
  type ShortcutSlotId,
  type VoiceInputActivationShortcut,
} from './shortcut-chord'

/** What a take is for. While the selection is being read it is not yet decided. */
export type VoiceInputPurpose = 'dictation' | 'selection_rewrite' | 'desktop_assistant' | 'ring_ask' | 'determining'

export type VoiceInputCaptureInput =
  { readonly source: 'microphone' } | { readonly source: 'ring'; readonly purpose: VoiceInputRingPurpose }

/** Why a text is shown in a card: it could not be typed, may not have been typed, or is meant to be read. */
export const RESULT_REASONS = ['not-delivered', 'unknown', 'answer'] as const
export type VoiceInputResultReason = (typeof RESULT_REASONS)[number]

export const POPUP_NOTICES = [
  'selection_unreadable',
  'context_unavailable',
  'instruction_too_long',
  'truncated_reply',
] as const
export type VoiceInputPopupNotice = (typeof POPUP_NOTICES)[number]

/** The levels of polish: asked of the first pass, and wished for by the user, which a second pass may apply. */
interface TranscriptionPlan {
  readonly initialLevel: VoiceInputDictationPostProcessLevel
  readonly dictationLevel: VoiceInputDictationPostProcessLevel
}

export type TranscriptionPhase =
  | { readonly kind: 'recognizing' }
  /** The text is there, the selection is still being read. */
  | { readonly kind: 'awaiting_context'; readonly transcript: VoiceInputTranscript }
  /** The raw text is there and is being polished. */
  | { readonly kind: 'polishing'; readonly transcript: VoiceInputTranscript }

export interface HoldSession {
  readonly kind: 'preparing_hold' | 'recording_hold'
  readonly startedAtMs: number
  readonly hasToggledMode: boolean
}

export interface LatchedSession {
  readonly kind: 'preparing_latched' | 'recording_latched'
  readonly input: VoiceInputCaptureInput
  readonly startedAtMs: number
  /** The chord was pressed again: letting go of it stops the take. */
  readonly stopPressArmed: boolean
}

export interface TranscribingSession {
  readonly kind: 'transcribing'
  readonly input: VoiceInputCaptureInput
  readonly progress: number
  readonly partialText: string
  readonly plan: TranscriptionPlan
  readonly phase: TranscriptionPhase
  readonly stoppedByDurationLimit?: true
  readonly retryAttemptCount?: number
  /** The answer takes so long that the user may cancel it. */
  readonly isOverdue?: true
  /** What is said now waits no longer for it. */
  readonly isGivenUp?: true
}

export interface ThinkingSession {
  readonly kind: 'thinking'
  readonly progress: number
  readonly intent: { readonly kind: 'selection' | 'question' }
  readonly userQuery: string
  readonly trigger: VoiceInputHistoryTrigger
  readonly toolStage: VoiceInputComposeToolStage | null
  readonly stoppedByDurationLimit?: true
}

export interface InsertingSession {
  readonly kind: 'inserting'
  readonly result: VoiceInputResult
  readonly intent: 'dictation' | 'assistant'
  readonly stoppedByDurationLimit?: true
  /** The user has long gone on to something else. */
  readonly isLate?: true
}

export interface SubmittingSession {
  readonly kind: 'submitting'
  readonly query: string
  readonly source: 'ring' | 'desktop_handoff'
  readonly handoff?: Omit<VoiceInputUnsupportedHandoff, 'shortcutArmed'>
  readonly isOverdue?: true
  readonly isGivenUp?: true
}

export interface RecoverableResultSession {
  readonly kind: 'recoverable_result'
  readonly result: VoiceInputResult
  readonly reason: VoiceInputResultReason
  readonly placement: VoiceInputPopupPlacement
  readonly notice?: VoiceInputPopupNotice
}

export interface RetryableErrorSession {
  readonly kind: 'retryable_error'
  readonly entryId: string
  readonly failure: VoiceInputHistoryTranscriptionFailure
  readonly attemptCount: number
  readonly input: VoiceInputCaptureInput
  readonly plan: TranscriptionPlan
}

export type VoiceInputSession =
  | { readonly kind: 'idle' }
  | HoldSession
  | LatchedSession
  | TranscribingSession
  | ThinkingSession
  | InsertingSession
  | SubmittingSession
  | RecoverableResultSession
  | RetryableErrorSession
  | { readonly kind: 'error'; readonly code: string; readonly message: string }

export type VoiceInputSessionKind = VoiceInputSession['kind']

export interface VoiceInputDiagnostics {
  readonly nativeListenerStatus: NativeListenerStatus
  /** Secure input is on: the system hides keystrokes from other programs, as for passwords. */
  readonly secureInput: boolean
  readonly fnSystemSuppression?: VoiceInputFnSystemSuppressionStatus
  readonly tapTier?: VoiceInputTapTier
}

export interface VoiceInputState {
  /** The current take or submission; late results for another one are dropped. */
  readonly sessionId: string | null
  /** Counts the sessions opened so far; the key listener knows a session by it. */
  readonly sessionSeq: number
  readonly captureSeq: number
  readonly toastSeq: number
  readonly purpose: VoiceInputPurpose
  readonly contextCapture: VoiceInputContextCapture
  /** Kept for placing the result card near the selection. */
  readonly contextPlacement: VoiceInputSelectionObservation | null
  readonly assistantEnabled: boolean
  /** The assistant can be entered by its chord or by Space. */
  readonly askEntryPointsEnabled: boolean
  readonly selectionAutoTriggerEnabled: boolean
  readonly dictationPostProcessLevel: VoiceInputDictationPostProcessLevel
  readonly dictationShortcut: VoiceInputActivationShortcut
  readonly assistantShortcut: VoiceInputActivationShortcut | null
  /** Older name of the dictation chord, always equal to it. */
  readonly activationShortcut: VoiceInputActivationShortcut
  readonly activeSlot: ShortcutSlotId
  /** How the assistant was engaged: by the user, or by a selection found at the start. */
  readonly assistantTrigger: 'query_toggle' | 'selection_auto' | null
  readonly mode: VoiceInputMode
  readonly session: VoiceInputSession
  /** The history entry that the current session tries again. */
  readonly recoveryEntryId: string | null
  /** The user has left since the take began: its text goes to the history, not into whatever has the focus. */
  readonly isUnattended: boolean
  readonly toast: VoiceInputToast | null
  readonly diagnostics: VoiceInputDiagnostics
  /** The time of the last event that counted. */
  readonly nowMs: number
}

export function createInitialVoiceInputState(nowMs: number = Date.now()): VoiceInputState {
  return {
    sessionId: null,
    sessionSeq: 0,
    captureSeq: 0,
    toastSeq: 0,
    purpose: 'dictation',
    contextCapture: { status: 'idle' },
    contextPlacement: null,
    assistantEnabled: true,
    askEntryPointsEnabled: true,
    selectionAutoTriggerEnabled: true,
    dictationPostProcessLevel: 1,
    dictationShortcut: DEFAULT_DICTATION_SHORTCUT,
    assistantShortcut: DEFAULT_ASSISTANT_SHORTCUT,
    activationShortcut: DEFAULT_DICTATION_SHORTCUT,
    activeSlot: 'dictation',
    assistantTrigger: null,
    mode: 'dictation',
    session: { kind: 'idle' },
    recoveryEntryId: null,
    isUnattended: false,
    toast: null,
    diagnostics: { nativeListenerStatus: { kind: 'idle' }, secureInput: false },
    nowMs,
  }
}
