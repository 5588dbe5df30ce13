import type { VoiceInputPerformanceTrace } from '#main/diagnostics/voice-input-performance'
import type { MainLogger } from '#main/lib/logger'
import type { ServerTranscriptionPolishLevel } from '#shared/voice-input-domain/dictation-polish-level'
import type {
  AudioSourceKind,
  BackendSttConfig,
  FinalRecording,
  RecognitionResult,
  SttConfig,
} from '../ports/recording-services'
import type { CreateDictationStream } from '../speech/backend-dictation-stream'
import type { TranscriptionService } from '../speech/transcription-service'
import type { DurationBudget } from './duration-budget'
import { createMicrophoneDictation, type DictationTransport } from './microphone-dictation'
import { createRingDictation } from './ring-dictation'
import { type TakeAudio, toRecordedAudioMs } from './take-audio'
import { type TakeFailure, toTakeFailure } from './take-failure'

export interface RecognitionServices {
  readonly createDictationStream: CreateDictationStream
  readonly transcription: TranscriptionService
  readonly log: MainLogger
}

export interface TakeRecognitionOptions extends RecognitionServices {
  readonly config: SttConfig
  readonly source: AudioSourceKind
  readonly ringStreamingAsrEnabled: boolean
  readonly audio: TakeAudio
  readonly budget: DurationBudget
  readonly trace: VoiceInputPerformanceTrace | null
  readonly performanceNow: () => number
  /** Whether the take still records, so that a live dictation is worth its start. */
  canStream(): boolean
  whenSelectionSettled(): Promise<void>
  onSessionLimit(seconds: number | undefined): void
  /** The backend would refuse the take's audio in any form. */
  onRefusal(failure: TakeFailure): void
}

/** Turns one take's audio into text: streamed where possible, else in one request at the end. */
export interface TakeRecognition {
  getConfig(): SttConfig
  /** Resolves once the take may be stopped. */
  start(): Promise<void>
  /** The audio so far has not been sent to the backend yet. */
  isWaiting(): boolean
  /** A chunk that was already added to the take's audio. */
  send(chunk: Uint8Array): void
  setPolishLevel(level: ServerTranscriptionPolishLevel): void
  setMaxDurationSeconds(seconds: number): void
  /** Null when the source failed to stop. */
  noteSourceStopped(atMs: number | null): void
  finish(recording: FinalRecording | undefined, signal: AbortSignal): Promise<RecognitionResult>
  noteComplete(): void
  getTransport(): DictationTransport
  /** Rejects when a ring take could not be cancelled. */
  cancel(): Promise<void>
}

const DIRECT: DictationTransport = {
  transportMode: 'batch_direct',
  fallbackPhase: null,
  fallbackReason: null,
  submission: null,
}

export function createTakeRecognition(options: TakeRecognitionOptions): TakeRecognition {
  const { source, audio, log, transcription, createDictationStream: createStream, onSessionLimit } = options
  let config = options.config
  let isPolishLevelKnown = false

  const isLive = config.provider === 'backend' && (source === 'microphone' || options.ringStreamingAsrEnabled)
  const microphone =
    isLive && source === 'microphone'
      ? createMicrophoneDictation({
          getConfig: () => config as BackendSttConfig,
          audio,
          budget: options.budget,
          createStream,
          log,
          performanceNow: options.performanceNow,
          onSessionLimit,
          onRefused: (error) => options.onRefusal(toTakeFailure('DICTATION_STREAM_FAILED', error, error.message)),
        })
      : null
  const ring =
    isLive && source === 'ring'
      ? createRingDictation({
          config: config as BackendSttConfig,
          audio,
          trace: options.trace,
          createStream,
          log,
          onSessionLimit,
          onRefused: options.onRefusal,
        })
      : null

  /** A mere tap opens no session: the stream waits for an audible sound, or for 400 ms of anything. */
  function openWhenWorthwhile(): void {
    const isWorthwhile = audio.isAudible() || !audio.isShort()
    if (microphone?.isBuffering() && isPolishLevelKnown && isWorthwhile && options.canStream()) microphone.open()
  }

  /** An open stream keeps the polish level it began with, and the selection decides that level. Only the stream waits. */
  async function openAfterSelection(): Promise<void> {
    await options.whenSelectionSettled()
    isPolishLevelKnown = true
    openWhenWorthwhile()
  }

  async function transcribeWhole(recording: FinalRecording | undefined, signal: AbortSignal) {
    if (recording === undefined) return transcription.transcribeAudio(audio.join(), config, signal)
    return transcription.transcribeM4a(recording.data, config, signal, toRecordedAudioMs(audio.bytes))
  }

  return {
    getConfig: () => config,
    async start() {
      if (microphone) void openAfterSelection()
      await ring?.start()
    },
    isWaiting: () => microphone?.isWaiting() ?? false,
    send(chunk) {
      if (microphone?.isBuffering()) openWhenWorthwhile()
      else microphone?.send(chunk)
      ring?.send(chunk)
    },
    setPolishLevel(level) {
      if (ring && level === 'none') ring.reopenWithoutPolish()
      const polishLevel = ring && !ring.hasFailed() ? ring.getAppliedPolishLevel() : level
      if (config.provider !== 'backend' || config.polishLevel === polishLevel) return
      config = { ...config, polishLevel }
      microphone?.handlePolishLevelChange()
    },
    setMaxDurationSeconds(maxDurationSeconds) {
      if (config.provider === 'backend') config = { ...config, maxDurationSeconds }
    },
    noteSourceStopped(atMs) {
      if (atMs === null) microphone?.fallBack('source_stop')
      else microphone?.noteSourceStopped(atMs)
    },
    async finish(recording, signal) {
      const live = ring ? await ring.finish(signal) : await microphone?.finish(signal)
      return live ?? transcribeWhole(recording, signal)
    },
    noteComplete: () => microphone?.noteComplete(),
    getTransport() {
      if (ring) return { ...DIRECT, transportMode: ring.hasFailed() ? 'batch_fallback' : 'streaming' }
      return microphone?.getTransport() ?? DIRECT
    },
    async cancel() {
      microphone?.cancel()
      await ring?.cancel()
    },
  }
}
