/*
 * Binds one primary ring to the voice session, passing on that ring's events and settling its take
 * when the ring is lost. The state of a take lives in a context that exists only once the glue has
 * loaded; the primary ring's id is also kept outside it, so it can be chosen earlier. Events and
 * requests look up the context when they arrive, which lets the engine be wired up before loading
 * and fall silent after `destroy`. On a change of ring, the old ring's take is settled before the
 * new ring is followed.
 */
import type { RingAudioDiscontinuity } from '#shared/ring-domain/ring-events'
import type { VoiceInputAudioSource } from '../../ports/recording-services'
import type { RingParsedResponse } from '../worker/ble-protocol'
import { createCaptureContext, type RingCaptureEngineContext, type RingCaptureEngineOptions } from './capture-context'
import { patchTake } from './capture-state-machine'
import { handleAudio, handleAudioDiscontinuity, handleClientError, handleKey, handleResponse } from './ring-input'
import { scheduleBoundaryTimer } from './take-boundary'
import { cancelRecording, startRecording, stopRecording } from './take-operations'
import { abortTakeLocally, clearTail, failActiveTake, type TailMode } from './take-teardown'

/** "suspended" means that the user has changed. */
export type RingPrimarySwitchReason = 'suspended' | 'radio_off' | 'disconnected' | 'switched'

/** The engine as the fleet sees it. Events of any ring but the primary one are ignored. */
export interface RingCaptureSink {
  setPrimaryRing(ringId: string | null, reason: RingPrimarySwitchReason): void
  isRecordingActive(): boolean
  /** Ends the take without a failure, and the voice session with it. */
  dropTake(): void
  /** Fails the take. */
  handleSystemSuspend(): void
  handleKey(ringId: string, keyCode: number): void
  handleAudio(ringId: string, pcm: Int16Array, channels: number): void
  handleAudioDiscontinuity(ringId: string, notice: RingAudioDiscontinuity): void
  handleResponse(ringId: string, response: RingParsedResponse): void
  handleClientError(ringId: string, error: Error): void
}

/** Turns the primary ring's keys and audio into takes, and serves them to the voice session. */
export interface RingCaptureEngine extends RingCaptureSink {
  readonly source: VoiceInputAudioSource
  /** No take begins before this has resolved. */
  ensureGlueLoaded(): Promise<void>
  getPrimaryRingId(): string | null
  destroy(): Promise<void>
}

/**
 * Without a take the host hears nothing, so callers need not check first.
 */
function dropTake(context: RingCaptureEngineContext, tailMode: TailMode): void {
  if (context.machine.current === null) return
  abortTakeLocally(context, tailMode)
  context.host.onTakeDropped()
}

/**
 * Decides what becomes of a take whose ring is no longer the primary one. It is dropped if the
 * user has changed, finished if its speech is complete, and failed otherwise. A signalled end
 * counts as complete only for a plain disconnect: after "radio_off" or "switched", a take whose
 * input is still open fails.
 */
function settleTakeOfLostRing(context: RingCaptureEngineContext, reason: RingPrimarySwitchReason): void {
  const take = context.machine.current
  if (take === null) {
    clearTail(context)
  } else if (reason === 'suspended') {
    dropTake(context, 'clear')
  } else if (take.hasAudio && (take.rawInput === 'closed' || (reason === 'disconnected' && take.finish !== null))) {
    // All the speech has arrived, so the take ends normally.
    context.machine = patchTake(context.machine, {
      finish: { kind: 'disconnectRescue', dueAtMs: context.clock.nowMs() },
    })
    // The take need not wait out its tail, since no more audio can come. Released at 10,000 ms
    // with the last audio at 10,050, it would end at 10,250; if the ring is lost at 10,100, it is
    // due at 10,100.
    scheduleBoundaryTimer(context)
  } else {
    failActiveTake(context, 'RING_DISCONNECTED', 'Ring disconnected during voice input.')
  }
}

function followPrimaryRing(context: RingCaptureEngineContext, ringId: string | null): void {
  context.primaryRingId = ringId
  if (ringId === null) context.gestureSession.disarm()
  else context.gestureSession.arm()
}

export function createRingCaptureEngine(options: RingCaptureEngineOptions): RingCaptureEngine {
  /** Null until the glue has loaded, and again after `destroy`. */
  let context: RingCaptureEngineContext | null = null
  // Kept apart from the context's copy, which during a switch still tells whether there was a ring
  // before.
  let primaryRingId: string | null = null
  let isDestroyed = false

  // The loose comparison covers both a missing context and a missing take.
  const isRecordingActive = () => context?.machine.current != null

  function fromPrimary<Args extends unknown[]>(handle: (context: RingCaptureEngineContext, ...args: Args) => void) {
    return (ringId: string, ...args: Args) => {
      // Checked for each event, so input is ignored before the glue has loaded, after `destroy`,
      // and from a ring that has just lost its place.
      if (context !== null && ringId === primaryRingId) handle(context, ...args)
    }
  }

  return {
    source: {
      kind: 'ring',
      requiresMicrophonePermission: false,
      // A rescued take may outlast its ring, and the source has to count as running until that
      // take is over.
      isRunning: () => context !== null && (primaryRingId !== null || isRecordingActive()),
      startRecording: async (request) => startRecording(context, request),
      stopRecording: async (sessionId) => (context ? stopRecording(context, sessionId) : undefined),
      cancelRecording: async (sessionId) => context && cancelRecording(context, sessionId),
    },
    async ensureGlueLoaded() {
      const glue = await options.loadGlue()
      // While the glue was loading, the engine may have been destroyed, or another call may have
      // made the context. Replacing that one would lose its take.
      if (isDestroyed || context !== null) return
      context = createCaptureContext(options, glue)
      // Catches up with a ring chosen before the glue had loaded.
      followPrimaryRing(context, primaryRingId)
    },
    getPrimaryRingId: () => primaryRingId,
    setPrimaryRing(ringId, reason) {
      if (ringId === primaryRingId) return
      primaryRingId = ringId
      if (context === null) return
      // Null means that the earlier ring was settled when it left. A take still being rescued is
      // therefore untouched when the next ring arrives.
      if (context.primaryRingId !== null) settleTakeOfLostRing(context, reason)
      followPrimaryRing(context, primaryRingId)
    },
    isRecordingActive,
    // The ring stays the primary one and may go on sending, so the cancelled tail is entered to
    // absorb what is left of the take.
    dropTake: () => void (context && dropTake(context, 'enter')),
    handleSystemSuspend() {
      if (context === null) return
      if (isRecordingActive()) failActiveTake(context, 'RING_DISCONNECTED', 'System suspended during ring voice input.')
      else clearTail(context)
    },
    handleKey: fromPrimary(handleKey),
    handleAudio: fromPrimary(handleAudio),
    handleAudioDiscontinuity: fromPrimary(handleAudioDiscontinuity),
    handleResponse: fromPrimary(handleResponse),
    handleClientError: fromPrimary(handleClientError),
    async destroy() {
      const ending = context
      isDestroyed = true
      // Cleared before the take is dropped, so that events arriving from here on find no engine.
      context = null
      if (ending !== null) {
        dropTake(ending, 'clear')
        // Needed besides `dropTake`, which does nothing without a take, while the tail of an
        // earlier one may still be open.
        clearTail(ending)
      }
      // The cleanups are collected only now, because dropping the take may have added an encoder
      // that is being aborted.
      await Promise.all([...(ending?.cleanups ?? []), options.audioDump?.dispose()])
    },
  }
}
