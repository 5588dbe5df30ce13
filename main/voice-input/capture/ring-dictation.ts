import type { VoiceInputPerformanceTrace } from '#main/diagnostics/voice-input-performance'
import type { MainLogger } from '#main/lib/logger'
import type { BackendSttConfig } from '../ports/recording-services'
import type { CreateDictationStream, DictationStreamObserver } from '../speech/backend-dictation-stream'
import { classifyTranscriptionFailure } from '../speech/transcription-failure'
import {
  BUFFER_LIMIT_MESSAGE,
  createRingStreamingPolishReopenSession,
  type RingStreamingSession,
} from './ring-streaming-session'
import { type TakeAudio, toRecordedAudioMs } from './take-audio'
import { type TakeFailure, toTakeFailure } from './take-failure'

export interface RingDictationOptions {
  readonly config: BackendSttConfig
  readonly audio: TakeAudio
  readonly trace: VoiceInputPerformanceTrace | null
  readonly createStream: CreateDictationStream
  readonly log: MainLogger
  onSessionLimit(seconds: number | undefined): void
  onFailure(failure: TakeFailure): void
}

/** The live dictation of a ring take. It starts with the take, and when it fails the take fails. */
export interface RingDictation extends Omit<RingStreamingSession, 'ingestChunk' | 'startInitialStream'> {
  /** Returns the failure if the stream could not start. */
  start(): Promise<TakeFailure | null>
  send(chunk: Uint8Array): void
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
  const { audio, trace, onFailure } = options

  function logFailure(code: string, phase: 'start' | 'send' | 'stream', error: unknown): void {
    const { reason, businessCode, networkCode } = classifyTranscriptionFailure(error)
    const recordedAudioMs = toRecordedAudioMs(session.getTotalAcceptedBytes())
    const facts = { code, source: 'ring', phase, reason, businessCode, networkCode, recordedAudioMs }
    options.log.error('voice-input', 'dictation stream failed', facts)
  }

  function failStream(phase: 'send' | 'stream', error: unknown): void {
    const code = 'DICTATION_STREAM_FAILED'
    logFailure(code, phase, error)
    onFailure(toTakeFailure(code, error, 'Backend dictation stream failed.'))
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
    onActiveStreamError: (error) => failStream('stream', error),
  })

  return {
    ...session,
    async start() {
      try {
        await session.startInitialStream()
        return null
      } catch (error) {
        const code = 'DICTATION_STREAM_START_FAILED'
        logFailure(code, 'start', error)
        return toTakeFailure(code, error, 'Backend dictation stream failed to start.')
      }
    },
    send(chunk) {
      const outcome = session.ingestChunk(chunk)
      if (outcome.ok) return
      if (outcome.reason === 'send_failed') failStream('send', outcome.error)
      else onFailure({ code: 'AUDIO_BUFFER_LIMIT', message: BUFFER_LIMIT_MESSAGE })
    },
  }
}
