// Every end of a take goes through `teardownTake`.
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingCaptureEngineContext, TakeResources } from './capture-context'
import { clearActiveCaptureTake, RING_AUDIO_START_TIMEOUT_MS, shouldHostStopRingTake } from './capture-state-machine'

/** "enter" swallows what the ring still sends. A long press never needs that: the ring stops when it is let go. */
export type TailMode = 'enter' | 'clear'

export function clearTail({ tail, gestureSession }: RingCaptureEngineContext): void {
  tail.clear()
  gestureSession.resetRecording()
}

export function trackCleanup({ cleanups }: RingCaptureEngineContext, cleanup: Promise<unknown>): void {
  const settled: Promise<unknown> = Promise.allSettled([cleanup]).then(() => cleanups.delete(settled))
  cleanups.add(settled)
}

function requestHostStop(context: RingCaptureEngineContext, enteredAtMs: number): void {
  if (context.primaryRingId === null) return
  context.stopRingStream(context.primaryRingId).then(
    () => context.tail.markHostStopped(enteredAtMs),
    () => context.audioDump?.note('host-stop-failed'),
  )
}

/** The take is gone when this returns. Its resources are the caller's to finish or abort. */
export function teardownTake(context: RingCaptureEngineContext, tailMode: TailMode): TakeResources | null {
  const { resources, machine } = context
  const take = machine.current
  context.boundaryTimer?.cancel()
  context.resources = null
  context.machine = clearActiveCaptureTake(machine)
  if (take === null || take.gesture.kind === 'longPress' || tailMode === 'clear') {
    clearTail(context)
  } else {
    const longPressDeadlineMs =
      take.gesture.kind === 'unclassified' ? take.startedAtMs + RING_AUDIO_START_TIMEOUT_MS : null
    const enteredAtMs = context.tail.enter(longPressDeadlineMs)
    if (shouldHostStopRingTake(take, resources?.hasEndedByIdle === true)) requestHostStop(context, enteredAtMs)
  }
  if (take !== null) {
    context.audioDump?.note('session-clear')
    context.onCapturingRingChange(null)
  }
  return resources
}

export function abortTakeResources(
  context: RingCaptureEngineContext,
  resources: TakeResources | null,
  isQuiet: boolean,
) {
  const aborts = [resources?.pipeline.abort(), resources?.m4a?.abort({ isQuiet })]
  trackCleanup(context, Promise.allSettled(aborts))
  return aborts
}

export function abortTakeLocally(context: RingCaptureEngineContext, tailMode: TailMode): void {
  void abortTakeResources(context, teardownTake(context, tailMode), true)
}

export function failActiveTake(
  context: RingCaptureEngineContext,
  code: RingErrorCode,
  message: string,
  tailMode: TailMode = 'clear',
): void {
  const sessionId = context.machine.current?.sessionId ?? undefined
  abortTakeLocally(context, tailMode)
  context.host.onFailure(code, message, sessionId)
}
