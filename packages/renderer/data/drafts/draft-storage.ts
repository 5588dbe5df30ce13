import { z } from 'zod'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import type { DraftJournal } from './draft-journal'

/** By then local storage has long written the removal to disk. */
const KEEP_REMOVALS_MS = 24 * 3_600_000

const stampSchema = z.object({ storedAt: z.number() })

export interface DraftStorageOptions {
  readonly local: {
    read(key: string): string | null
    write(key: string, text: string | null): boolean
    keys(prefix: string): string[]
  }
  readonly journal: DraftJournal
}

export type DraftStorage = ReturnType<typeof createDraftStorage>

/**
 * Drafts are stored in local storage: it is synchronous, shared by all windows and survives a crash of the page. But the
 * browser writes it to disk seconds late, up to a minute under steady use. So every write also goes to a journal, which
 * `restore` replays after the whole application was killed.
 */
export function createDraftStorage({ local, journal }: DraftStorageOptions) {
  const changeCount = createExternalStore(0)
  let lastStoredAt = 0

  function read<Value>(key: string, schema: z.ZodType<Value>): Value | null {
    return parseJsonAs(schema, local.read(key) ?? '')
  }

  return {
    read,
    keys: local.keys,
    /** Raised after every write in this window. */
    changeCount,

    /** Stores the record, or removes the key for null. Returns whether that succeeded. */
    write(key: string, record: object | null): boolean {
      if (record === null && local.read(key) === null) return true
      lastStoredAt = Math.max(Date.now(), lastStoredAt + 1)
      const text = record && JSON.stringify({ ...record, storedAt: lastStoredAt })
      const isWritten = local.write(key, text)
      if (isWritten) journal.put({ key, text, storedAt: lastStoredAt })
      changeCount.set(changeCount.get() + 1)
      return isWritten
    },

    async restore(): Promise<void> {
      for (const { key, text, storedAt } of await journal.readAll()) {
        const localAt = read(key, stampSchema)?.storedAt ?? 0
        if (storedAt > localAt) local.write(key, text)
        // When a clock that was ahead is put right, what is typed next must still be newer.
        lastStoredAt = Math.max(lastStoredAt, storedAt, localAt)
        if (text === null && Date.now() - storedAt > KEEP_REMOVALS_MS) journal.forget(key)
      }
    },
  }
}
