import { getAudioProcessStatus, processAudio } from '#shared/backend-api/ai'
import { API_CODE } from '#shared/backend-api/codes'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { ApiRefusal } from '../http/refusals'
import { requireNote } from '../notes/stored-note'
import type { MemoAudio, Transcriptions } from './transcriptions'

/** Links have no audio here, so only memos are found. */
function findAudio(account: Account, { noteId, sourceId }: { noteId: string; sourceId: string }): MemoAudio | null {
  const note = requireNote(account, noteId)
  const audio = note.memos.find(({ id }) => id === sourceId)?.audio
  return audio ? { note, memoId: sourceId, audio } : null
}

export function addAudioCalls({ routes }: BackendServices, transcriptions: Transcriptions): void {
  routes.answer(processAudio, ({ account, body }) => {
    const subject = findAudio(account, body)
    if (subject === null) throw new ApiRefusal(API_CODE.notFound, 'No such audio')
    if (subject.audio.transcriptionDurationExceeded)
      throw new ApiRefusal(API_CODE.audioTooLong, 'The audio is too long')
    if (transcriptions.isRunning(subject)) throw new ApiRefusal(API_CODE.audioProcessing, 'Already running')
    if (!transcriptions.canListen(account.name)) {
      throw new ApiRefusal(API_CODE.recogniserMissing, 'Nothing here recognises speech')
    }
    return transcriptions.start(account, subject, body.language)
  })

  routes.read(getAudioProcessStatus, ({ account, body }) => {
    const subject = findAudio(account, body)
    return subject && transcriptions.taskOf(account, subject)
  })
}
