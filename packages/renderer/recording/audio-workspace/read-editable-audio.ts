import type { NoteAudio } from '#renderer/data/notes/model/note'
import type { MemoAudioAccess } from './memo-audio-access'

/** The audio as the backend has it now. Rejects when it is gone, or when the user has signed out. */
export async function readEditableAudio(memo: MemoAudioAccess): Promise<NoteAudio> {
  const { audio } = await memo.read()
  if (audio === undefined || !memo.isSignedIn()) throw new Error('The audio can no longer be edited')
  return audio
}
