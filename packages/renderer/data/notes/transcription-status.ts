import { AUDIO_TASK_STATUS, type AudioTask } from '#shared/backend-api/ai'
import { API_CODE } from '#shared/backend-api/codes'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import type { NoteAudio } from './model/note'
import { NOTE_POLLING_BUDGET_MS } from './note-polling'

export type TranscriptionStatus = 'running' | 'unconfirmed' | 'no-speech' | 'failed' | 'pending' | 'syncing' | 'done'

/** What a screen has seen of an audio's task on the backend. Times are epoch milliseconds. */
export interface TranscriptionObservation {
  /** A start request is on its way. */
  readonly requesting: boolean
  readonly observedAt: number
  readonly startedAt: number
  /** Set when the recording was completed on this machine. */
  readonly recordingCompletedAt?: number
  /** Status reads so far; 0 on the first. */
  readonly attempt: number
  readonly seenTask: boolean
  /** Absent until it is read; null when the backend knows no task. */
  readonly task?: AudioTask | null
  /** Of the task that a newer request replaced. */
  readonly supersededTaskStartTime: number | null
}

type TranscribedAudio = Pick<NoteAudio, 'transcriptionState' | 'transcriptionDurationExceeded' | 'duration' | 'text'>

export function storedTranscriptionStatus({ transcriptionState, text }: TranscribedAudio): TranscriptionStatus {
  switch (transcriptionState) {
    case TRANSCRIPTION_STATE.transcribing:
      return 'running'
    case TRANSCRIPTION_STATE.done:
      return 'done'
    case TRANSCRIPTION_STATE.failed:
      return 'failed'
    case TRANSCRIPTION_STATE.pending:
      return 'pending'
    default:
      return text ? 'done' : 'pending'
  }
}

/** How long a transcription may take before the page stops promising it: longer audio gets more time. */
function transcriptionBudgetMs({ duration }: TranscribedAudio): number {
  return Math.max(NOTE_POLLING_BUDGET_MS, (duration * 1000) / 2)
}

export function resolveAudioTranscriptionStatus({
  audio,
  observation,
  failedRead = false,
}: {
  audio: TranscribedAudio
  observation?: TranscriptionObservation
  failedRead?: boolean
}): TranscriptionStatus {
  const stored = storedTranscriptionStatus(audio)
  if (audio.transcriptionDurationExceeded) return stored
  if (observation?.requesting) return 'running'
  if (failedRead) return 'unconfirmed'
  if (observation === undefined) return stored

  const { task, attempt, seenTask, recordingCompletedAt, supersededTaskStartTime } = observation
  const state = audio.transcriptionState
  const isExpired = observation.observedAt - observation.startedAt >= transcriptionBudgetMs(audio)
  const running = isExpired ? 'unconfirmed' : 'running'
  const isSettled = state === TRANSCRIPTION_STATE.done || state === TRANSCRIPTION_STATE.failed
  const isFresh = recordingCompletedAt !== undefined && attempt === 0 && !isSettled
  const isAwaitingTask = !seenTask && (attempt > 0 || isFresh)

  if (task === undefined) return isAwaitingTask ? running : stored
  if (task === null || task.startTime === supersededTaskStartTime) return 'unconfirmed'
  switch (task.status) {
    case AUDIO_TASK_STATUS.failedOrAbsent:
      if (task.errorCode === API_CODE.nothingRecognised) return 'no-speech'
      if (task.errorCode || task.startTime || seenTask) return 'failed'
      if (isAwaitingTask) return running
      return state === TRANSCRIPTION_STATE.failed || state === TRANSCRIPTION_STATE.pending ? stored : 'unconfirmed'
    case AUDIO_TASK_STATUS.complete:
      if (state === TRANSCRIPTION_STATE.done) return stored
      return isExpired ? 'unconfirmed' : 'syncing'
    case AUDIO_TASK_STATUS.submitted:
    case AUDIO_TASK_STATUS.transcribing:
    case AUDIO_TASK_STATUS.organizing:
      return running
    default:
      return 'unconfirmed'
  }
}
