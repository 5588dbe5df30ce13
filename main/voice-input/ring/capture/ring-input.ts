// What the primary ring's keys, audio and responses do.
import { readFailureMessage } from '#shared/ring-domain/ring-errors'
import { RING_KEY_CODES, RING_TOUCH_AUDIO_FINISH, type RingAudioDiscontinuity } from '#shared/ring-domain/ring-events'
import { RING_AUDIO_DISCONTINUITY_NOTE } from '../dump/take-summary'
import type { RingParsedResponse } from '../worker/ble-protocol'
import type { RingCaptureEngineContext, TakeResources } from './capture-context'
import {
  applyActiveAudioFrame,
  applyActiveDoubleTap,
  armIdleDoubleTap,
  armNonRecordingKeyNoiseGuard,
  beginCaptureTake,
  type CaptureTrigger,
  canAdmitCaptureStart,
  patchTake,
  recordCaptureDiscontinuity,
} from './capture-state-machine'
import {
  createCircularPreRollBuffer,
  createTakeAudioPipeline,
  RING_PRE_ROLL_MAX_SAMPLES_8KHZ,
  ringPcmTo16KhzMonoBase64,
} from './take-audio-path'
import { askGestureSession, scheduleBoundaryTimer } from './take-boundary'
import { abortTakeLocally, clearTail, failActiveTake } from './take-teardown'

type Context = RingCaptureEngineContext

const { longPress, doubleTap, swipeUp, swipeDown } = RING_KEY_CODES

function emitEnhancedChunk(context: Context, resources: TakeResources, samples: Int16Array): void {
  if (context.resources !== resources) return
  resources.m4a?.write(samples)
  const sessionId = context.machine.current?.sessionId
  if (!sessionId) return
  context.audioDump?.forwarded(samples)
  context.host.onAudioChunk(ringPcmTo16KhzMonoBase64(samples), sessionId)
}

/** Returns whether the voice session has accepted the take. */
function openCaptureTake(context: Context, trigger: CaptureTrigger, nowMs: number, firstPacket?: Int16Array): boolean {
  const resources: TakeResources = {
    preRoll: createCircularPreRollBuffer(RING_PRE_ROLL_MAX_SAMPLES_8KHZ),
    pipeline: createTakeAudioPipeline(context.glue, (samples) => emitEnhancedChunk(context, resources, samples)),
    m4a: null,
    hasEndedByIdle: false,
  }
  context.audioDump?.note('session-start', { trigger })
  context.machine = beginCaptureTake(context.machine, trigger, nowMs)
  context.resources = resources
  if (firstPacket) resources.preRoll.push(firstPacket)

  const purpose = trigger === 'longPress' ? 'serverAskAi' : 'dictation'
  if (!context.host.onStartRequested(context.clock.wallNowMs(), nowMs, purpose)) {
    abortTakeLocally(context, 'enter')
    return false
  }
  context.onCapturingRingChange(context.primaryRingId)
  scheduleBoundaryTimer(context)
  return true
}

/** The ring says that the speech is over. The first such signal of a take counts. */
function handleStopSignal(context: Context, nowMs: number): void {
  const hasSessionAudio = askGestureSession(context, () => context.gestureSession.onTouchAudioFinish(nowMs))
  const take = context.machine.current
  context.tail.absorbStopSignal()
  if (take === null || take.finish !== null) return
  context.machine = patchTake(context.machine, {
    finish: {
      kind: 'release',
      signalAtMs: nowMs,
      noPcmReleaseAtMs: hasSessionAudio || take.hasAudio ? null : nowMs,
      immediateBufferFull: take.sessionId === null && context.resources?.preRoll.isFull() === true,
    },
  })
  context.host.onFinishSignal(nowMs)
  scheduleBoundaryTimer(context)
}

function handleIdleDoubleTap(context: Context, nowMs: number): void {
  // A ring that has confirmed its stop sends no stop signal, so this tap begins something new.
  if (context.tail.getState()?.hostStopped) clearTail(context)
  if (context.tail.getState() === null) context.machine = armIdleDoubleTap(context.machine, nowMs)
  else handleStopSignal(context, nowMs)
}

function handleIdleLongPress(context: Context, nowMs: number): void {
  if (context.tail.consumePendingLongPressKey()) return
  clearTail(context)
  if (!canAdmitCaptureStart(context.machine, 'longPress', nowMs)) return
  if (askGestureSession(context, () => context.gestureSession.onKey(longPress, nowMs)) === undefined) return
  if (openCaptureTake(context, 'longPress', nowMs)) context.host.onLongPressRequested()
}

function handleIdleKey(context: Context, keyCode: number, nowMs: number): void {
  if (keyCode === swipeUp || keyCode === swipeDown) context.host.onReturnRequested()
  else if (keyCode === doubleTap) handleIdleDoubleTap(context, nowMs)
  else if (keyCode === longPress) handleIdleLongPress(context, nowMs)
  else context.machine = armNonRecordingKeyNoiseGuard(context.machine, nowMs)
}

function handleActiveKey(context: Context, keyCode: number, nowMs: number): void {
  if (keyCode === doubleTap) {
    const { state, shouldFinish } = applyActiveDoubleTap(context.machine, nowMs)
    context.machine = state
    if (shouldFinish) handleStopSignal(context, nowMs)
  } else if (keyCode === longPress) {
    askGestureSession(context, () => context.gestureSession.onKey(keyCode, nowMs))
    // The audio of a long press can arrive before its key.
    if (context.machine.current?.gesture.kind !== 'unclassified') return
    context.machine = patchTake(context.machine, { gesture: { kind: 'longPress' } })
    context.host.onLongPressRequested()
    scheduleBoundaryTimer(context)
  }
}

export function handleKey(context: Context, keyCode: number): void {
  context.audioDump?.note('key', { keyCode })
  const handle = context.machine.current === null ? handleIdleKey : handleActiveKey
  handle(context, keyCode, context.clock.nowMs())
}

function failForChannels(context: Context, channels: number): void {
  const message = `Ring voice input requires mono PCM; received ${channels} channels.`
  failActiveTake(context, 'RING_AUDIO_UNSUPPORTED_CHANNELS', message)
}

function handleIdleAudioStart(context: Context, pcm: Int16Array, channels: number, nowMs: number): void {
  if (!canAdmitCaptureStart(context.machine, 'audio', nowMs)) return
  if (askGestureSession(context, () => context.gestureSession.onAudio(nowMs)) !== 'recording') return
  if (channels === 1) openCaptureTake(context, 'audio', nowMs, pcm)
  else failForChannels(context, channels)
}

function handleAudioFrame(
  context: Context,
  resources: TakeResources,
  pcm: Int16Array,
  channels: number,
  nowMs: number,
) {
  askGestureSession(context, () => context.gestureSession.onAudio(nowMs))
  const { state, action } = applyActiveAudioFrame(context.machine, channels, nowMs)
  context.machine = state
  if (action === 'unsupportedChannels') failForChannels(context, channels)
  if (action !== 'write') return
  try {
    if (state.current?.sessionId === null) resources.preRoll.push(pcm)
    else resources.pipeline.push(pcm)
  } catch (error) {
    failActiveTake(context, 'RING_AUDIO_FAILED', readFailureMessage(error) || 'Ring audio pipeline failed.')
  }
  scheduleBoundaryTimer(context)
}

export function handleAudio(context: Context, pcm: Int16Array, channels: number): void {
  const nowMs = context.clock.nowMs()
  context.audioDump?.received(pcm, channels)
  if (pcm.length === 0) return
  if (context.tail.getState() !== null) context.tail.onResidualAudio()
  else if (context.resources === null) handleIdleAudioStart(context, pcm, channels, nowMs)
  else handleAudioFrame(context, context.resources, pcm, channels, nowMs)
}

export function handleAudioDiscontinuity(context: Context, notice: RingAudioDiscontinuity): void {
  context.audioDump?.note(RING_AUDIO_DISCONTINUITY_NOTE, {
    ...notice,
    skippedPacketCount: notice.skippedPacketCount ?? null,
  })
  context.machine = recordCaptureDiscontinuity(context.machine, notice)
}

export function handleResponse(context: Context, { kind, sub }: RingParsedResponse): void {
  if (kind !== RING_TOUCH_AUDIO_FINISH.kind || sub !== RING_TOUCH_AUDIO_FINISH.sub) return
  context.audioDump?.note('touch-audio-finish')
  handleStopSignal(context, context.clock.nowMs())
}

export function handleClientError(context: Context, error: Error): void {
  if (context.machine.current !== null) failActiveTake(context, 'RING_AUDIO_FAILED', error.message)
}
