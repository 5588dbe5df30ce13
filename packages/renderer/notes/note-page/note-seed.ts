import type { NoteRecord } from '#shared/backend-api/notes'
import type { Note } from '../repository/model/note'

/** What is known of a note before its detail has loaded. */
export interface NoteSeed {
  readonly title: string
  readonly folderName?: string | null
}

export function noteSeedFromRecord({ title, folderName }: NoteRecord): NoteSeed {
  return { title, folderName }
}

export function noteSeedFromNote({ meta }: Note): NoteSeed {
  return { title: meta.title, folderName: meta.folderName }
}
