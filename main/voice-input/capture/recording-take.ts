import type { VoiceInputPerformanceTrace } from '#main/diagnostics/voice-input-performance'
import { createDeferred } from '#shared/async/deferred'
import { assertNever } from '#shared/state/assert-never'
import { createEffectLoop } from '#shared/state/effect-loop'
import { createKeyedTimers } from '#shared/state/keyed-timers'
import {
  fromServerTranscriptionPolishLevel,
  type ServerTranscriptionPolishLevel,
} from '#shared/voice-input-domain/dictation-polish-level'
import { MAX_SINGLE_FAILED_AUDIO_BYTES } from '#shared/voice-input-domain/history-entry'
import type {
  AudioSourceKind,
  CapturedTakeAudio,
  FinalRecording,
  RecognitionResult,
  RecordingTakeCallbacks,
  RecordingWorkflowOptions,
  SttConfig,
  VoiceInputAudioSource,
} from '../ports/recording-services'
import { classifyTranscriptionFailure } from '../speech/transcription-failure'
import type { SealedDictation } from './dictation-polish'
import {
  createInitialRecordingTakeState,
  holdsSpeech,
  type RecordingTakeEffect,
  type RecordingTakeEvent,
  type RecordingTakeState,
  reduceRecordingTake,
  type TakeContent,
  type TakeTimerId,
} from './recording-take-state-machine'
import { toRecordedAudioMs } from './take-audio'
import { createTakeCapture } from './take-capture'
import { type TakeFailure, toTakeFailure } from './take-failure'
import { createTakeRecognition, type RecognitionServices, type TakeRecognition } from './take-recognition'
import { createTakeSource, type TakeSource } from './take-source'

/** Whoever holds the key this long has spoken. */
const UNHEARD_TAKE_MS = 1000
/** Fifteen minutes without a backend. More could not be kept for a retry. */
const MAX_WAITING_AUDIO_BYTES = 15 * 60 * 32_000

export interface RecordingTakeOptions {
  readonly sessionId: string
  readonly source: VoiceInputAudioSource | undefined
  readonly callbacks: RecordingTakeCallbacks
  readonly trace: VoiceInputPerformanceTrace | null
  readonly performanceNow: () => number
  /** The take is over already when this is called. */
  reportFailure(failure: TakeFailure, audio: CapturedTakeAudio | null): void
  /** Whether neither a cancel nor another take has come since. */
  isLatest(): boolean
  /** A dictation whose text stays unpolished for now; null when there is nothing to polish later. */
  sealForPolish(dictation: SealedDictation | null): void
}

export interface RecordingTake {
  readonly sessionId: string
  readonly callbacks: RecordingTakeCallbacks
  isReleased(): boolean
  stop(drainBudgetMs?: number): void
  /** Returns true when the level has changed and a new snapshot is due. */
  ingest(base64: string, sourceReady: boolean): boolean
  getAudioLevel(): number
  /** Null for a mere tap. */
  getSpokenAudio(): CapturedTakeAudio | null
  setPolishLevel(level: ServerTranscriptionPolishLevel): void
  /** The source could not go on. What it recorded until then is transcribed. */
  handleSourceFailure(failure: TakeFailure): void
  handleMicrophoneFailure(isPermissionMissing: boolean): void
  /** Ends the take in any phase; reports a ring take that could not be cancelled. */
  release(onCancelFailure?: (failure: TakeFailure) => void): Promise<void>
}

/** One take. The rules are in `reduceRecordingTake`; here its audio, its source and its recognition are held. */
export function startRecordingTake(
  services: RecordingWorkflowOptions & RecognitionServices,
  options: RecordingTakeOptions,
): RecordingTake {
  const { log, ringStreamingAsrEnabled } = services
  const { sessionId, source, callbacks, performanceNow } = options
  const released = new AbortController()
  const timers = createKeyedTimers<TakeTimerId>()
  const heldSource = source && createTakeSource(source, sessionId)
  const recognitionStarted = createDeferred<TakeRecognition>()
  const { dispatch, getState } = createEffectLoop<RecordingTakeState, RecordingTakeEvent, RecordingTakeEffect>({
    initial: createInitialRecordingTakeState(source?.kind ?? null),
    reduce: (state, event) => reduceRecordingTake(state, event, readContent()),
    run: runEffect,
  })
  const isReleased = () => getState().phase === 'over'
  const isRecording = () => getState().phase === 'recording'
  const capture = createTakeCapture({
    callbacks,
    log,
    now: services.now,
    isGrowing: isRecording,
    onReady: () => dispatch({ type: 'CAPTURE_READY' }),
    onChunk: handleChunk,
  })
  const { audio, budget } = capture

  const begunAtMs = performanceNow()
  let trace = options.trace
  let recognition: TakeRecognition | null = null
  let finalRecording: FinalRecording | undefined
  /** What was said in a take that has failed, until its failure is reported. */
  let unreportedSpeech: CapturedTakeAudio | null = null
  let polishLevel: ServerTranscriptionPolishLevel | null = null
  let ended = Promise.resolve()

  function readContent(): TakeContent {
    // Even a quiet room makes some noise: a microphone without any is muted, or delivers nothing.
    const isUnheard =
      source?.kind === 'microphone' && audio.peakRms === 0 && performanceNow() - begunAtMs >= UNHEARD_TAKE_MS
    return {
      isReady: capture.isReady(),
      bytes: audio.bytes,
      peakRms: audio.peakRms,
      isAudible: audio.isAudible(),
      isShort: audio.isShort(),
      isUnheard,
    }
  }

  function runEffect(effect: RecordingTakeEffect): void {
    switch (effect.type) {
      case 'start_source':
        if (heldSource) void run(() => startSource(heldSource))
        break
      case 'prepare_recognition':
        if (source) void run(() => startRecognition(source.kind))
        break
      case 'stop_source':
        if (heldSource) void run(() => stopSource(heldSource))
        break
      case 'end_source_stop':
        heldSource?.endStop(effect.failure)
        break
      case 'transcribe':
        void run(transcribe)
        break
      case 'schedule_timer':
        timers.set(effect.timerId, effect.delayMs, () => dispatch(effect.event))
        break
      case 'clear_timers':
        timers.clearAll()
        break
      case 'report_ready':
        callbacks.onCaptureReady()
        break
      case 'report_source_lost':
        if (callbacks.onSourceLost) callbacks.onSourceLost()
        else dispatch({ type: 'FAILED', failure: effect.failure })
        break
      case 'log':
        log.info('voice-input', effect.message, effect.data)
        break
      case 'block_microphone':
        log.info('voice-input', 'microphone blocked')
        release()
        callbacks.onMicrophoneBlocked()
        break
      case 'complete_without_audio':
        trace?.finish('skipped')
        release()
        if (effect.isUnheard && callbacks.onMicrophoneUnheard) callbacks.onMicrophoneUnheard()
        else if (callbacks.onSilentComplete) callbacks.onSilentComplete()
        else callbacks.onTranscribeDone('')
        break
      case 'deliver':
        if (recognition) deliver(recognition, effect.result)
        break
      case 'fail':
        fail(effect)
        break
      case 'release':
        release(effect.onCancelFailure)
        break
      default:
        assertNever(effect)
    }
  }

  /** An unexpected error must end the take, not leave it hanging. */
  function run(step: () => Promise<void>): Promise<void> {
    return step().catch((error) => {
      const failure = toTakeFailure('TRANSCRIPTION_FAILED', error, 'Transcription failed')
      dispatch({ type: 'FAILED', failure })
    })
  }

  // ---- Ending the take

  function release(onCancelFailure?: (failure: TakeFailure) => void): void {
    released.abort()
    timers.clearAll()
    capture.close()
    // The workflow keeps its last take until the next one starts.
    audio.discard()
    finalRecording = undefined
    ended = Promise.all([cancelRecognition(onCancelFailure), heldSource?.cancel()]).then(() => {})
  }

  async function cancelRecognition(onCancelFailure: ((failure: TakeFailure) => void) | undefined): Promise<void> {
    const measured = trace
    try {
      await recognition?.cancel()
      measured?.finish('cancelled')
    } catch (error) {
      const failure = toTakeFailure('DICTATION_CANCEL_FAILED', error, 'Backend cancellation failed.')
      measured?.finish('failure', failure.code)
      onCancelFailure?.(failure)
    }
  }

  function collectAudio(): CapturedTakeAudio | null {
    const durationMs = toRecordedAudioMs(audio.bytes)
    if (source === undefined) return null
    if (finalRecording) return { ...finalRecording, durationMs, source: source.kind }
    if (audio.bytes === 0 || audio.bytes > MAX_SINGLE_FAILED_AUDIO_BYTES) return null
    return { format: 'pcm', data: audio.join(), durationMs, source: source.kind }
  }

  function fail({ failure, keepsAudio, waitsForCleanup }: Extract<RecordingTakeEffect, { type: 'fail' }>): void {
    const failedAudio = keepsAudio ? collectAudio() : null
    if (waitsForCleanup && holdsSpeech(readContent())) unreportedSpeech = failedAudio
    trace?.finish('failure', failure.code)
    release()
    if (!waitsForCleanup) {
      options.reportFailure(failure, failedAudio)
      return
    }
    void ended.then(() => {
      unreportedSpeech = null
      if (options.isLatest()) options.reportFailure(failure, failedAudio)
    })
  }

  // ---- Starting

  async function begin(): Promise<void> {
    // Deferred, so that a failure is not reported while the owner still handles the starting event.
    await Promise.resolve()
    if (!isReleased()) dispatch({ type: 'BEGIN', obstacle: findObstacle() })
  }

  function findObstacle() {
    if (!source?.isRunning()) return 'source-unavailable'
    return source.requiresMicrophonePermission && !services.micGate.isGranted() ? 'permission-missing' : null
  }

  async function startSource(starting: TakeSource): Promise<void> {
    capture.open()
    try {
      await starting.start(source?.kind === 'microphone' || !ringStreamingAsrEnabled)
    } catch {
      const failure = { code: 'AUDIO_SOURCE_START_FAILED', message: 'Audio source failed to start.' }
      dispatch({ type: 'FAILED', failure })
      return
    }
    dispatch({ type: 'SOURCE_STARTED' })
  }

  async function loadConfig(): Promise<SttConfig | null> {
    try {
      const config = await services.getTranscriptionConfig()
      if (config !== null) return config
      const message = 'STT API key not configured. Check TESSALOOM_STT_PROVIDER and the corresponding API key.'
      dispatch({ type: 'FAILED', failure: { code: 'MISSING_API_KEY', message } })
    } catch (error) {
      const message = error instanceof Error ? error.message : 'Transcription configuration failed to load.'
      dispatch({ type: 'REFUSED', failure: { code: 'TRANSCRIPTION_CONFIG_FAILED', message } })
    }
    return null
  }

  /** The polish level may have changed while the configuration was loaded. */
  function toTakeConfig(config: SttConfig, kind: AudioSourceKind): SttConfig {
    if (config.provider !== 'backend') return config
    const inputDevice = kind === 'ring' ? kind : undefined
    return { ...config, inputDevice, polishLevel: polishLevel ?? config.polishLevel }
  }

  async function startRecognition(kind: AudioSourceKind): Promise<void> {
    const config = await loadConfig()
    if (config === null || isReleased()) return
    if (config.provider === 'backend') budget.setConfigLimit(config.maxDurationSeconds)
    else {
      budget.lift()
      trace?.finish('skipped')
    }
    recognition = createTakeRecognition({
      createDictationStream: services.createDictationStream,
      transcription: services.transcription,
      log,
      config: toTakeConfig(config, kind),
      source: kind,
      ringStreamingAsrEnabled,
      audio,
      budget,
      trace,
      performanceNow,
      canStream: () => capture.isReady() && isRecording(),
      whenSelectionSettled: services.whenSelectionSettled,
      onSessionLimit: handleSessionLimit,
      onRefusal: (failure) => dispatch({ type: 'REFUSED', failure }),
    })
    capture.checkBudget()
    await recognition.start()
    recognitionStarted.resolve(recognition)
  }

  // ---- Audio

  function handleSessionLimit(seconds: number | undefined): void {
    if (isReleased() || seconds === undefined || !budget.setSessionLimit(seconds)) return
    services.onSessionDurationLimit(seconds)
    recognition?.setMaxDurationSeconds(seconds)
    capture.checkBudget()
  }

  function handleChunk(chunk: Uint8Array): void {
    callbacks.onHeard?.(chunk)
    const isWaiting = recognition?.isWaiting() ?? true
    if (isWaiting && audio.bytes > MAX_WAITING_AUDIO_BYTES) {
      const failure = { code: 'AUDIO_BUFFER_LIMIT', message: 'Recognition setup took too long.' }
      dispatch({ type: 'SOURCE_LOST', failure })
    } else recognition?.send(chunk)
  }

  // ---- Stopping

  async function stopSource(stopping: TakeSource): Promise<void> {
    const requestedAtMs = performanceNow()
    const outcome = await stopping.stop()
    if (isReleased()) return
    capture.close()
    const hasStopped = 'recording' in outcome
    finalRecording = hasStopped && outcome.recording?.data.length ? outcome.recording : undefined
    const stoppedAtMs = hasStopped ? performanceNow() : null
    if (hasStopped) trace?.markSourceStop()
    recognition?.noteSourceStopped(stoppedAtMs)
    log.info('voice-input', 'voice input timing', {
      phase: 'stop_to_stopped',
      elapsedMs: performanceNow() - requestedAtMs,
      outcome: hasStopped ? 'confirmed' : 'failed',
    })
    callbacks.onRecordingStopped?.(stoppedAtMs)
    dispatch(
      hasStopped
        ? { type: 'SOURCE_STOPPED', hasRecording: finalRecording !== undefined }
        : { type: 'SOURCE_STOP_FAILED', error: outcome.error },
    )
  }

  async function transcribe(): Promise<void> {
    const recorded = collectAudio()
    if (recorded) callbacks.onTranscriptionStarted?.(recorded)
    const recognised = await recognitionStarted.promise
    if (isReleased()) return
    log.info('voice-input', 'recording stopped', { chunks: audio.chunks.length, totalBytes: audio.bytes })
    log.info('voice-input', 'starting transcription', { provider: recognised.getConfig().provider })
    const startedAtMs = performanceNow()
    const result = await recognised.finish(finalRecording, released.signal)
    if (isReleased()) log.info('voice-input', 'transcription result discarded (stale)')
    else if (result.kind === 'failed') failTranscription(recognised, result.error, startedAtMs)
    else dispatch({ type: 'TRANSCRIBED', result })
  }

  function failTranscription(recognised: TakeRecognition, error: Error, startedAtMs: number): void {
    const code = 'TRANSCRIPTION_FAILED'
    log.error('voice-input', 'transcription failed', {
      code,
      source: source?.kind ?? 'unknown',
      provider: recognised.getConfig().provider,
      ...recognised.getTransport(),
      ...classifyTranscriptionFailure(error),
      totalBytes: audio.bytes,
      recordedAudioMs: finalRecording ? null : toRecordedAudioMs(audio.bytes),
      elapsedMs: Math.round(performanceNow() - startedAtMs),
    })
    dispatch({ type: 'FAILED', failure: toTakeFailure(code, error, 'Transcription failed') })
  }

  function deliver(recognised: TakeRecognition, result: Exclude<RecognitionResult, { kind: 'failed' }>): void {
    const text = result.kind === 'text' ? result.text : ''
    const config = recognised.getConfig()
    const isBackend = config.provider === 'backend'
    const level = isBackend ? (fromServerTranscriptionPolishLevel(config.polishLevel) ?? 0) : undefined
    log.info('voice-input', 'transcription success', { textLength: text.length })
    recognised.noteComplete()
    const unpolished = isBackend && level === 0 && text.trim() !== '' ? collectAudio() : null
    options.sealForPolish(isBackend && unpolished ? { ...unpolished, sessionId, config } : null)
    const measured = trace ?? undefined
    measured?.markTranscribeDone()
    // The owner goes on measuring until the text is pasted.
    trace = recognition = null
    release()
    callbacks.onTranscribeDone(text, measured, level)
  }

  budget.setConfigLimit(services.getMaxDurationSeconds())
  void run(begin)

  return {
    sessionId,
    callbacks,
    isReleased,
    stop: (drainBudgetMs = 0) => dispatch({ type: 'STOP_REQUESTED', drainBudgetMs }),
    ingest: capture.ingest,
    getAudioLevel: capture.getLevel,
    getSpokenAudio() {
      if (isReleased()) return unreportedSpeech
      return holdsSpeech(readContent()) ? collectAudio() : null
    },
    setPolishLevel(level) {
      polishLevel = level
      recognition?.setPolishLevel(level)
    },
    handleSourceFailure: (failure) => dispatch({ type: 'SOURCE_LOST', failure }),
    handleMicrophoneFailure: (isPermissionMissing) => dispatch({ type: 'MICROPHONE_FAILED', isPermissionMissing }),
    release(onCancelFailure) {
      dispatch({ type: 'RELEASED', onCancelFailure })
      return ended
    },
  }
}
