import { z } from 'zod'

const DATABASE = 'tessaloom.drafts'
const STORE = 'journal'

/** The last write to one storage key. A null text records a removal. */
const entrySchema = z.object({ key: z.string(), text: z.string().nullable(), storedAt: z.number() })
export type JournalEntry = z.infer<typeof entrySchema>

export interface DraftJournal {
  put(entry: JournalEntry): void
  forget(key: string): void
  readAll(): Promise<JournalEntry[]>
}

function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** A journal in IndexedDB, which writes to disk within milliseconds. */
export function openDraftJournal(onFailure: (error: unknown) => void): DraftJournal {
  const database = (async () => {
    const request = indexedDB.open(DATABASE, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(STORE, { keyPath: 'key' })
    return resultOf(request)
  })()

  async function change(apply: (store: IDBObjectStore) => void): Promise<void> {
    const transaction = (await database).transaction(STORE, 'readwrite', { durability: 'strict' })
    transaction.onabort = () => onFailure(transaction.error)
    apply(transaction.objectStore(STORE))
    transaction.commit()
  }

  return {
    put: (entry) => void change((store) => store.put(entry)).catch(onFailure),
    forget: (key) => void change((store) => store.delete(key)).catch(onFailure),
    async readAll() {
      const entries: unknown[] = await resultOf((await database).transaction(STORE).objectStore(STORE).getAll())
      return entries.flatMap((entry) => entrySchema.safeParse(entry).data ?? [])
    },
  }
}
