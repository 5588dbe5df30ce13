// One timer watches for the end of the take.
import { readFailureMessage } from '#shared/ring-domain/ring-errors'
import type { RingCaptureEngineContext } from './capture-context'
import { evaluateCaptureBoundary, resolveNextBoundaryDeadlineMs } from './capture-state-machine'
import { abortTakeLocally, failActiveTake } from './take-teardown'

/** Returns undefined when the gesture session has thrown. That fails the take, unless it was dropped already. */
export function askGestureSession<Answer>(context: RingCaptureEngineContext, ask: () => Answer): Answer | undefined {
  try {
    return ask()
  } catch (error) {
    const message = readFailureMessage(error) || 'Ring gesture session failed.'
    if (context.tail.getState() === null) failActiveTake(context, 'RING_GESTURE_RECORDING_FAILED', message)
    return undefined
  }
}

export function scheduleBoundaryTimer(context: RingCaptureEngineContext): void {
  const { clock, machine, gestureSession } = context
  const nowMs = clock.nowMs()
  const deadlineMs =
    machine.current && resolveNextBoundaryDeadlineMs(machine.current, gestureSession.lastAudioAt, nowMs)
  context.boundaryTimer?.cancel()
  if (deadlineMs === null) return
  context.boundaryTimer = clock.setTimeout(() => evaluateBoundaryNow(context), Math.max(0, deadlineMs - nowMs))
}

function evaluateBoundaryNow(context: RingCaptureEngineContext): void {
  const { gestureSession, clock, host, resources } = context
  const nowMs = clock.nowMs()
  const boundary = askGestureSession(context, () => gestureSession.poll(nowMs))
  if (boundary === undefined || resources === null) return
  const { state, outcome } = evaluateCaptureBoundary(context.machine, {
    boundary,
    lastAudioAt: gestureSession.lastAudioAt,
    nowMs,
  })
  context.machine = state
  if (outcome === 'waiting') {
    scheduleBoundaryTimer(context)
    return
  }

  context.audioDump?.note('session-boundary', { boundary })
  if (outcome === 'startTimeout') {
    failActiveTake(context, 'RING_AUDIO_START_TIMEOUT', 'Ring did not provide PCM after the recording gesture.')
  } else if (outcome === 'incomplete') {
    failActiveTake(context, 'RING_AUDIO_INCOMPLETE', 'Ring audio stream was discontinuous.', 'enter')
  } else {
    resources.hasEndedByIdle = outcome === 'stopWithCancelledTail'
    if (!host.onStopRequested(clock.wallNowMs()))
      abortTakeLocally(context, resources.hasEndedByIdle ? 'enter' : 'clear')
  }
}
