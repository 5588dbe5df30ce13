import type { GestureRecordingSession } from '@tessaloom/ring-sdk/glue'
import { RING_KEY_CODES } from '#shared/ring-domain/ring-events'
import type { VoiceInputRingPurpose } from '#shared/voice-input-domain/session-events'
import type { RingAudioDump } from '../dump/audio-dump'
import type { RingClock, RingTimerHandle } from '../ports'
import type { RingReporter } from '../telemetry/ring-reporter'
import { createRingCancelledTailController, type RingCancelledTail } from './cancelled-tail'
import {
  INITIAL_RING_CAPTURE_MACHINE_STATE,
  RING_AUDIO_START_TIMEOUT_MS,
  RING_FINISH_TAIL_MS,
  RING_IDLE_WATCHDOG_MS,
  type RingCaptureMachineState,
} from './capture-state-machine'
import type { RingAudioGlue } from './glue-loader'
import type { RingM4aEncoder, RingM4aTake } from './m4a-recorder'
import type { PreRollBuffer, RingTakeAudioPipeline } from './take-audio-path'

/** What the engine asks of the voice session. */
export interface RingCaptureHostCallbacks {
  /** True means that `startRecording` will follow. */
  onStartRequested(wallMs: number, monotonicMs: number, purpose: VoiceInputRingPurpose): boolean
  /** True means that `stopRecording` will follow. */
  onStopRequested(wallMs: number): boolean
  /** The take was dropped without a failure, because the user gave up its ring. */
  onTakeDropped(): void
  onLongPressRequested(): void
  onFinishSignal(monotonicMs: number): void
  onReturnRequested(): void
  /** The user pressed a connected ring other than the primary one, whose name this is. */
  onOtherRingPressed(primaryName: string): void
  /** 16-bit mono samples at 16 kHz. */
  onAudioChunk(base64: string, sessionId: string): void
  /** Without a session id when the take was not bound, or there was none. */
  onFailure(code: string, message: string, sessionId?: string): void
}

export interface RingCaptureEngineOptions {
  readonly host: RingCaptureHostCallbacks
  readonly clock: RingClock
  readonly reporter: RingReporter
  readonly audioDump: RingAudioDump | null
  loadGlue(): Promise<RingAudioGlue>
  createM4aEncoder(glue: RingAudioGlue): RingM4aEncoder
  stopRingStream(ringId: string): Promise<void>
  /** Names the ring whose audio a take needs, or null once none does. */
  onCapturingRingChange(ringId: string | null): void
}

/** What a take holds besides its state in the machine. Late results check that theirs are still the current ones. */
export interface TakeResources {
  readonly preRoll: PreRollBuffer
  readonly pipeline: RingTakeAudioPipeline
  m4a: RingM4aTake | null
  hasEndedByIdle: boolean
}

export interface RingCaptureEngineContext extends RingCaptureEngineOptions {
  readonly glue: RingAudioGlue
  readonly gestureSession: GestureRecordingSession
  readonly tail: RingCancelledTail
  /** Encoders that are still finishing or being aborted. None of these rejects. */
  readonly cleanups: Set<Promise<unknown>>
  machine: RingCaptureMachineState
  resources: TakeResources | null
  primaryRingId: string | null
  boundaryTimer: RingTimerHandle | null
}

export function createCaptureContext(options: RingCaptureEngineOptions, glue: RingAudioGlue): RingCaptureEngineContext {
  const gestureSession = new glue.GestureRecordingSession({
    startKeyCode: RING_KEY_CODES.longPress,
    startTimeoutMs: RING_AUDIO_START_TIMEOUT_MS,
    finishTailMs: RING_FINISH_TAIL_MS,
    idleTimeoutMs: RING_IDLE_WATCHDOG_MS,
  })
  return {
    ...options,
    glue,
    gestureSession,
    tail: createRingCancelledTailController(options.clock, () => gestureSession.resetRecording()),
    cleanups: new Set(),
    machine: INITIAL_RING_CAPTURE_MACHINE_STATE,
    resources: null,
    primaryRingId: null,
    boundaryTimer: null,
  }
}
