// How the voice session takes charge of a take that the ring has begun.
import {
  isRingDomainError,
  RingDomainError,
  readFailureMessage,
  readRingErrorCode,
} from '#shared/ring-domain/ring-errors'
import type { FinalRecording } from '../../ports/recording-services'
import type { RingCaptureEngineContext, TakeResources } from './capture-context'
import { matchesBoundCaptureSession, patchTake } from './capture-state-machine'
import { openM4aTake } from './m4a-recorder'
import { scheduleBoundaryTimer } from './take-boundary'
import { abortTakeLocally, abortTakeResources, failActiveTake, teardownTake, trackCleanup } from './take-teardown'

type Context = RingCaptureEngineContext

function drainPreRoll(context: Context, resources: TakeResources): void {
  for (const packet of resources.preRoll.drain()) {
    if (context.resources === resources) resources.pipeline.push(packet)
  }
}

export function startRecording(
  context: Context | null,
  request: { sessionId: string; collectFinalRecording: boolean },
): void {
  const resources = context?.resources
  if (!context || !resources) {
    throw new RingDomainError('RING_AUDIO_FAILED', {
      message: 'Ring audio source is not ready for the requested session.',
    })
  }
  context.machine = patchTake(context.machine, { sessionId: request.sessionId })
  try {
    if (request.collectFinalRecording)
      resources.m4a = openM4aTake(() => context.createM4aEncoder(context.glue), context.reporter)
    drainPreRoll(context, resources)
  } catch (error) {
    const message = readFailureMessage(error) || 'Ring audio pre-roll drain failed.'
    failActiveTake(context, readRingErrorCode(error, 'RING_AUDIO_FAILED'), message)
    throw error
  }
  scheduleBoundaryTimer(context)
}

async function finishTake(context: Context, resources: TakeResources): Promise<FinalRecording | undefined> {
  drainPreRoll(context, resources)
  await resources.pipeline.finish()
  return resources.m4a?.finish()
}

export async function stopRecording(context: Context, sessionId?: string): Promise<FinalRecording | undefined> {
  const { resources } = context
  const take = context.machine.current
  if (take === null || resources === null || !matchesBoundCaptureSession(take, sessionId)) return undefined
  // The ring does not know of an end that the user or the silence has brought.
  const tailMode = resources.hasEndedByIdle || (!take.boundaryHandled && take.finish === null) ? 'enter' : 'clear'
  context.boundaryTimer?.cancel()
  context.machine = patchTake(context.machine, { rawInput: 'closed', sessionId: take.sessionId ?? sessionId ?? null })
  context.onCapturingRingChange(null)
  try {
    if (!take.hasAudio) return undefined
    const finished = finishTake(context, resources)
    trackCleanup(context, finished)
    return await finished
  } finally {
    // Whatever has finished by now ignores the abort.
    if (context.resources === resources) abortTakeLocally(context, tailMode)
  }
}

export async function cancelRecording(context: Context, sessionId?: string): Promise<void> {
  const take = context.machine.current
  if (take === null ? context.tail.getState() !== null : !matchesBoundCaptureSession(take, sessionId)) return
  const { generation } = context.machine
  await Promise.all(abortTakeResources(context, teardownTake(context, 'enter'), false)).catch((error: unknown) => {
    const isLatest = context.machine.generation === generation
    if (isLatest && isRingDomainError(error))
      context.host.onFailure(error.code, error.message, take?.sessionId ?? undefined)
    throw error
  })
}
