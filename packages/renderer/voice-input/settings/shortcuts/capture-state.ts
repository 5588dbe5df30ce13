/*
 * Holds the vocabulary and the starting value of a state machine that records keyboard chords for
 * two slots, dictation and assistant. Actions go in, and a transition pairs the next UI state with
 * effects to run, such as the capture request or a save. Each slot has its own field state and
 * save epoch, while one active capture and one capture epoch are shared by both. Effects that
 * start slow work carry an epoch, and the settling action brings it back, so a late answer can be
 * told from a current one.
 */
import type { ShortcutCaptureEvent } from '#shared/ipc/voice-input'
import type { Transition } from '#shared/state/effect-loop'
import type {
  ShortcutKey,
  ShortcutSlotId,
  ShortcutSpecRejectionReason,
  VoiceInputActivationShortcut,
} from '#shared/voice-input-domain/shortcut-chord'

/**
 * An error code is an open string, while a rejection reason comes from a closed union, so
 * consumers need a fallback text only for errors.
 */
export type ShortcutProblem =
  | { readonly kind: 'error'; readonly code: string }
  | { readonly kind: 'rejection'; readonly reason: ShortcutSpecRejectionReason }

/** The signature names the chords that were shown when the attempt began. */
export type ShortcutCaptureFeedback = ShortcutProblem & {
  /**
   * Tells two otherwise equal problems apart, so a repeated failure can be shown as a new one.
   */
  readonly sequence: number
  readonly shortcutSignature: string
}

export type ShortcutFieldState =
  | { readonly phase: 'idle'; readonly feedback: ShortcutCaptureFeedback | null }
  | {
      readonly phase: 'capturing'
      readonly previewKeys: readonly ShortcutKey[]
      readonly feedback: ShortcutCaptureFeedback | null
    }
  /** Null while the assistant slot is being cleared. */
  | { readonly phase: 'saving'; readonly pendingShortcut: VoiceInputActivationShortcut | null }

/** The event stream has reported the chord; the save waits for the capture request to return. */
interface PendingCaptureCompletion {
  /**
   * Both epochs are kept because the two halves end at different times: one identifies the capture
   * that is still returning, the other the save that follows it.
   */
  readonly captureEpoch: number
  readonly saveEpoch: number
  readonly shortcutSignature: string
}

export interface ShortcutSlotCaptureState {
  readonly uiState: ShortcutFieldState
  /**
   * Counted per slot, so a save in one slot does not make a running save in the other look
   * outdated.
   */
  readonly saveEpoch: number
  readonly pendingCaptureCompletion: PendingCaptureCompletion | null
}

export interface ActiveShortcutCapture {
  readonly slot: ShortcutSlotId
  readonly captureEpoch: number
  readonly shortcutSignature: string
  /** The core's id of this capture, known from its first event. */
  readonly streamCaptureId: string | null
  /** The core allows one capture at a time, so the request waits until an earlier cancel has returned. */
  readonly awaitingCancel: boolean
}

export interface ShortcutCaptureUiState {
  readonly isCaptureReady: boolean
  /** Results that carry an older epoch are dropped. */
  readonly captureEpoch: number
  readonly activeCapture: ActiveShortcutCapture | null
  /**
   * Stream ids are separate from the local epochs: the core assigns them, and they are known only
   * once an event arrives.
   */
  readonly retiredCaptureIds: ReadonlySet<string>
  readonly feedbackSequence: number
  readonly slots: Readonly<Record<ShortcutSlotId, ShortcutSlotCaptureState>>
}

export type ShortcutCaptureOutcome =
  | { readonly kind: 'captured'; readonly shortcut: VoiceInputActivationShortcut }
  | { readonly kind: 'error'; readonly code: string }

export type ShortcutSaveResult =
  { readonly success: true } | { readonly success: false; readonly error: { readonly code: string } }

export interface ShortcutToSave {
  readonly slot: ShortcutSlotId
  readonly shortcut: VoiceInputActivationShortcut | null
}

interface CaptureRef {
  readonly slot: ShortcutSlotId
  readonly captureEpoch: number
}

export type ShortcutCaptureAction =
  | { readonly type: 'readiness_changed'; readonly isCaptureReady: boolean }
  | {
      readonly type: 'start_capture_requested'
      readonly slot: ShortcutSlotId
      readonly hasCaptureBridge: boolean
      readonly shortcutSignature: string
      /**
       * The state records a wait only inside an active capture, so the sender must say whether an
       * earlier cancel is still outstanding.
       */
      readonly hasPendingCancel: boolean
    }
  | (CaptureRef & { readonly type: 'pending_cancel_drained' })
  | (CaptureRef & { readonly type: 'stream_event'; readonly event: ShortcutCaptureEvent })
  | (CaptureRef & { readonly type: 'capture_rpc_settled'; readonly outcome: ShortcutCaptureOutcome })
  | { readonly type: 'direct_save_requested'; readonly persist: ShortcutToSave; readonly shortcutSignature: string }
  | {
      readonly type: 'save_settled'
      readonly slot: ShortcutSlotId
      /**
       * Must be the epoch from the persist_slot effect that started this save, not the slot's
       * current one.
       */
      readonly saveEpoch: number
      readonly shortcutSignature: string
      readonly result: ShortcutSaveResult
    }
  | { readonly type: 'cancel_capture_requested'; readonly targetSlot?: ShortcutSlotId }
  | { readonly type: 'unmounted' }

export type ShortcutCaptureEffect =
  | { readonly type: 'clear_pending_sibling' | 'detach_stream' | 'cancel_native_capture' }
  | { readonly type: 'focus_trigger'; readonly slot: ShortcutSlotId }
  | (CaptureRef & { readonly type: 'wait_for_pending_cancel' | 'invoke_capture_rpc' })
  | {
      readonly type: 'persist_slot'
      readonly persist: ShortcutToSave
      readonly saveEpoch: number
      readonly shortcutSignature: string
    }

export type ShortcutCaptureTransition = Transition<ShortcutCaptureUiState, ShortcutCaptureEffect>

/**
 * One shared object, so it must be replaced and never changed in place.
 */
export const PLAIN_IDLE: ShortcutFieldState = { phase: 'idle', feedback: null }

export function createShortcutCaptureUiState(isCaptureReady: boolean): ShortcutCaptureUiState {
  // Both slots start with this same object. That works only while updates build a new slot object;
  // writing into it would change dictation and assistant together.
  const slot = { uiState: PLAIN_IDLE, saveEpoch: 0, pendingCaptureCompletion: null }
  return {
    isCaptureReady,
    captureEpoch: 0,
    activeCapture: null,
    retiredCaptureIds: new Set(),
    feedbackSequence: 0,
    slots: { dictation: slot, assistant: slot },
  }
}
