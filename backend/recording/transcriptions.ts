import path from 'node:path'
import {
  AUTO_TRANSCRIPTION_LIMIT_KEY,
  parseAutoTranscriptionLimit,
  resolveAutoTranscription,
} from '#shared/account/auto-transcription'
import { AUDIO_TASK_STATUS, type AudioTask } from '#shared/backend-api/ai'
import { API_CODE } from '#shared/backend-api/codes'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import type { NoteChanges } from '../notes/note-changes'
import type { StoredAudio, StoredNote } from '../notes/stored-note'
import { recordUse } from '../usage/record-use'
import { type Transcript, transcribeFile } from './transcribe-file'

const SUMMARY_LENGTH = 200

/** A memo's audio. Its file and its task have the memo's id. */
export interface MemoAudio {
  readonly note: StoredNote
  readonly memoId: string
  readonly audio: StoredAudio
}

export type Transcriptions = ReturnType<typeof createTranscriptions>

function keepTranscript(audio: StoredAudio, { durationMs, sentences }: Transcript): void {
  const text = sentences.map((sentence) => sentence.text).join(' ')
  audio.duration ??= durationMs / 1000
  if (text === '') return
  const summary = text.slice(0, SUMMARY_LENGTH)
  Object.assign(audio, { text, summary, sentences, modifiedSentences: '[]', translatedSentences: undefined })
}

export function createTranscriptions({ store, startRecognition }: BackendServices, changes: NoteChanges) {
  const running = new WeakSet<StoredAudio>()

  async function run(account: Account, { note, memoId, audio }: MemoAudio, task: AudioTask): Promise<void> {
    const failed = { status: AUDIO_TASK_STATUS.failedOrAbsent }
    running.add(audio)
    try {
      const file = path.join(store.fileFolderOf(account.name), account.data.files[memoId]?.storedAs ?? '')
      const transcript = await transcribeFile(file, startRecognition)
      keepTranscript(audio, transcript)
      const silent = { ...failed, errorCode: API_CODE.nothingRecognised }
      Object.assign(task, transcript.sentences.length > 0 ? { status: AUDIO_TASK_STATUS.complete } : silent)
      const minutes = Math.ceil(transcript.durationMs / 60_000)
      recordUse(account, { feature: 'transcription', amount: minutes, sourceTitle: note.title })
    } catch (error) {
      console.error(error)
      Object.assign(task, failed)
    }
    running.delete(audio)
    audio.state = task.status === AUDIO_TASK_STATUS.complete ? TRANSCRIPTION_STATE.done : TRANSCRIPTION_STATE.failed
    changes.announce(account, note)
    store.save()
  }

  function start(account: Account, subject: MemoAudio): AudioTask {
    const task = { status: AUDIO_TASK_STATUS.transcribing, startTime: Date.now() }
    account.data.audioTasks[subject.memoId] = task
    subject.audio.state = TRANSCRIPTION_STATE.transcribing
    changes.touch(account, subject.note)
    void run(account, subject, task)
    return task
  }

  return {
    start,
    isRunning: (audio: StoredAudio) => running.has(audio),

    /** For new audio: starts unless the user's limit says that it is too long. */
    startAutomatically(account: Account, subject: MemoAudio): void {
      const { duration = 0, isLong = true, transcriptionDurationExceeded } = subject.audio
      const limit = parseAutoTranscriptionLimit(account.data.settings[AUTO_TRANSCRIPTION_LIMIT_KEY])
      if (!transcriptionDurationExceeded && resolveAutoTranscription(duration, isLong, limit)) start(account, subject)
    },

    /** A task that a restart of the backend has interrupted starts again when somebody asks for it. */
    taskOf(account: Account, subject: MemoAudio): AudioTask | null {
      const task = account.data.audioTasks[subject.memoId] ?? null
      if (task?.status === AUDIO_TASK_STATUS.transcribing && !running.has(subject.audio))
        void run(account, subject, task)
      return task
    },
  }
}
