import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import type { StoredNote } from './stored-note'

export type NoteChanges = ReturnType<typeof createNoteChanges>

/** The changes that several calls make to notes, each with its sync message. */
export function createNoteChanges({ sockets, files }: BackendServices) {
  function announce(account: Account, note: StoredNote): void {
    sockets.sendChange(account.name, 'NOTE_UPDATE', { noteId: note.id })
  }

  return {
    announce,

    /** After a change to the note's content. */
    touch(account: Account, note: StoredNote): void {
      note.updateTime = Date.now()
      announce(account, note)
    },

    setTrashed(account: Account, note: StoredNote, isTrashed: boolean): void {
      if (isTrashed && !note.isTrashed) note.trashTime = Date.now()
      note.isTrashed = isTrashed
      sockets.sendChange(account.name, isTrashed ? 'NOTE_DELETE' : 'NOTE_UPDATE', { noteId: note.id })
    },

    /** For good, and with their chats, which nothing else leads to. */
    remove(account: Account, notes: readonly StoredNote[]): void {
      const { notes: stored, chatSessions } = account.data
      const noteIds = new Set<string | null>(notes.map(({ id }) => id))
      const chats = Object.values(chatSessions).filter(({ noteId }) => noteIds.has(noteId))
      for (const { id } of chats) delete chatSessions[id]
      // Other chats go on, and show no more what they had found there.
      const replies = Object.values(chatSessions).flatMap(({ turns }) => turns.flatMap((turn) => turn.replies))
      for (const shown of replies.flatMap((reply) => [reply, ...(reply.tool_displays ?? [])])) {
        shown.citations = shown.citations?.filter(({ noteId = null }) => !noteIds.has(noteId))
      }
      for (const { id } of notes) {
        delete stored[id]
        sockets.sendChange(account.name, 'NOTE_DELETE', { noteId: id })
      }
      files.removeWith(account, [notes, chats])
    },
  }
}
