import { RELEASE_SELECTION_EFFECTS, SESSION_EXIT_EFFECTS, type VoiceInputEffect } from './session-effects'
import type { VoiceInputEventOf, VoiceInputMode } from './session-events'
import {
  canStartVoiceInput,
  isHold,
  isLatched,
  isLatchedMicrophone,
  isRecordingLike,
  isRingCapture,
  resolveTranscriptionPostProcessLevel,
} from './session-selectors'
import type { HoldSession, LatchedSession, VoiceInputPurpose, VoiceInputState } from './session-state'
import {
  DURATION_LIMIT_WARNING_TOAST_MS,
  INTERRUPTION_TOAST_MS,
  isTap,
  MICROPHONE_TOAST_MS,
  POST_STOP_CAPTURE_WAIT_MS,
  PREPARING_HOLD_STOP_DRAIN_BUDGET_MS,
} from './session-timings'
import { setNow, setToast, toIdleState, touch, type VoiceInputTransition, withState } from './shared-transitions'
import { isAssistantSpaceSupersetOfDictation, type ShortcutSlotId } from './shortcut-chord'
import { resetForRecording, startLatchedRecording, startRecording } from './take-start'

type FnDownEvent = VoiceInputEventOf<'FN_DOWN'>

export function resolveFnDownSlot({ slot, entry }: FnDownEvent): ShortcutSlotId {
  return slot ?? entry ?? 'dictation'
}

export function handleFnDown(state: VoiceInputState, event: FnDownEvent): VoiceInputTransition {
  const { atMs } = event
  const slot = resolveFnDownSlot(event)
  if (canStartVoiceInput(state)) {
    const ready = resetForRecording(state, atMs)
    const opening: VoiceInputState =
      slot === 'assistant'
        ? { ...ready, activeSlot: 'assistant', mode: 'askAi', assistantTrigger: 'query_toggle' }
        : { ...ready, activeSlot: 'dictation' }
    return startRecording(opening, atMs, event.sessionId)
  }
  if (isLatchedMicrophone(state.session)) {
    return withState({ ...state, session: { ...state.session, stopPressArmed: true }, nowMs: atMs })
  }
  return slot === 'assistant' ? toggleAssistantMode(state, atMs) : touch(state, atMs)
}

export function handleFnUp(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session } = state
  if (isHold(session)) return startProcessing(state, atMs)
  if (isLatchedMicrophone(session) && session.stopPressArmed) return startProcessing(state, atMs)
  return touch(state, atMs)
}

/** A tap, or a hands-free take before the microphone was ready: it cannot contain intended speech. */
function isNothingSaid(session: HoldSession | LatchedSession, atMs: number): boolean {
  if (isHold(session)) return !session.hasToggledMode && isTap(atMs - session.startedAtMs)
  return session.kind === 'preparing_latched' && session.input.source === 'microphone'
}

interface TakeEnd {
  readonly stoppedByDurationLimit?: boolean
  /** The source has gone, and has recorded something. */
  readonly isInterrupted?: boolean
}

/** Stops a take that is being recorded and waits for its text. Only a take that the user ends can be a mere tap. */
export function startProcessing(
  state: VoiceInputState,
  atMs: number,
  { stoppedByDurationLimit = false, isInterrupted = false }: TakeEnd = {},
): VoiceInputTransition {
  const { session, contextCapture, toast } = state
  if (!isHold(session) && !isLatched(session)) return touch(state, atMs)
  const endsByItself = stoppedByDurationLimit || isInterrupted
  if (!endsByItself && isNothingSaid(session, atMs)) {
    return withState(toIdleState(state, atMs), SESSION_EXIT_EFFECTS)
  }
  const isToastOver = stoppedByDurationLimit && toast?.kind === 'duration_limit_approaching'
  const mayDrain = !endsByItself && session.kind === 'preparing_hold'
  const effects: VoiceInputEffect[] = [
    { type: 'clear_timer', timerId: 'recording-threshold' },
    { type: 'stop_recording', ...(mayDrain && { drainBudgetMs: PREPARING_HOLD_STOP_DRAIN_BUDGET_MS }) },
  ]
  const isCapturePending = contextCapture.status === 'pending'
  if (isCapturePending) {
    effects.push({
      type: 'schedule_timer',
      timerId: 'context-capture-wait',
      delayMs: POST_STOP_CAPTURE_WAIT_MS,
      event: { type: 'TIMER_FIRED', timerId: 'context-capture-wait', atMs: atMs + POST_STOP_CAPTURE_WAIT_MS },
    })
  }
  return withState(
    {
      ...state,
      contextCapture: isCapturePending ? { ...contextCapture, phase: 'post_stop' } : contextCapture,
      session: {
        kind: 'transcribing',
        input: isLatched(session) ? session.input : { source: 'microphone' },
        progress: 0,
        partialText: '',
        plan: {
          initialLevel: resolveTranscriptionPostProcessLevel(state),
          dictationLevel: state.dictationPostProcessLevel,
        },
        phase: { kind: 'recognizing' },
        ...(stoppedByDurationLimit && { stoppedByDurationLimit }),
      },
      toast: isToastOver ? null : toast,
      nowMs: atMs,
    },
    effects,
  )
}

/** What was heard before the source was lost is transcribed. */
export function handleRecordingInterrupted(state: VoiceInputState, atMs: number): VoiceInputTransition {
  if (!isRecordingLike(state.session.kind)) return touch(state, atMs)
  const { state: stopped, effects } = startProcessing(state, atMs, { isInterrupted: true })
  const kind = isRingCapture(state.session) ? 'ring_interrupted' : 'recording_interrupted'
  return withState(setToast(stopped, atMs, { kind }, INTERRUPTION_TOAST_MS), effects)
}

/** Nobody is there to speak on, or to see where a text would go. */
export function handleUserLeft(state: VoiceInputState, atMs: number): VoiceInputTransition {
  if (state.sessionId === null) return touch(state, atMs)
  return startProcessing({ ...state, isUnattended: true }, atMs)
}

/** A hold that lasts becomes hands-free: the user may let go and speak on. */
export function handleLatchThresholdElapsed(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session } = state
  if (!isHold(session)) return touch(state, atMs)
  const latched: LatchedSession = {
    kind: session.kind === 'preparing_hold' ? 'preparing_latched' : 'recording_latched',
    input: { source: 'microphone' },
    startedAtMs: session.startedAtMs,
    stopPressArmed: false,
  }
  return withState({ ...state, session: latched, nowMs: atMs }, [
    { type: 'clear_timer', timerId: 'recording-threshold' },
    { type: 'play_latch_cue' },
  ])
}

/** Turns a running take from dictation into a question for the assistant, and back. */
export function toggleAssistantMode(state: VoiceInputState, atMs: number, initialChord = false): VoiceInputTransition {
  const canAsk = state.assistantEnabled && state.askEntryPointsEnabled
  if (!canAsk || !isRecordingLike(state.session.kind) || isRingCapture(state.session)) return touch(state, atMs)

  const session = isHold(state.session) ? { ...state.session, hasToggledMode: true } : state.session
  const isPromoted =
    initialChord && isAssistantSpaceSupersetOfDictation(state.dictationShortcut, state.assistantShortcut)
  const activeSlot = isPromoted ? 'assistant' : state.activeSlot

  if (initialChord && state.mode === 'askAi' && state.assistantTrigger === 'selection_auto') {
    // The selection had already engaged the assistant; now the user has asked for it as well.
    return withState({ ...state, activeSlot, session, assistantTrigger: 'query_toggle', nowMs: atMs })
  }
  if (state.mode === 'askAi') return leaveAssistantMode({ ...state, session }, atMs)
  return enterAssistantMode({ ...state, session, activeSlot }, atMs)
}

function enterAssistantMode(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { status } = state.contextCapture
  const hasSelectionRisk = status === 'unknown' || status === 'unreadable'
  const captureSeq = state.captureSeq + 1
  return withState(
    {
      ...state,
      captureSeq,
      mode: 'askAi',
      purpose: 'desktop_assistant',
      assistantTrigger: 'query_toggle',
      contextCapture: {
        status: 'pending',
        requestId: `capture-${captureSeq}`,
        phase: 'recording',
        intent: 'explicit_assistant',
        ...(hasSelectionRisk && { priorSelectionRisk: true }),
      },
      contextPlacement: null,
      nowMs: atMs,
    },
    [...RELEASE_SELECTION_EFFECTS, { type: 'capture_selection', intent: 'explicit_assistant' }],
  )
}

function leaveAssistantMode(state: VoiceInputState, atMs: number): VoiceInputTransition {
  return withState(
    {
      ...state,
      mode: 'dictation',
      purpose: 'dictation',
      contextCapture: { status: 'idle' },
      contextPlacement: null,
      assistantTrigger: null,
      nowMs: atMs,
    },
    RELEASE_SELECTION_EFFECTS,
  )
}

export function handleRecordingDurationWarning(
  state: VoiceInputState,
  atMs: number,
  remainingSeconds: number,
): VoiceInputTransition {
  const isWarning = Number.isFinite(remainingSeconds) && remainingSeconds > 0
  if (!isWarning || !isRecordingLike(state.session.kind)) return touch(state, atMs)
  const toast = {
    kind: 'duration_limit_approaching',
    remainingSeconds: Math.max(1, Math.round(remainingSeconds)),
  } as const
  return withState(setToast(state, atMs, toast, DURATION_LIMIT_WARNING_TOAST_MS))
}

export function handleRecordingToggleRequested(
  state: VoiceInputState,
  atMs: number,
  requestedId?: string,
): VoiceInputTransition {
  if (!canStartVoiceInput(state)) return startProcessing(state, atMs)
  return startLatchedRecording(resetForRecording(state, atMs), atMs, undefined, requestedId)
}

export function handleRingRecordingRequested(
  state: VoiceInputState,
  { atMs, purpose = 'dictation', sessionId }: VoiceInputEventOf<'RING_RECORDING_REQUESTED'>,
): VoiceInputTransition {
  if (!canStartVoiceInput(state)) return touch(state, atMs)
  const ready: VoiceInputState = { ...resetForRecording(state, atMs), mode: 'dictation', assistantTrigger: null }
  return startLatchedRecording(ready, atMs, { source: 'ring', purpose }, sessionId)
}

/**
 * A long press on the ring turns the dictation into a question for the main chat; the desktop's selection is released.
 */
export function handleRingLongPress(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session } = state
  if (!isRingCapture(session) || session.input.source !== 'ring' || session.input.purpose === 'serverAskAi') {
    return touch(state, atMs)
  }
  const hasDesktopContext =
    state.contextCapture.status !== 'idle' ||
    state.mode !== 'dictation' ||
    state.assistantTrigger !== null ||
    state.contextPlacement !== null
  return withState(
    {
      ...state,
      mode: 'dictation',
      assistantTrigger: null,
      contextCapture: { status: 'idle' },
      contextPlacement: null,
      purpose: 'ring_ask',
      session: { ...session, input: { source: 'ring', purpose: 'serverAskAi' } },
      nowMs: atMs,
    },
    hasDesktopContext ? [{ type: 'clear_timer', timerId: 'context-capture-wait' }, ...RELEASE_SELECTION_EFFECTS] : [],
  )
}

export function handleCaptureReady(state: VoiceInputState, atMs: number): VoiceInputTransition {
  const { session } = state
  if (session.kind === 'preparing_hold') {
    return withState({ ...state, session: { ...session, kind: 'recording_hold' }, nowMs: atMs })
  }
  if (session.kind === 'preparing_latched') {
    return withState({ ...state, session: { ...session, kind: 'recording_latched' }, nowMs: atMs })
  }
  return touch(state, atMs)
}

export function handleMicrophoneBlocked(state: VoiceInputState, atMs: number): VoiceInputTransition {
  return withState(toIdleState(state, atMs), [...SESSION_EXIT_EFFECTS, { type: 'open_permission_access' }])
}

export function handleMicrophoneUnheard(
  state: VoiceInputState,
  { atMs, microphone, isMissing }: VoiceInputEventOf<'MICROPHONE_UNHEARD'>,
): VoiceInputTransition {
  const toast = isMissing
    ? ({ kind: 'microphone_missing' } as const)
    : ({ kind: 'microphone_unheard', microphone } as const)
  return withState(setToast(toIdleState(state, atMs), atMs, toast, MICROPHONE_TOAST_MS), SESSION_EXIT_EFFECTS)
}

function resolveModeUpdatedPurpose(state: VoiceInputState, mode: VoiceInputMode): VoiceInputPurpose {
  if (isRingCapture(state.session)) return state.purpose
  if (state.session.kind === 'idle' || mode !== 'askAi' || !state.assistantEnabled) return 'dictation'
  return state.contextCapture.status === 'readable' ? 'selection_rewrite' : 'desktop_assistant'
}

export function handleModeUpdated(state: VoiceInputState, atMs: number, mode: VoiceInputMode): VoiceInputTransition {
  if (state.mode === mode) return touch(state, atMs)
  return withState(setNow({ ...state, mode, purpose: resolveModeUpdatedPurpose(state, mode) }, atMs))
}
