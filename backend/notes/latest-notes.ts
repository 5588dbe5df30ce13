import type { Account } from '../account/account-store'
import type { StoredNote } from './stored-note'

/** Without what is in the trash, the latest change first. */
export function latestNotesOf({ data }: Account): StoredNote[] {
  return Object.values(data.notes)
    .filter(({ isTrashed }) => !isTrashed)
    .sort((a, b) => b.updateTime - a.updateTime)
}

/** The notes that hold a recording, the latest recording first. */
export function latestRecordingsOf(account: Account): { readonly note: StoredNote; readonly time: number }[] {
  return latestNotesOf(account)
    .flatMap((note) => {
      const times = note.memos.flatMap(({ audio, editTime }) => (audio ? editTime : []))
      return times.length > 0 ? { note, time: Math.max(...times) } : []
    })
    .sort((a, b) => b.time - a.time)
}
