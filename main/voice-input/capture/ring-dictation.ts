import type { VoiceInputPerformanceTrace } from '#main/diagnostics/voice-input-performance'
import type { MainLogger } from '#main/lib/logger'
import type { ServerTranscriptionPolishLevel } from '#shared/voice-input-domain/dictation-polish-level'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import type { CreateDictationStream, DictationStreamObserver } from '../speech/backend-dictation-stream'
import { classifyTranscriptionFailure, isNonFallbackDictationError } from '../speech/transcription-failure'
import { createRingStreamingPolishReopenSession } from './ring-streaming-session'
import { type TakeAudio, toRecordedAudioMs } from './take-audio'
import { type TakeFailure, toTakeFailure } from './take-failure'

export interface RingDictationOptions {
  readonly config: BackendSttConfig
  readonly audio: TakeAudio
  readonly trace: VoiceInputPerformanceTrace | null
  readonly createStream: CreateDictationStream
  readonly log: MainLogger
  onSessionLimit(seconds: number | undefined): void
  /** The backend would refuse the same audio in an upload as well. */
  onRefused(failure: TakeFailure): void
}

/**
 * The live dictation of a ring take, which starts with the take. When it fails the take goes on, since whoever speaks
 * into a ring may not see the screen, and its audio is uploaded at the end.
 */
export interface RingDictation {
  /** Resolves once the stream has all the audio so far, or has failed. */
  start(): Promise<void>
  send(chunk: Uint8Array): void
  /** The take has to be uploaded. */
  hasFailed(): boolean
  reopenWithoutPolish(): void
  getAppliedPolishLevel(): ServerTranscriptionPolishLevel
  /** Null when the take has to be uploaded. */
  finish(signal: AbortSignal): Promise<RecognitionResult | null>
  cancel(): Promise<void>
}

/** Lets the take's measurement follow the dictation. */
function traceObserver(trace: VoiceInputPerformanceTrace | null): DictationStreamObserver {
  if (trace === null) return {}
  return {
    onEndSent: trace.markEndSent,
    onSubmitted: trace.markSubmitted,
    onSignal: trace.markSentencePolishSignal,
    onStatusRequest: trace.markStatusRequest,
    onStatusResponse: trace.markStatusResponse,
  }
}

export function createRingDictation(options: RingDictationOptions): RingDictation {
  const { audio, trace, log } = options
  let hasFailed = false

  function handleFailure(phase: 'start' | 'send' | 'stream', error: unknown): void {
    const { reason, businessCode, networkCode } = classifyTranscriptionFailure(error)
    const recordedAudioMs = toRecordedAudioMs(audio.bytes)
    const facts = { source: 'ring', phase, reason, businessCode, networkCode, recordedAudioMs }
    if (isNonFallbackDictationError(error)) {
      const code = phase === 'start' ? 'DICTATION_STREAM_START_FAILED' : 'DICTATION_STREAM_FAILED'
      log.error('voice-input', 'dictation stream failed', { code, ...facts })
      options.onRefused(toTakeFailure(code, error, error.message))
      return
    }
    log.info('voice-input', 'dictation fallback', facts)
    hasFailed = true
    session.cancelActiveStream().catch(() => {})
  }

  const session = createRingStreamingPolishReopenSession({
    initialConfig: options.config,
    initialBufferedChunks: audio.chunks,
    createStream: options.createStream,
    observer: {
      ...traceObserver(trace),
      onSessionAssociated(sessionId, provider, maxDurationSeconds) {
        trace?.associateSession(sessionId, provider)
        options.onSessionLimit(maxDurationSeconds)
      },
    },
    onActiveStreamError: (error) => handleFailure('stream', error),
  })

  return {
    start: () => session.startInitialStream().catch((error) => handleFailure('start', error)),
    send(chunk) {
      const outcome = session.ingestChunk(chunk)
      if (!outcome.ok) handleFailure('send', outcome.error)
    },
    hasFailed: () => hasFailed,
    reopenWithoutPolish: session.reopenWithoutPolish,
    getAppliedPolishLevel: session.getAppliedPolishLevel,
    async finish(signal) {
      const result = hasFailed ? null : await session.finish(signal)
      if (result?.kind === 'failed' && !signal.aborted && !isNonFallbackDictationError(result.error)) {
        handleFailure('stream', result.error)
      }
      return hasFailed ? null : result
    },
    cancel: session.cancelActiveStream,
  }
}
