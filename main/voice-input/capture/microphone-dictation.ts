import type { MainLogger } from '#main/lib/logger'
import type { BackendSttConfig, RecognitionResult } from '../ports/recording-services'
import type { CreateDictationStream, DictationStream } from '../speech/backend-dictation-stream'
import type { DictationServerError } from '../speech/dictation-errors'
import {
  type ClassifiedTranscriptionFailure,
  classifyTranscriptionFailure,
  isNonFallbackDictationError,
  type TranscriptionFailureReason,
} from '../speech/transcription-failure'
import type { DurationBudget } from './duration-budget'
import { type TakeAudio, toRecordedAudioMs } from './take-audio'

/** The phase in which a take fell back from streaming to a single upload. */
type FallbackPhase = 'start' | 'send' | 'stream' | 'polish_level' | 'source_stop' | 'stop_before_associated' | 'finish'

/** Transport details that are logged with a failure. */
export interface DictationTransport {
  readonly transportMode: 'streaming' | 'batch_after_finish_error' | 'batch_fallback' | 'batch_direct'
  readonly fallbackPhase: FallbackPhase | null
  readonly fallbackReason: TranscriptionFailureReason | null
  /** How much of the take the backend has received. */
  readonly submission: 'pending' | 'end_sent' | 'submitted' | null
}

export interface MicrophoneDictationOptions {
  getConfig(): BackendSttConfig
  readonly audio: TakeAudio
  readonly budget: DurationBudget
  readonly createStream: CreateDictationStream
  readonly log: MainLogger
  readonly performanceNow: () => number
  onSessionLimit(seconds: number | undefined): void
  /** The backend would refuse the same audio in an upload as well. */
  onRefused(error: DictationServerError): void
}

/** The live dictation of a microphone take. When it fails the take goes on, and its audio is uploaded at the end. */
export interface MicrophoneDictation {
  /** No stream was opened yet. */
  isBuffering(): boolean
  /** The audio still waits for the backend. */
  isWaiting(): boolean
  /** Opens the stream, which first gets all the audio so far. */
  open(): void
  /** A chunk that was already added to the take's audio. */
  send(chunk: Uint8Array): void
  fallBack(phase: FallbackPhase, failure?: ClassifiedTranscriptionFailure): boolean
  /** An open stream keeps the polish level that it was opened with. */
  handlePolishLevelChange(): void
  noteSourceStopped(atMs: number): void
  /** Null when the take has to be uploaded. */
  finish(signal: AbortSignal): Promise<RecognitionResult | null>
  noteComplete(): void
  getTransport(): DictationTransport
  /** The take is over. */
  cancel(): void
}

export function createMicrophoneDictation(options: MicrophoneDictationOptions): MicrophoneDictation {
  const { audio, budget, log, performanceNow } = options
  const startedAtMs = performanceNow()
  let phase: 'buffering' | 'starting' | 'streaming' | 'finalizing' | 'batch' = 'buffering'
  let stream: DictationStream | null = null
  let submission: 'pending' | 'end_sent' | 'submitted' = 'pending'
  let stoppedAtMs: number | null = null
  let fallbackPhase: FallbackPhase | null = null
  let fallbackReason: TranscriptionFailureReason | null = null

  const sinceStart = () => Math.round(performanceNow() - startedAtMs)

  function logPhase(name: string, durationMs = sinceStart()): void {
    const sinceStopMs = stoppedAtMs === null ? undefined : Math.round(performanceNow() - stoppedAtMs)
    log.info('voice-input', 'microphone dictation', {
      phase: name,
      durationMs,
      ...(sinceStopMs !== undefined && { sinceStopMs }),
    })
  }

  function abandonStream(): void {
    const abandoned = stream
    stream = null
    phase = 'batch'
    abandoned?.cancel().catch(() => {})
  }

  function fallBack(at: FallbackPhase, failure?: ClassifiedTranscriptionFailure): boolean {
    // Audio that the backend has received completely is not sent again.
    if (phase === 'batch' || submission !== 'pending') return false
    fallbackPhase = at
    fallbackReason = failure?.reason ?? null
    log.info('voice-input', 'dictation fallback', {
      source: 'microphone',
      phase: at,
      submission,
      durationMs: sinceStart(),
      ...failure,
    })
    abandonStream()
    return true
  }

  function handleFailure(at: 'start' | 'send' | 'stream', error: unknown): void {
    if (phase === 'batch') return
    const failure = classifyTranscriptionFailure(error)
    if (!isNonFallbackDictationError(error)) {
      fallBack(at, failure)
      return
    }
    log.error('voice-input', 'dictation stream failed', {
      code: 'DICTATION_STREAM_FAILED',
      source: 'microphone',
      phase: at,
      submission,
      reason: failure.reason,
      businessCode: failure.businessCode,
      networkCode: failure.networkCode,
      totalBytes: audio.bytes,
      recordedAudioMs: toRecordedAudioMs(audio.bytes),
      durationMs: sinceStart(),
    })
    options.onRefused(error)
  }

  function send(chunk: Uint8Array): void {
    if (phase !== 'streaming') return
    try {
      stream?.sendAudio(chunk)
    } catch (error) {
      handleFailure('send', error)
    }
  }

  function replay(): void {
    let sentBytes = 0
    for (const chunk of audio.chunks) {
      const length = budget.clamp(chunk.length, sentBytes)
      if (length === 0 || phase !== 'streaming') return
      send(chunk.subarray(0, length))
      sentBytes += length
    }
  }

  async function start(opened: DictationStream): Promise<void> {
    const openedAtMs = performanceNow()
    try {
      await opened.start()
    } catch (error) {
      if (stream === opened) handleFailure('start', error)
      return
    }
    if (stream !== opened || phase !== 'starting') return
    logPhase('associated', Math.round(performanceNow() - openedAtMs))
    phase = 'streaming'
    replay()
  }

  return {
    isBuffering: () => phase === 'buffering',
    isWaiting: () => phase === 'buffering' || phase === 'starting',
    open() {
      phase = 'starting'
      logPhase('start')
      try {
        stream = options.createStream(
          options.getConfig(),
          (error) => {
            if (phase !== 'finalizing') handleFailure('stream', error)
          },
          {
            onSessionAssociated: (_sessionId, _provider, maxDurationSeconds) =>
              options.onSessionLimit(maxDurationSeconds),
            onEndSent() {
              submission = 'end_sent'
              logPhase('end_sent')
            },
            onSubmitted() {
              submission = 'submitted'
              logPhase('submitted')
            },
          },
        )
        void start(stream)
      } catch (error) {
        handleFailure('start', error)
      }
    },
    send,
    fallBack,
    handlePolishLevelChange() {
      if (phase === 'starting' || phase === 'streaming') fallBack('polish_level')
    },
    noteSourceStopped(atMs) {
      stoppedAtMs = atMs
      logPhase('source_stopped')
    },
    async finish(signal) {
      if (phase === 'starting') fallBack('stop_before_associated')
      if (phase !== 'streaming' || stream === null) return null
      phase = 'finalizing'
      const result = await stream.finish(signal)
      if (result.kind !== 'failed' || isNonFallbackDictationError(result.error) || signal.aborted) return result
      return fallBack('finish', classifyTranscriptionFailure(result.error)) ? null : result
    },
    noteComplete: () => logPhase('complete'),
    getTransport() {
      if (phase === 'finalizing') return { transportMode: 'streaming', fallbackPhase, fallbackReason, submission }
      const fallbackMode = fallbackPhase === 'finish' ? 'batch_after_finish_error' : 'batch_fallback'
      const transportMode = fallbackPhase === null ? 'batch_direct' : fallbackMode
      return { transportMode, fallbackPhase, fallbackReason, submission }
    },
    cancel() {
      abandonStream()
      logPhase('cancelled')
    },
  }
}
