import type { VoiceInputDictationPostProcessLevel } from './dictation-polish-level'
import type { VoiceInputCaptureIntent } from './selection-context'
import type { VoiceInputEvent, VoiceInputTimerId } from './session-events'
import type { VoiceInputCaptureInput } from './session-state'

/** The session's effects. The runner runs them in order and reports back with events. */
export type VoiceInputEffect =
  | { readonly type: 'busy_feedback' }
  | { readonly type: 'none' }
  /** Without an id it clears every timer. */
  | { readonly type: 'clear_timer'; readonly timerId?: VoiceInputTimerId }
  | {
      readonly type: 'schedule_timer'
      readonly timerId: VoiceInputTimerId
      readonly delayMs: number
      readonly event: VoiceInputEvent
    }
  | { readonly type: 'start_recording' }
  /** Within the budget a microphone that is not ready yet may run on. */
  | { readonly type: 'stop_recording'; readonly drainBudgetMs?: number }
  | { readonly type: 'cancel_recording' }
  | {
      readonly type: 'retry_transcription'
      readonly entryId: string
      readonly input: VoiceInputCaptureInput
      readonly polishLevel: VoiceInputDictationPostProcessLevel
    }
  | { readonly type: 'polish_dictation_transcript'; readonly polishLevel: VoiceInputDictationPostProcessLevel }
  | { readonly type: 'release_transcription' }
  | { readonly type: 'start_ai_query'; readonly query: string; readonly intent: 'selection' | 'question' }
  | { readonly type: 'cancel_ai_query' }
  /** Without a source the question comes from the ring. */
  | { readonly type: 'submit_server_askai'; readonly query: string; readonly source?: 'desktop_handoff' }
  | { readonly type: 'capture_selection'; readonly intent: VoiceInputCaptureIntent }
  | { readonly type: 'abort_context_capture' }
  | { readonly type: 'release_selection_target' }
  | { readonly type: 'observe_popup_placement'; readonly observationId?: string }
  | { readonly type: 'cancel_popup_placement' }
  | { readonly type: 'release_selection_observation'; readonly observationId: string }
  | { readonly type: 'paste_text'; readonly text: string; readonly intent: TextInsertionIntent }
  | { readonly type: 'copy_to_clipboard'; readonly text: string }
  | { readonly type: 'abort_delivery' }
  | { readonly type: 'open_permission_access' }
  | { readonly type: 'play_latch_cue' }

/** Into whatever has the focus, or over the selection that was read. */
export type TextInsertionIntent = 'current-focus' | 'selection'

/** Stops everything that a session runs; also the first effects of every new take. */
export const SESSION_EXIT_EFFECTS: readonly VoiceInputEffect[] = [
  { type: 'cancel_recording' },
  { type: 'cancel_ai_query' },
  { type: 'abort_context_capture' },
  { type: 'release_selection_target' },
  { type: 'abort_delivery' },
  { type: 'clear_timer' },
]

/** Nothing more is wanted of the selection that was read for the take. */
export const RELEASE_SELECTION_EFFECTS: readonly VoiceInputEffect[] = [
  { type: 'abort_context_capture' },
  { type: 'release_selection_target' },
]

export const SESSION_COMPLETION_CLEANUP_EFFECTS: readonly VoiceInputEffect[] = [
  ...RELEASE_SELECTION_EFFECTS,
  { type: 'clear_timer' },
]
