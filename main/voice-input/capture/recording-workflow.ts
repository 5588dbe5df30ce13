/*
 * Passes start, stop, audio and failure calls to the one current take, and keeps beside it what
 * precedes or outlives that take: a ring gesture, clean-up still running, and the audio of a
 * failure being reported. A start releases the previous take first and does not wait for it, while
 * a cancel waits for the clean-up. Failures and audio requests that carry a session id are matched
 * against the current take, so those of another session do not touch it.
 */
import {
  createVoiceInputPerformanceTrace,
  type VoiceInputPerformanceTrace,
} from '#main/diagnostics/voice-input-performance'
import type {
  CapturedTakeAudio,
  RecordingWorkflow,
  RecordingWorkflowOptions,
  VoiceInputAudioSource,
} from '../ports/recording-services'
import { createDictationPolish } from './dictation-polish'
import { type RecordingTake, startRecordingTake } from './recording-take'
import { reportTakeFailure, type TakeFailure } from './take-failure'
import type { RecognitionServices } from './take-recognition'

/** The monotonic clock of all durations. */
const performanceNow = () => performance.now()

/** Runs one take at a time. Each take has its own state, so that late results cannot reach the next one. */
export function createRecordingWorkflow(options: RecordingWorkflowOptions & RecognitionServices): RecordingWorkflow {
  const polish = createDictationPolish(options.transcription)
  let take: RecordingTake | null = null
  /** The last cancelled take, while it may still report a clean-up failure (once). */
  let cancelled: RecordingTake | null = null
  let failedAudio: { readonly sessionId: string; readonly audio: CapturedTakeAudio } | null = null
  // Releases are chained here, so that a cancel also waits for takes that earlier starts have
  // replaced.
  let cleanedUp: Promise<unknown> = Promise.resolve()
  let trace: VoiceInputPerformanceTrace | null = null
  /** The ring's gesture comes before the take that it asks for. */
  let ringGesture: { readonly startedAtMs: number; readonly finishedAtMs?: number } | null = null

  function startTrace(source: VoiceInputAudioSource | undefined): VoiceInputPerformanceTrace | null {
    const gesture = ringGesture
    // Consumed whatever the source is, so that an old gesture cannot leak into a later take's
    // trace.
    ringGesture = null
    if (source?.kind !== 'ring' || !options.ringStreamingAsrEnabled) return null
    const started = createVoiceInputPerformanceTrace({
      postProcessLevel: options.getPostProcessLevel(),
      now: performanceNow,
      startedAt: gesture?.startedAtMs ?? performanceNow(),
    })
    // The gesture may end before its take starts: begun at 1000 and finished at 1200, it gives a
    // trace that starts at 1000 and gets the finish mark at once.
    if (gesture?.finishedAtMs !== undefined) started.markFinishSignal(gesture.finishedAtMs)
    return started
  }

  function releaseTake(onCancelFailure?: (failure: TakeFailure) => void): void {
    if (take) cleanedUp = Promise.all([cleanedUp, take.release(onCancelFailure)])
    take = null
  }

  function reportLateFailure(sessionId: string, failure: TakeFailure): void {
    if (cancelled?.sessionId !== sessionId) return
    const { callbacks } = cancelled
    cancelled = null
    reportTakeFailure(callbacks, failure)
  }

  return {
    start(sessionId, source, callbacks) {
      releaseTake()
      polish.release()
      cancelled = null
      trace = startTrace(source)
      const started = startRecordingTake(options, {
        sessionId,
        source,
        callbacks,
        trace,
        performanceNow,
        reportFailure(failure, audio) {
          failedAudio = audio && { sessionId, audio }
          try {
            reportTakeFailure(callbacks, failure)
          } finally {
            // The audio can be collected only while `onFailure` runs; `consumeLastFailedAudio`
            // returns null afterwards, even if the callback threw.
            failedAudio = null
          }
        },
        // `started` has no value until `startRecordingTake` returns, so calling this any earlier
        // would throw.
        isLatest: () => take === started,
        sealForPolish: (dictation) => (dictation ? polish.seal(dictation) : polish.release()),
      })
      take = started
    },

    stop: (drainBudgetMs) => take?.stop(drainBudgetMs),

    async cancel() {
      polish.release()
      const ending = take?.isReleased() ? null : take
      if (ending) options.log.info('voice-input', 'take cancelled')
      // Set before the release, because a clean-up failure is reported only if it finds its
      // session here.
      cancelled = ending
      releaseTake((failure) => ending && reportLateFailure(ending.sessionId, failure))
      await cleanedUp
      // A new start and cancel during the wait may have put a newer take here, which must stay.
      if (cancelled === ending) cancelled = null
    },

    ingestAudioChunk: (base64, sourceReady) => take?.ingest(base64, sourceReady) ?? false,
    getAudioLevel: () => take?.getAudioLevel() ?? 0,
    syncPolishLevel: (level) => take?.setPolishLevel(level),

    handleCaptureFailure(sessionId, permissionBlocked = false) {
      if (take?.sessionId === sessionId) take.handleMicrophoneFailure(permissionBlocked)
    },
    handleRingCaptureFailure(sessionId, code, message) {
      // A ring may still fail after its take was cancelled; the failure then goes to that take's
      // callbacks, unless one was already reported.
      if (take?.sessionId === sessionId) take.handleSourceFailure({ code, message })
      else reportLateFailure(sessionId, { code, message })
    },

    markRingStart(startedAtMs) {
      ringGesture = { startedAtMs }
    },
    markRingFinishSignal(finishedAtMs) {
      if (ringGesture) ringGesture = { ...ringGesture, finishedAtMs }
      else trace?.markFinishSignal(finishedAtMs)
    },

    getSpokenAudio: (sessionId) => (take?.sessionId === sessionId ? take.getSpokenAudio() : null),
    consumeLastFailedAudio(sessionId) {
      // Without an id, whatever audio is held matches; a wrong id leaves it in place for the right
      // caller.
      if (sessionId !== undefined && sessionId !== failedAudio?.sessionId) return null
      const audio = failedAudio?.audio ?? null
      failedAudio = null
      return audio
    },
    releaseDictationPolish: polish.release,
    polishDictation: polish.polish,
  }
}
