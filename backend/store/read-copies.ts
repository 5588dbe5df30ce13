import { existsSync } from 'node:fs'
import { type Copy, listCopies } from './copies'
import { type Contents, readDatabase } from './database'
import { readJournal } from './journal'
import { lineToChange, type RecordChange } from './record-line'

export interface Kept {
  readonly records: ReadonlyMap<number, RecordChange>
  /** Of the last change. */
  readonly number: number
  /** The copy that all else is added to. */
  readonly copy: Copy | null
  /** How many changes since that copy cannot be read. Later ones may have replaced them. Null where nothing tells. */
  readonly missingCount: number | null
}

/** What the last sound copy and the journals since then hold, and what can still be read in a damaged database. */
export function readCopies(folder: string, remains: Contents | null): Kept {
  const used: Copy[] = []
  let base: Contents | null = null
  for (const copy of listCopies(folder)) {
    used.unshift(copy)
    base = existsSync(copy.file) ? readDatabase(copy.file) : null
    if (base?.isWhole) break
    base = null
  }

  const copiedNumber = base === null || base.isFormer ? -1 : base.number
  const latest = new Map(base?.records)
  let number = Math.max(copiedNumber, 0)
  let missingCount = 0
  let isCounted = used.length > 0
  /** What leads to this number must have been read by now. */
  function reach(next: number): void {
    missingCount += Math.max(0, next - number)
    number = Math.max(next, number)
  }
  for (const copy of used) {
    reach(copy.number)
    const { lines, damagedCount } = readJournal(copy.journal)
    if (damagedCount === null) isCounted = false
    else missingCount += damagedCount
    for (const line of lines) {
      const change = lineToChange(line)
      if (change === null) continue
      latest.set(change.id, change)
      number = Math.max(change.number, number)
    }
  }
  for (const change of remains?.records.values() ?? []) {
    const known = latest.get(change.id)
    if (known ? change.number < known.number : change.number <= copiedNumber) continue
    latest.set(change.id, change)
    number = Math.max(change.number, number)
  }
  reach(remains?.number ?? 0)
  const records = new Map([...latest].filter(([, { record }]) => record !== null))
  return { records, number, copy: base && (used[0] ?? null), missingCount: isCounted ? missingCount : null }
}
