import type { DraftContext } from './draft-context'
import type { JournalEntry } from './draft-journal'
import { createDraftStorage } from './draft-storage'

/** Draft storage in memory, for tests. */
export function createFakeDrafts() {
  const local = new Map<string, string>()
  const journal = new Map<string, JournalEntry>()
  const state = { account: 'uid-1', isFull: false }
  const storage = createDraftStorage({
    local: {
      read: (key) => local.get(key) ?? null,
      keys: (prefix) => [...local.keys()].filter((key) => key.startsWith(prefix)),
      write(key, text) {
        if (text === null) local.delete(key)
        else if (state.isFull) return false
        else local.set(key, text)
        return true
      },
    },
    journal: {
      put: (entry) => journal.set(entry.key, entry),
      forget: (key) => journal.delete(key),
      readAll: async () => [...journal.values()],
    },
  })
  const context: DraftContext = {
    storage,
    account: () => state.account,
    fallback: 'digest',
    subscribeAccount: () => () => {},
  }
  return { context, local, state }
}
