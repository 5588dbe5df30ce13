import type { NoteRecord } from '#shared/backend-api/notes'
import type { Note } from '../repository/model/note'

/** What is known of a note before its detail has loaded. */
export interface NoteSeed {
  readonly title: string
  readonly folderId?: string | null
  readonly folderName?: string | null
}

export function noteSeedFromRecord({ title, parentId, folderName }: NoteRecord): NoteSeed {
  return { title, folderId: parentId, folderName }
}

export function noteSeedFromNote({ meta }: Note): NoteSeed {
  return { title: meta.title, folderId: meta.parentId, folderName: meta.folderName }
}
