// The rules of a ring take: when one may begin, what its gestures mean, and when it ends. Times are monotonic.
import type { RecordingBoundary } from '@tessaloom/ring-sdk/glue'
import { RING_AUDIO_PACKET_MS, type RingAudioDiscontinuity } from '#shared/ring-domain/ring-events'

/** How long a long press waits for audio, and how long a double tap counts for the audio that follows it. */
export const RING_AUDIO_START_TIMEOUT_MS = 2500
export const RING_FINISH_TAIL_MS = 200
export const RING_IDLE_WATCHDOG_MS = 30_000

const RING_DOUBLE_TAP_DEDUP_MS = 500
const RING_NON_RECORDING_KEY_GUARD_MS = 500
const RING_AUDIO_MAX_GAP_MS = 300

export type CaptureTrigger = 'longPress' | 'audio'

type Gesture =
  { readonly kind: 'longPress' | 'unclassified' } | { readonly kind: 'doubleTap'; readonly lastKeyAtMs: number }

interface ReleaseFinish {
  readonly kind: 'release'
  readonly signalAtMs: number
  /** The same time, if the take had no audio then. */
  readonly noPcmReleaseAtMs: number | null
  /** The take was not bound yet, and its pre-roll was full. */
  readonly immediateBufferFull: boolean
}

export interface RingCaptureTake {
  readonly startedAtMs: number
  /** Null while the audio waits in the pre-roll for the voice session. */
  readonly sessionId: string | null
  readonly rawInput: 'open' | 'closed'
  /** The end of a take is decided only once. */
  readonly boundaryHandled: boolean
  readonly gesture: Gesture
  /** A rescue finishes a take whose ring was lost after it had signalled the end. */
  readonly finish: ReleaseFinish | { readonly kind: 'disconnectRescue'; readonly dueAtMs: number } | null
  readonly missingMs: number
  readonly hasSequenceRestart: boolean
  readonly hasAudio: boolean
}

export interface RingCaptureMachineState {
  /** Rises with every take. */
  readonly generation: number
  /** Audio alone may not begin a take. */
  readonly requiresGesture: boolean
  readonly ignoreGestureUntilMs: number | null
  readonly idleDoubleTapAtMs: number | null
  readonly current: RingCaptureTake | null
}

type State = RingCaptureMachineState

export const INITIAL_RING_CAPTURE_MACHINE_STATE: State = {
  generation: 0,
  requiresGesture: false,
  ignoreGestureUntilMs: null,
  idleDoubleTapAtMs: null,
  current: null,
}

export function patchTake(state: State, patch: Partial<RingCaptureTake>): State {
  return state.current === null ? state : { ...state, current: { ...state.current, ...patch } }
}

export function armIdleDoubleTap(state: State, nowMs: number): State {
  return { ...state, requiresGesture: false, idleDoubleTapAtMs: nowMs }
}

export function armNonRecordingKeyNoiseGuard(state: State, nowMs: number): State {
  return { ...state, ignoreGestureUntilMs: nowMs + RING_NON_RECORDING_KEY_GUARD_MS }
}

export function canAdmitCaptureStart(state: State, trigger: CaptureTrigger, nowMs: number): boolean {
  return !(trigger === 'audio' && state.requiresGesture) && nowMs >= (state.ignoreGestureUntilMs ?? nowMs)
}

function classifyGesture({ idleDoubleTapAtMs }: State, trigger: CaptureTrigger, nowMs: number): Gesture {
  if (trigger === 'longPress') return { kind: 'longPress' }
  const isFresh = idleDoubleTapAtMs !== null && nowMs - idleDoubleTapAtMs <= RING_AUDIO_START_TIMEOUT_MS
  return isFresh ? { kind: 'doubleTap', lastKeyAtMs: idleDoubleTapAtMs } : { kind: 'unclassified' }
}

export function beginCaptureTake(state: State, trigger: CaptureTrigger, nowMs: number): State {
  return {
    ...INITIAL_RING_CAPTURE_MACHINE_STATE,
    generation: state.generation + 1,
    current: {
      startedAtMs: nowMs,
      sessionId: null,
      rawInput: 'open',
      boundaryHandled: false,
      gesture: classifyGesture(state, trigger, nowMs),
      finish: null,
      missingMs: 0,
      hasSequenceRestart: false,
      hasAudio: trigger === 'audio',
    },
  }
}

export function clearActiveCaptureTake(state: State): State {
  return { ...state, current: null, idleDoubleTapAtMs: null, requiresGesture: true }
}

/** Any session may claim a take that is not bound yet. */
export function matchesBoundCaptureSession(take: RingCaptureTake, sessionId: string | undefined): boolean {
  return sessionId === undefined || take.sessionId === null || take.sessionId === sessionId
}

/** After a double tap the ring streams until the next one, so it must be told when the take ends before that. */
export function shouldHostStopRingTake(take: RingCaptureTake, hasEndedByIdle: boolean): boolean {
  return take.gesture.kind === 'doubleTap' && take.finish === null && !hasEndedByIdle
}

/** The first double tap of a take that audio began only classifies it. */
export function applyActiveDoubleTap(state: State, nowMs: number): { state: State; shouldFinish: boolean } {
  const gesture = state.current?.gesture
  const isRepeat = gesture?.kind === 'doubleTap' && nowMs - gesture.lastKeyAtMs < RING_DOUBLE_TAP_DEDUP_MS
  if (gesture?.kind === 'longPress' || isRepeat) return { state, shouldFinish: false }
  return {
    state: patchTake(state, { gesture: { kind: 'doubleTap', lastKeyAtMs: nowMs } }),
    shouldFinish: gesture?.kind === 'doubleTap',
  }
}

export function recordCaptureDiscontinuity(state: State, notice: RingAudioDiscontinuity): State {
  const { reason, skippedPacketCount } = notice
  if (reason !== 'bufferedGapSkip' || skippedPacketCount === undefined)
    return patchTake(state, { hasSequenceRestart: true })
  return patchTake(state, { missingMs: (state.current?.missingMs ?? 0) + skippedPacketCount * RING_AUDIO_PACKET_MS })
}

function readNoPcmReleaseAtMs({ finish }: RingCaptureTake): number | null {
  return finish?.kind === 'release' ? finish.noPcmReleaseAtMs : null
}

/** Audio that begins well after a release cancels that release. */
export function applyActiveAudioFrame(
  state: State,
  channels: number,
  nowMs: number,
): { state: State; action: 'ignore' | 'unsupportedChannels' | 'write' } {
  const take = state.current
  if (take === null || take.rawInput === 'closed') return { state, action: 'ignore' }
  if (channels !== 1) return { state, action: 'unsupportedChannels' }
  const isReleaseStale = nowMs - (readNoPcmReleaseAtMs(take) ?? nowMs) > RING_FINISH_TAIL_MS
  return { state: patchTake(state, { hasAudio: true, finish: isReleaseStale ? null : take.finish }), action: 'write' }
}

/** When the take could end next, if nothing else happens before. */
export function resolveNextBoundaryDeadlineMs(take: RingCaptureTake, lastAudioAt: number | null, nowMs: number) {
  const { finish } = take
  if (take.boundaryHandled || take.rawInput === 'closed') return null
  if (finish?.kind === 'disconnectRescue') return finish.dueAtMs
  if (finish?.immediateBufferFull) return take.sessionId === null ? null : nowMs
  if (lastAudioAt !== null) {
    return finish ? Math.max(lastAudioAt, finish.signalAtMs) + RING_FINISH_TAIL_MS : lastAudioAt + RING_IDLE_WATCHDOG_MS
  }
  const releasedAtMs = readNoPcmReleaseAtMs(take)
  const deadlines = [
    ...(releasedAtMs === null ? [] : [releasedAtMs + RING_FINISH_TAIL_MS]),
    ...(take.gesture.kind === 'longPress' ? [take.startedAtMs + RING_AUDIO_START_TIMEOUT_MS] : []),
  ]
  return deadlines.length === 0 ? null : Math.min(...deadlines)
}

export interface BoundaryInput {
  /** What the gesture session says. */
  readonly boundary: RecordingBoundary
  readonly lastAudioAt: number | null
  readonly nowMs: number
}

export type BoundaryOutcome = 'waiting' | 'startTimeout' | 'incomplete' | 'stopWithCancelledTail' | 'stop'

/** The ends that the gesture session does not know of. */
function isFinishDue(take: RingCaptureTake, { lastAudioAt, nowMs }: BoundaryInput): boolean {
  const { finish } = take
  if (finish?.kind === 'disconnectRescue') return nowMs >= finish.dueAtMs
  if (finish?.immediateBufferFull && take.sessionId !== null) return true
  const releasedAtMs = readNoPcmReleaseAtMs(take)
  return lastAudioAt === null && releasedAtMs !== null && nowMs >= releasedAtMs + RING_FINISH_TAIL_MS
}

function resolveOutcome(take: RingCaptureTake, boundary: RecordingBoundary): BoundaryOutcome {
  if (boundary === 'startTimeout') return boundary
  if (take.hasSequenceRestart || take.missingMs > RING_AUDIO_MAX_GAP_MS) return 'incomplete'
  return boundary === 'finishedByIdle' && take.gesture.kind !== 'longPress' ? 'stopWithCancelledTail' : 'stop'
}

export function evaluateCaptureBoundary(
  state: State,
  input: BoundaryInput,
): { state: State; outcome: BoundaryOutcome } {
  const { boundary, lastAudioAt, nowMs } = input
  const take = state.current
  if (take === null || take.boundaryHandled) return { state, outcome: 'waiting' }
  if (boundary !== 'none' || isFinishDue(take, input)) {
    const handled = { ...patchTake(state, { boundaryHandled: true }), requiresGesture: true }
    return { state: handled, outcome: resolveOutcome(take, boundary) }
  }
  // A release whose tail has passed without an end was not accepted by the gesture session.
  const isRefused =
    take.finish?.kind === 'release' &&
    lastAudioAt !== null &&
    nowMs >= Math.max(lastAudioAt, take.finish.signalAtMs) + RING_FINISH_TAIL_MS
  return { state: isRefused ? patchTake(state, { finish: null }) : state, outcome: 'waiting' }
}
