import type { Account } from '../account/account-store'
import type { StoredNote } from './stored-note'

/** Without what is in the trash, the latest change first. */
export function latestNotesOf({ data }: Account): StoredNote[] {
  return Object.values(data.notes)
    .filter(({ isTrashed }) => !isTrashed)
    .sort((a, b) => b.updateTime - a.updateTime)
}
