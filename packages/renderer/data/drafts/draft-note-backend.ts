import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import type { Note } from '../notes/model/note'
import { fetchNoteDetail } from '../notes/note-fetches'
import { addNote, editNote, noteWriteSource, trashNotes } from '../notes/note-writes'
import type { NotePersistence } from './draft-note-controller'

/** Reads the note past the cache. Null when the backend does not have it. */
export async function probeNote(token: string, noteId: string): Promise<Note | null> {
  try {
    return await fetchNoteDetail(noteId, token, { reportErrors: false })
  } catch (error) {
    if (isNotFoundError(error)) return null
    throw error
  }
}

interface CreateRequest {
  readonly noteId: string
  readonly title: string | undefined
  /** An earlier create may have reached the backend, which then ignores this one and its title. */
  readonly isRepeat: boolean
}

export async function createDraftNote(token: string, { noteId, title, isRepeat }: CreateRequest): Promise<string> {
  const source = noteWriteSource()
  let isTitleMissing = isRepeat
  try {
    const serverId = await addNote(token, { noteId, source, type: 'note', title })
    if (serverId !== noteId) return serverId
  } catch (error) {
    // Only the reply may have been lost.
    const note = await probeNote(token, noteId).catch(() => null)
    if (note === null) throw error
    isTitleMissing = note.meta.title !== title
  }
  if (title !== undefined && isTitleMissing) await editNote(token, { noteId, title, source })
  return noteId
}

/** Returns whether the backend had the note and moved it to the trash. */
export async function trashDraftNote(token: string, noteId: string, persistence: NotePersistence): Promise<boolean> {
  if (persistence === 'local' || (persistence === 'unconfirmed' && (await probeNote(token, noteId)) === null))
    return false
  await trashNotes(token, [noteId], true)
  return true
}
