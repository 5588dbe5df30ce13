/*
 * Gives each write one change number, saves it through the notes folder if there is one, and then
 * updates the marks in memory. The records handed out at opening are a snapshot that later writes
 * leave alone, while the marks follow each write.
 */
import type { StoredRecord } from './account-records'
import { openNotesFolder } from './notes-folder'
import type { RecordChange } from './record-line'

/** Tells a record, and whether it has changed. */
export interface RecordMark extends Omit<StoredRecord, 'value' | 'place'> {
  /** Another one after each change. */
  readonly checksum: number
}

interface RecordStoreOptions extends Omit<Parameters<typeof openNotesFolder>[0], 'folder'> {
  /** Without one, nothing outlives the process. */
  readonly folder: string | null
}

/** The records of all accounts. */
export function openRecordStore({ folder, ...options }: RecordStoreOptions) {
  const disk = folder === null ? null : openNotesFolder({ folder, ...options })
  const stored = [...(disk?.records.values() ?? [])]
  // An empty store starts at 0, so its first new id is 1.
  let lastId = stored.reduce((last, { id }) => Math.max(last, id), 0)
  let number = disk?.number ?? 0
  const marks = new Map(stored.flatMap(markOf).map((mark) => [mark.id, mark]))

  return {
    records: stored.flatMap(({ record }) => record ?? []),
    nextId: () => ++lastId,
    listMarks: () => [...marks.values()],

    /** All or nothing, and on the disk when it returns. */
    write(put: readonly StoredRecord[], removed: readonly number[]): RecordMark[] {
      const next = number + 1
      const removals = removed.map((id) => ({ number: next, id, record: null }))
      const changes = put.map((record) => ({ number: next, id: record.id, record }))
      // Must come before the number and marks move on: if saving 8 throws, both still stand at 7,
      // and the next write uses 8 again without a gap.
      disk?.save(next, [...removals, ...changes])
      number = next
      for (const id of removed) marks.delete(id)
      const written = changes.flatMap(markOf)
      for (const mark of written) marks.set(mark.id, mark)
      return written
    },

    copyDaily: () => disk?.copyDaily(),
    close: () => disk?.close(),
  }
}

function markOf({ number, id, record }: RecordChange): RecordMark[] {
  if (record === null) return []
  const { account, field, key } = record
  // The change number serves as checksum, so records written together share it.
  return [{ id, account, field, key, checksum: number }]
}
