import type { VoiceInputPerformanceTrace } from '#main/diagnostics/voice-input-performance'
import { createDeferred } from '#shared/async/deferred'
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
import { toRecordedAudioMs } from './take-audio'
import { createTakeCapture } from './take-capture'
import { type TakeFailure, toTakeFailure } from './take-failure'
import { createTakeRecognition, type RecognitionServices, type TakeRecognition } from './take-recognition'

const CAPTURE_START_TIMEOUT_MS = 5000
const STOP_DRAIN_TAIL_MS = 80
/** Whoever holds the key this long has spoken. */
const UNHEARD_TAKE_MS = 1000
/** Fifteen minutes without a backend. More could not be kept for a retry. */
const MAX_WAITING_AUDIO_BYTES = 15 * 60 * 32_000

export interface RecordingTakeOptions extends RecordingWorkflowOptions, RecognitionServices {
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

type StopOutcome = { readonly recording: FinalRecording | undefined } | { readonly error: unknown }

/**
 * One take, from its first sample to its text, silence or failure. Results that arrive after its release are ignored.
 */
export function startRecordingTake(options: RecordingTakeOptions): RecordingTake {
  const { sessionId, source, callbacks, log, performanceNow } = options
  const isMicrophone = source?.kind === 'microphone'
  const released = new AbortController()
  /** A source that is lost while it stops never reports its stop. */
  const sourceLost = createDeferred<StopOutcome>()
  const timers = createKeyedTimers<'capture-start' | 'drain-budget' | 'drain-tail'>()
  const capture = createTakeCapture({
    callbacks,
    log,
    now: options.now,
    isGrowing: () => stopPhase === 'idle',
    onReady: handleReady,
    onChunk: handleChunk,
  })
  const { audio, budget } = capture

  const begunAtMs = performanceNow()
  let trace = options.trace
  let recognition: TakeRecognition | null = null
  let finalRecording: FinalRecording | undefined
  let polishLevel: ServerTranscriptionPolishLevel | null = null
  let ended: Promise<void> | null = null
  let sourceStop: Promise<StopOutcome> | null = null
  let stopPhase: 'idle' | 'draining' | 'stopping' = 'idle'
  let requestedStop: { readonly drainBudgetMs?: number } | null = null
  let isSourceActive = false
  let hasDrained = false

  const isReleased = () => released.signal.aborted

  // ---- Ending the take

  function release(onCancelFailure?: (failure: TakeFailure) => void): Promise<void> {
    if (ended) return ended
    released.abort()
    timers.clearAll()
    capture.close()
    // The workflow keeps its last take until the next one starts.
    audio.discard()
    finalRecording = undefined
    ended = Promise.all([cancelRecognition(onCancelFailure), cancelSource()]).then(() => {})
    return ended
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

  async function cancelSource(): Promise<void> {
    if (sourceStop) await sourceStop
    if (!isSourceActive || source === undefined) return
    isSourceActive = false
    try {
      await (source.cancelRecording ? source.cancelRecording(sessionId) : source.stopRecording(sessionId))
    } catch {
      // The take is over; a source that fails to cancel reports that itself.
    }
  }

  function collectAudio(): CapturedTakeAudio | null {
    const durationMs = toRecordedAudioMs(audio.bytes)
    if (source === undefined) return null
    if (finalRecording) return { ...finalRecording, durationMs, source: source.kind }
    if (audio.bytes === 0 || audio.bytes > MAX_SINGLE_FAILED_AUDIO_BYTES) return null
    return { format: 'pcm', data: audio.join(), durationMs, source: source.kind }
  }

  function fail(failure: TakeFailure, failedAudio = collectAudio()): void {
    if (isReleased()) return
    trace?.finish('failure', failure.code)
    void release()
    options.reportFailure(failure, failedAudio)
  }

  function holdsSpeech(): boolean {
    return capture.isReady() && audio.bytes > 0 && (audio.isAudible() || !audio.isShort())
  }

  function loseSource(failure: TakeFailure): void {
    if (isReleased()) return
    if (stopPhase === 'stopping') {
      sourceLost.resolve({ error: failure })
      return
    }
    if (!holdsSpeech()) {
      fail(failure, null)
      return
    }
    log.info('voice-input', 'audio source lost', {
      code: failure.code,
      recordedAudioMs: toRecordedAudioMs(audio.bytes),
    })
    if (stopPhase === 'draining') commitStop()
    else if (callbacks.onSourceLost) callbacks.onSourceLost()
    else fail(failure)
  }

  async function failAfterCleanup(failure: TakeFailure): Promise<void> {
    if (isReleased()) return
    const failedAudio = collectAudio()
    trace?.finish('failure', failure.code)
    await release()
    if (options.isLatest()) options.reportFailure(failure, failedAudio)
  }

  /** Even a quiet room makes some noise: a microphone without any is muted, or delivers nothing. */
  function isUnheard(): boolean {
    return isMicrophone && audio.peakRms === 0 && performanceNow() - begunAtMs >= UNHEARD_TAKE_MS
  }

  function completeWithoutAudio(): void {
    const wasUnheard = isUnheard()
    trace?.finish('skipped')
    void release()
    if (wasUnheard && callbacks.onMicrophoneUnheard) callbacks.onMicrophoneUnheard()
    else if (callbacks.onSilentComplete) callbacks.onSilentComplete()
    else callbacks.onTranscribeDone('')
  }

  // ---- Starting

  async function begin(): Promise<void> {
    if (isReleased()) return
    if (!source?.isRunning()) {
      const message = `${source?.kind ?? 'Selected'} audio source is unavailable.`
      fail({ code: 'AUDIO_RECORDER_UNAVAILABLE', message })
      return
    }
    if (source.requiresMicrophonePermission && !options.micGate.isGranted()) {
      blockMicrophone()
      return
    }
    isSourceActive = true
    capture.open()
    if (isMicrophone) {
      const message = 'Audio capture did not become ready.'
      timers.set('capture-start', CAPTURE_START_TIMEOUT_MS, () => fail({ code: 'AUDIO_SOURCE_START_TIMEOUT', message }))
    }
    try {
      await source.startRecording({
        sessionId,
        collectFinalRecording: isMicrophone || !options.ringStreamingAsrEnabled,
      })
    } catch {
      fail({ code: 'AUDIO_SOURCE_START_FAILED', message: 'Audio source failed to start.' })
      return
    }
    if (requestedStop) stop(requestedStop.drainBudgetMs)
    await startRecognition(source)
  }

  function blockMicrophone(): void {
    log.info('voice-input', 'microphone blocked')
    void release()
    callbacks.onMicrophoneBlocked()
  }

  async function loadConfig(): Promise<SttConfig | null> {
    try {
      const config = await options.getTranscriptionConfig()
      if (config !== null) return config
      const message = 'STT API key not configured. Check TESSALOOM_STT_PROVIDER and the corresponding API key.'
      fail({ code: 'MISSING_API_KEY', message })
    } catch (error) {
      const fallbackMessage = 'Transcription configuration failed to load.'
      await failAfterCleanup({
        code: 'TRANSCRIPTION_CONFIG_FAILED',
        message: error instanceof Error ? error.message : fallbackMessage,
      })
    }
    return null
  }

  /** The polish level may have changed while the configuration was loaded. */
  function toTakeConfig(config: SttConfig, kind: AudioSourceKind): SttConfig {
    if (config.provider !== 'backend') return config
    const inputDevice = kind === 'ring' ? kind : undefined
    return { ...config, inputDevice, polishLevel: polishLevel ?? config.polishLevel }
  }

  async function startRecognition({ kind }: VoiceInputAudioSource): Promise<void> {
    const config = isReleased() ? null : await loadConfig()
    if (config === null || isReleased()) return
    if (config.provider === 'backend') budget.setConfigLimit(config.maxDurationSeconds)
    else {
      budget.lift()
      trace?.finish('skipped')
    }
    recognition = createTakeRecognition({
      ...options,
      config: toTakeConfig(config, kind),
      source: kind,
      audio,
      budget,
      trace,
      canStream: () => capture.isReady() && stopPhase === 'idle',
      onSessionLimit: handleSessionLimit,
      onFailure: fail,
      onRefusal: (failure) => void failAfterCleanup(failure),
    })
    capture.checkBudget()
    await recognition.start()
  }

  // ---- Audio

  function handleSessionLimit(seconds: number | undefined): void {
    if (isReleased() || seconds === undefined || !budget.setSessionLimit(seconds)) return
    options.onSessionDurationLimit(seconds)
    recognition?.setMaxDurationSeconds(seconds)
    capture.checkBudget()
  }

  function handleChunk(chunk: Uint8Array): void {
    callbacks.onHeard?.(chunk)
    const isWaiting = recognition?.isWaiting() ?? true
    if (isWaiting && audio.bytes > MAX_WAITING_AUDIO_BYTES) {
      loseSource({ code: 'AUDIO_BUFFER_LIMIT', message: 'Recognition setup took too long.' })
    } else recognition?.send(chunk)
  }

  function handleReady(): void {
    timers.clear('capture-start')
    if (stopPhase === 'draining') timers.set('drain-tail', STOP_DRAIN_TAIL_MS, commitStop)
    callbacks.onCaptureReady()
  }

  // ---- Stopping

  function stop(drainBudgetMs = 0): void {
    if (isReleased() || stopPhase !== 'idle') return
    if (!isSourceActive) {
      requestedStop = { drainBudgetMs }
      return
    }
    requestedStop = null
    timers.clear('capture-start')
    if (drainBudgetMs > 0 && !capture.isReady() && isMicrophone) {
      // The key was released before the microphone was ready: wait for the audio.
      stopPhase = 'draining'
      hasDrained = true
      timers.set('drain-budget', drainBudgetMs, commitStop)
    } else commitStop()
  }

  function commitStop(): void {
    stopPhase = 'stopping'
    timers.clearAll()
    void run(finishTake)
  }

  async function stopSource(): Promise<StopOutcome> {
    const requestedAtMs = performanceNow()
    isSourceActive = false
    const stopped = (source as VoiceInputAudioSource).stopRecording(sessionId).then(
      (recording) => ({ recording }),
      (error) => ({ error }),
    )
    sourceStop = Promise.race([stopped, sourceLost.promise])
    const outcome = await sourceStop
    if (isReleased()) return outcome
    capture.close()
    const hasStopped = 'recording' in outcome
    const stoppedAtMs = hasStopped ? performanceNow() : null
    if (hasStopped) trace?.markSourceStop()
    recognition?.noteSourceStopped(stoppedAtMs)
    log.info('voice-input', 'voice input timing', {
      phase: 'stop_to_stopped',
      elapsedMs: performanceNow() - requestedAtMs,
      outcome: hasStopped ? 'confirmed' : 'failed',
    })
    callbacks.onRecordingStopped?.(stoppedAtMs)
    return outcome
  }

  async function finishTake(): Promise<void> {
    const outcome = await stopSource()
    if (isReleased()) return
    if ('recording' in outcome) {
      finalRecording = outcome.recording?.data.length ? outcome.recording : undefined
      if (!capture.isReady()) {
        completeWithoutAudio()
        return
      }
    } else if (isMicrophone || holdsSpeech()) {
      // What was captured until then is transcribed anyway.
      log.info('voice-input', 'source stop failed', { code: 'AUDIO_SOURCE_STOP_FAILED', source: source?.kind })
    } else {
      const isEmpty = (outcome.error as { code?: unknown } | null)?.code === 'RING_AUDIO_EMPTY'
      const code = isEmpty ? 'RING_AUDIO_EMPTY' : 'AUDIO_SOURCE_STOP_FAILED'
      fail(toTakeFailure(code, outcome.error, 'Audio source failed to stop.'))
      return
    }
    if ((audio.bytes === 0 && !finalRecording) || isSilentTap() || isUnheard()) {
      completeWithoutAudio()
      return
    }
    const recorded = collectAudio()
    if (recorded) callbacks.onTranscriptionStarted?.(recorded)
    await begun
    if (!isReleased() && recognition) await transcribe(recognition)
  }

  /** A short, silent take is an accidental tap; no request is made for it. */
  function isSilentTap(): boolean {
    const isSilent = isMicrophone && (hasDrained || audio.isShort()) && !audio.isAudible()
    if (isSilent) {
      log.info('voice-input', 'short silent capture suppressed locally', {
        stoppedViaDrain: hasDrained,
        readyAudioMs: toRecordedAudioMs(audio.bytes),
        peakRms: Number(audio.peakRms.toFixed(4)),
      })
    }
    return isSilent
  }

  async function transcribe(recognised: TakeRecognition): Promise<void> {
    log.info('voice-input', 'recording stopped', { chunks: audio.chunks.length, totalBytes: audio.bytes })
    log.info('voice-input', 'starting transcription', { provider: recognised.getConfig().provider })
    const startedAtMs = performanceNow()
    const result = await recognised.finish(finalRecording, released.signal)
    if (isReleased()) log.info('voice-input', 'transcription result discarded (stale)')
    else if (result.kind === 'failed') failTranscription(recognised, result.error, startedAtMs)
    else deliver(recognised, result)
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
    fail(toTakeFailure(code, error, 'Transcription failed'))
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
    void release()
    callbacks.onTranscribeDone(text, measured, level)
  }

  /** An unexpected error must end the take, not leave it hanging. */
  function run(step: () => Promise<void>): Promise<void> {
    return step().catch((error) => fail(toTakeFailure('TRANSCRIPTION_FAILED', error, 'Transcription failed')))
  }

  budget.setConfigLimit(options.getMaxDurationSeconds())
  // Deferred, so that a failure is not reported while the owner still handles the starting event.
  const begun = Promise.resolve().then(() => run(begin))

  return {
    sessionId,
    callbacks,
    isReleased,
    stop,
    ingest: capture.ingest,
    getAudioLevel: capture.getLevel,
    getSpokenAudio: () => (!isReleased() && holdsSpeech() ? collectAudio() : null),
    setPolishLevel(level) {
      polishLevel = level
      recognition?.setPolishLevel(level)
    },
    handleSourceFailure: loseSource,
    handleMicrophoneFailure(isPermissionMissing) {
      if (!isSourceActive) return
      if (isPermissionMissing && !holdsSpeech()) blockMicrophone()
      else loseSource({ code: 'AUDIO_SOURCE_FAILED', message: 'Audio capture failed.' })
    },
    release,
  }
}
