import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import type { StoredNote } from './stored-note'

export type NoteChanges = ReturnType<typeof createNoteChanges>

/** The changes that several calls make to notes, each with its sync message. */
export function createNoteChanges({ sockets, files }: BackendServices) {
  function announce(account: Account, note: StoredNote): void {
    sockets.sendChange(account.name, 'NOTE_UPDATE', { noteId: note.id })
  }

  /** Frees the storage of those files that no note holds any more. */
  function releaseFiles(account: Account, fileIds: readonly string[]): void {
    if (fileIds.length === 0) return
    const held = new Set(Object.values(account.data.notes).flatMap(fileIdsOf))
    for (const fileId of fileIds) if (!held.has(fileId)) files.remove(account, fileId)
  }

  return {
    announce,
    releaseFiles,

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

    remove(account: Account, notes: readonly StoredNote[]): void {
      for (const { id } of notes) {
        delete account.data.notes[id]
        sockets.sendChange(account.name, 'NOTE_DELETE', { noteId: id })
      }
      releaseFiles(account, notes.flatMap(fileIdsOf))
    },
  }
}

function fileIdsOf({ attachments, links }: StoredNote): string[] {
  return [...attachments.map(({ fileId }) => fileId), ...links.flatMap((link) => link.image_list ?? [])]
}
