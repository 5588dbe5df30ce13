import {
  handleAiDoneTransition,
  handleAiToolStageChanged,
  handleComposeSelectionTooLong,
  handleSelectionTextUnavailable,
  handleServerAskAiAccepted,
  handleServerAskAiUnconfirmed,
  handleUnsupportedHandoffEvent,
} from './assistant-transitions'
import { handlePopupDismissed, handlePopupPlacementResolved, handleTextDeliveryFinished } from './delivery-transitions'
import { handleFailureTransition, handleHudRetryClick } from './failure-transitions'
import {
  handleCaptureReady,
  handleFnDown,
  handleFnUp,
  handleLatchThresholdElapsed,
  handleMicrophoneBlocked,
  handleMicrophoneUnheard,
  handleModeUpdated,
  handleRecordingDurationWarning,
  handleRecordingInterrupted,
  handleRecordingToggleRequested,
  handleRingLongPress,
  handleRingRecordingRequested,
  handleUserLeft,
  resolveFnDownSlot,
  startProcessing,
  toggleAssistantMode,
} from './recording-transitions'
import { handleSelectionCaptureSettled } from './selection-transitions'
import type { VoiceInputEffect } from './session-effects'
import type { VoiceInputEvent, VoiceInputEventOf, VoiceInputEventType } from './session-events'
import {
  isAnswerOverdue,
  isCardSurfaceSession,
  isHold,
  isLatchedSessionEscapeCancelable,
  isRingCapture,
  isTooLongToLose,
  isVoiceInputBusy,
  resolveShouldShowCancel,
} from './session-selectors'
import type { VoiceInputState } from './session-state'
import { OTHER_RING_TOAST_MS, OVERDUE_ANSWER_MS } from './session-timings'
import { handleNativeListenerStatusChanged, handleSettingsUpdated } from './settings-transitions'
import { cancelSessionToIdle, setToast, touch, type VoiceInputTransition, withState } from './shared-transitions'
import {
  handleAnswerOverdue,
  handleContextCaptureWaitElapsed,
  handleDictationPolishCompleted,
  handlePartialTranscript,
  handleTranscribeDone,
} from './transcription-transitions'

/** All other events belong to the session whose id they carry and are dropped once it is over. */
const SESSION_FREE_EVENTS: ReadonlySet<VoiceInputEventType> = new Set([
  'FN_DOWN',
  'FN_UP',
  'RECORDING_TOGGLE_REQUESTED',
  'RING_RECORDING_REQUESTED',
  'INPUT_REJECTED',
  'MODE_UPDATED',
  'RESET_REQUESTED',
  'SYSTEM_DEACTIVATING',
  'APP_QUITTING',
  'SELECTION_OBSERVATION_RETIRED',
  'CLIPBOARD_CLEANUP_FAILED',
  'HISTORY_PERSISTENCE_FAILED',
  'USER_LEFT',
  'TOAST_DISMISSED',
  'TOAST_TIMEOUT_ELAPSED',
  'UNSUPPORTED_HANDOFF_SHORTCUT_DOWN',
  'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED',
  'UNSUPPORTED_HANDOFF_SHORTCUT_UP',
  'UNSUPPORTED_HANDOFF_CONFIRMED',
  'SETTINGS_UPDATED',
  'NATIVE_LISTENER_STATUS_CHANGED',
])

const BUSY_FEEDBACK: readonly VoiceInputEffect[] = [{ type: 'busy_feedback' }]

function isSessionBoundStaleEvent({ sessionId }: VoiceInputState, event: VoiceInputEvent): boolean {
  return event.sessionId !== undefined && event.sessionId !== sessionId && !SESSION_FREE_EVENTS.has(event.type)
}

function isDisabledAssistantFnDown(state: VoiceInputState, event: VoiceInputEvent): boolean {
  const isAssistantOff = !state.assistantEnabled || !state.askEntryPointsEnabled
  return isAssistantOff && event.type === 'FN_DOWN' && resolveFnDownSlot(event) === 'assistant'
}

function isBusyFeedbackTrigger(type: VoiceInputEventType): boolean {
  return (
    type === 'INPUT_REJECTED' ||
    type === 'FN_DOWN' ||
    type === 'RING_RECORDING_REQUESTED' ||
    type === 'RECORDING_TOGGLE_REQUESTED'
  )
}

function isThinkingInterruptEvent(type: VoiceInputEventType): boolean {
  switch (type) {
    case 'FN_DOWN':
    case 'RECORDING_TOGGLE_REQUESTED':
    case 'SPACE_TOGGLE_REQUESTED':
    case 'HUD_CANCEL_CLICKED':
    case 'CANCEL_REQUESTED':
    case 'ESCAPE_PRESSED':
    case 'RING_RECORDING_REQUESTED':
      return true
    default:
      return false
  }
}

function reduceVoiceInputEvent(state: VoiceInputState, event: VoiceInputEvent): VoiceInputTransition {
  const { type, atMs } = event
  if (isSessionBoundStaleEvent(state, event)) return withState(state)
  if (isDisabledAssistantFnDown(state, event)) return touch(state, atMs)
  const isRefused =
    (isVoiceInputBusy(state) && isBusyFeedbackTrigger(type)) ||
    (isRingCapture(state.session) && (type === 'INPUT_REJECTED' || type === 'FN_DOWN'))
  if (isRefused) return withState({ ...state, nowMs: atMs }, BUSY_FEEDBACK)
  if (state.session.kind === 'thinking' && isThinkingInterruptEvent(type)) return cancelSessionToIdle(state, atMs)
  return reduceRecordingAndControlEvent(state, event) ?? reduceWorkflowAndSurfaceEvent(state, event)
}

function abandonIf(condition: boolean, state: VoiceInputState, atMs: number): VoiceInputTransition {
  return condition ? cancelSessionToIdle(state, atMs) : touch(state, atMs)
}

/** After a long take, or while its answer is overdue, the recording stays in the history. */
function cancelByHand(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const cancelled = cancelSessionToIdle(state, atMs)
  if (!isAnswerOverdue(state) && !isTooLongToLose(state, atMs)) return cancelled
  return withState(setToast(cancelled.state, atMs, { kind: 'recording_kept' }), cancelled.effects)
}

function handleTimer(state: VoiceInputState, { timerId, atMs }: VoiceInputEventOf<'TIMER_FIRED'>) {
  switch (timerId) {
    case 'recording-threshold':
      return handleLatchThresholdElapsed(state, atMs)
    case 'context-capture-wait':
      return handleContextCaptureWaitElapsed(state, atMs)
    case 'overdue-answer':
      return handleAnswerOverdue(state, atMs)
  }
}

/** Keys, ring, recorder and controls; undefined for every other event. */
function reduceRecordingAndControlEvent(
  state: VoiceInputState,
  event: VoiceInputEvent,
): VoiceInputTransition | undefined {
  const { atMs } = event
  switch (event.type) {
    case 'SYSTEM_DEACTIVATING':
    case 'APP_QUITTING':
    case 'CANCEL_REQUESTED':
    case 'RESET_REQUESTED':
      return cancelSessionToIdle(state, atMs)
    case 'FN_DOWN':
      return handleFnDown(state, event)
    case 'FN_UP':
      return handleFnUp(state, atMs)
    case 'SHORTCUT_CANCELLED':
      // The keys were the beginning of another chord, or the system took them away from somebody who was speaking.
      if (event.reason === 'system_wake' || event.reason === 'session_active') return handleFnUp(state, atMs)
      return abandonIf(isHold(state.session), state, atMs)
    case 'SPACE_TOGGLE_REQUESTED':
      return toggleAssistantMode(state, atMs, event.initialChord)
    case 'MODE_UPDATED':
      return handleModeUpdated(state, atMs, event.mode)
    case 'RECORDING_TOGGLE_REQUESTED':
      return handleRecordingToggleRequested(state, atMs, event.sessionId)
    case 'RING_RECORDING_REQUESTED':
      return handleRingRecordingRequested(state, event)
    case 'RING_LONG_PRESS_CONFIRMED':
      return handleRingLongPress(state, atMs)
    case 'ESCAPE_PRESSED':
      return isLatchedSessionEscapeCancelable(state) ? cancelByHand(state, atMs) : withState(state)
    case 'HUD_CANCEL_CLICKED':
      return resolveShouldShowCancel(state) ? cancelByHand(state, atMs) : touch(state, atMs)
    case 'HUD_ERROR_CLOSE_CLICKED':
      return abandonIf(state.session.kind === 'retryable_error', state, atMs)
    case 'HUD_RETRY_CLICKED':
      return handleHudRetryClick(state, atMs)
    case 'RECORDING_LATCH_THRESHOLD_ELAPSED':
      return handleLatchThresholdElapsed(state, atMs)
    case 'TIMER_FIRED':
      return handleTimer(state, event)
    case 'RECORDING_DURATION_WARNING':
      return handleRecordingDurationWarning(state, atMs, event.remainingSeconds)
    case 'RECORDING_DURATION_LIMIT_REACHED':
      return startProcessing(state, atMs, { stoppedByDurationLimit: true })
    case 'MICROPHONE_UNHEARD':
      return handleMicrophoneUnheard(state, event)
    case 'RECORDING_INTERRUPTED':
      return handleRecordingInterrupted(state, atMs)
    case 'USER_LEFT':
      return handleUserLeft(state, atMs)
    case 'CAPTURE_READY':
      return handleCaptureReady(state, atMs)
    case 'MICROPHONE_BLOCKED':
      return handleMicrophoneBlocked(state, atMs)
    case 'OTHER_RING_PRESSED': {
      const { ringInUse } = event
      return withState(setToast(state, atMs, { kind: 'other_ring_pressed', ringInUse }, OTHER_RING_TOAST_MS))
    }
    default:
      return undefined
  }
}

/** What the workers answer, and what the user does with the result. */
function reduceWorkflowAndSurfaceEvent(state: VoiceInputState, event: VoiceInputEvent): VoiceInputTransition {
  const { atMs } = event
  switch (event.type) {
    case 'PARTIAL_TRANSCRIPT':
      return handlePartialTranscript(state, event)
    case 'TRANSCRIBE_DONE':
      return handleTranscribeDone(state, event)
    case 'DICTATION_POLISH_COMPLETED':
      return handleDictationPolishCompleted(state, event)
    case 'AI_TOOL_STAGE_CHANGED':
      return handleAiToolStageChanged(state, event)
    case 'AI_DONE':
      return handleAiDoneTransition(state, event)
    case 'COMPOSE_SELECTION_TOO_LONG':
      return handleComposeSelectionTooLong(state, atMs)
    case 'SELECTION_TEXT_UNAVAILABLE':
      return handleSelectionTextUnavailable(state, atMs)
    case 'SERVER_ASKAI_ACCEPTED':
      return handleServerAskAiAccepted(state, event)
    case 'SERVER_ASKAI_UNCONFIRMED':
      return handleServerAskAiUnconfirmed(state, event)
    case 'WORKFLOW_FAILED':
    case 'TRANSCRIPTION_FAILED':
    case 'AI_FAILED':
      return handleFailureTransition(state, event)
    case 'UNSUPPORTED_HANDOFF_SHORTCUT_DOWN':
    case 'UNSUPPORTED_HANDOFF_SHORTCUT_DISARMED':
    case 'UNSUPPORTED_HANDOFF_SHORTCUT_UP':
    case 'UNSUPPORTED_HANDOFF_CONFIRMED':
      return handleUnsupportedHandoffEvent(state, event)
    case 'SETTINGS_UPDATED':
      return handleSettingsUpdated(state, event)
    case 'NATIVE_LISTENER_STATUS_CHANGED':
      return handleNativeListenerStatusChanged(state, event)
    case 'SELECTION_CAPTURE_SETTLED':
      return handleSelectionCaptureSettled(state, event)
    case 'SELECTION_OBSERVATION_RETIRED':
      return state.contextPlacement?.id === event.observationId
        ? touch({ ...state, contextPlacement: null }, atMs)
        : withState(state)
    case 'TEXT_DELIVERY_FINISHED':
      return handleTextDeliveryFinished(state, event)
    case 'POPUP_PLACEMENT_RESOLVED':
      return handlePopupPlacementResolved(state, event)
    case 'POPUP_DISMISSED':
      return handlePopupDismissed(state, atMs)
    case 'COPY_CLICKED': {
      const body = isCardSurfaceSession(state.session) ? state.session.result.body : ''
      return withState({ ...state, nowMs: atMs }, body === '' ? [] : [{ type: 'copy_to_clipboard', text: body }])
    }
    case 'COPY_SUCCEEDED':
      return isCardSurfaceSession(state.session) ? touch({ ...state, toast: null }, atMs) : withState(state)
    case 'COPY_FAILED':
      return withState(setToast(state, atMs, { kind: 'copy_failed' }))
    case 'CLIPBOARD_CLEANUP_FAILED':
      return withState(setToast(state, atMs, { kind: 'clipboard_cleanup_failed' }))
    case 'HISTORY_PERSISTENCE_FAILED': {
      const kind = event.operation === 'read' ? 'history_read_failed' : 'history_save_failed'
      return withState(setToast(state, atMs, { kind }))
    }
    case 'TOAST_DISMISSED':
      return touch({ ...state, toast: null }, atMs)
    case 'TOAST_TIMEOUT_ELAPSED':
      return state.toast?.id === event.toastId ? touch({ ...state, toast: null }, atMs) : withState(state)
    default:
      return touch(state, atMs)
  }
}

/** A card is watched for as long as it is shown; another session's card is another card. */
function resolveCardEffects(previous: VoiceInputState, next: VoiceInputState): readonly VoiceInputEffect[] {
  const wasCard = isCardSurfaceSession(previous.session)
  const isCard = isCardSurfaceSession(next.session)
  if (isCard && (!wasCard || previous.sessionId !== next.sessionId)) {
    const observationId = next.contextPlacement?.id
    return [{ type: 'observe_popup_placement', ...(observationId !== undefined && { observationId }) }]
  }
  return wasCard && !isCard ? [{ type: 'cancel_popup_placement' }] : []
}

/** Every observation that the state releases, or never takes up, is released once. */
function resolveObservationReleases(
  previous: VoiceInputState,
  next: VoiceInputState,
  event: VoiceInputEvent,
): readonly VoiceInputEffect[] {
  const held = previous.contextPlacement?.id
  const isDelivery = event.type === 'SELECTION_CAPTURE_SETTLED' && event.outcome.status === 'readable'
  const delivered = isDelivery ? event.outcome.observation?.id : undefined
  const kept = next.contextPlacement?.id
  const releases: VoiceInputEffect[] = []
  if (held !== undefined && held !== kept) releases.push({ type: 'release_selection_observation', observationId: held })
  if (delivered !== undefined && delivered !== kept && delivered !== held) {
    releases.push({ type: 'release_selection_observation', observationId: delivered })
  }
  return releases
}

/** A backend that is silent for too long must not keep the user from speaking. */
function resolveAnswerTimer(
  { session: previous }: VoiceInputState,
  { session, nowMs }: VoiceInputState,
): VoiceInputEffect[] {
  const isWaiting = session.kind === 'transcribing' || session.kind === 'submitting'
  if (!isWaiting || session.kind === previous.kind) return []
  const event = { type: 'TIMER_FIRED', timerId: 'overdue-answer', atMs: nowMs + OVERDUE_ANSWER_MS } as const
  return [{ type: 'schedule_timer', timerId: 'overdue-answer', delayMs: OVERDUE_ANSWER_MS, event }]
}

/** The voice session's reducer: returns the next state and the effects for an event. */
export function voiceInputReducer(state: VoiceInputState, event: VoiceInputEvent): VoiceInputTransition {
  const transition = reduceVoiceInputEvent(state, event)
  const next = transition.state
  const isTranscriptionOver =
    state.session.kind === 'transcribing' &&
    next.session.kind !== 'transcribing' &&
    !transition.effects.some(({ type }) => type === 'cancel_recording')
  const leading: VoiceInputEffect[] = resolveAnswerTimer(state, next)
  if (isTranscriptionOver) leading.unshift({ type: 'release_transcription' })
  const added = [...resolveCardEffects(state, next), ...resolveObservationReleases(state, next, event)]
  if (leading.length === 0 && added.length === 0) return transition
  return withState(next, [...leading, ...transition.effects, ...added])
}
