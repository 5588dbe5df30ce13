import type { DeletionPhase } from '#renderer/data/notes/deletion-registry'
import { adaptNoteDetail } from '#renderer/data/notes/model/adapt-note-detail'
import { mapNoteDto } from '#renderer/data/notes/model/map-note-dto'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { noteDetailSchema } from '#shared/backend-api/note-detail'
import type { MemoAudioAccess, MemoAudioPatch } from './memo-audio-access'

export const SENTENCES = [
  { id: 'a', start: 0, end: 1000, text: 'One.', speaker: 0 },
  { id: 'b', start: 1200, end: 2000, text: 'Two.', speaker: 0 },
]

/** A transcribed memo's audio, read as the backend's reply is. */
export function createAudio(fields: Record<string, unknown> = {}): NoteAudio {
  const memo = { memoId: 'memo', duration: 2, state: 2, sentences: SENTENCES, ...fields }
  const [audio] = mapNoteDto(adaptNoteDetail(noteDetailSchema.parse({ memoDetails: [memo] }))).audioNotes
  if (audio === undefined) throw new Error('The memo has no audio')
  return audio
}

/** A backend with one memo. `stored` holds its fields as they were sent. */
export function createFakeMemo(stored: Record<string, unknown> = {}) {
  const backend = {
    stored,
    edits: [] as MemoAudioPatch[],
    reported: [] as unknown[],
    storesEdits: true,
    isTrashed: false,
    isSignedIn: true,
    notify: (_phase: DeletionPhase) => {},
    /** What another device stores between a read and the next edit. */
    meanwhile: null as Record<string, unknown> | null,
  }
  const memo: MemoAudioAccess = {
    target: { token: 'token', noteId: 'note', memoId: 'memo' },
    isSignedIn: () => backend.isSignedIn,
    read: async () => ({ audio: createAudio(stored), isTrashed: backend.isTrashed }),
    async edit(patch) {
      if (backend.meanwhile) {
        Object.assign(stored, backend.meanwhile)
        backend.meanwhile = null
        throw new ApiBusinessError({ code: API_CODE.textChanged }, '')
      }
      backend.edits.push(patch)
      if (backend.storesEdits) Object.assign(stored, patch, patch.markers && { markers: JSON.parse(patch.markers) })
    },
    cache() {},
    watch(listener) {
      backend.notify = listener
      return () => {}
    },
    report: (error) => backend.reported.push(error),
  }
  return { backend, memo }
}
