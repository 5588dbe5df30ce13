import type { Note } from '#renderer/data/notes/model/note'
import { recordingLengthOf, untitledNameOf } from '#renderer/data/notes/note-display-title'
import type { NoteRecord } from '#shared/backend-api/notes'

/** What is known of a note before its detail has loaded. */
export interface NoteSeed {
  readonly title: string
  readonly untitledName?: string
  readonly folderId?: string | null
  readonly folderName?: string | null
}

export function noteSeedFromRecord({ title, audioDuration, parentId, folderName }: NoteRecord): NoteSeed {
  return { title, untitledName: untitledNameOf(audioDuration), folderId: parentId, folderName }
}

export function noteSeedFromNote(note: Note): NoteSeed {
  const { title, parentId: folderId, folderName } = note.meta
  return { title, untitledName: untitledNameOf(recordingLengthOf(note)), folderId, folderName }
}
