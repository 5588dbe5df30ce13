import { existsSync, statSync } from 'node:fs'
import path from 'node:path'
import { listCopies } from './copies'
import { type Contents, FILE_ENDINGS, type NotesDatabase, openAndRead } from './database'
import { numberOf, readJournal } from './journal'
import { type Kept, readCopies } from './read-copies'

export interface FoundNotes extends Pick<Contents, 'records' | 'number'> {
  /** Null when it must be written anew. */
  readonly db: NotesDatabase | null
  /** Whether the last copy and its journal hold everything, too. */
  readonly isKeptTwice: boolean
  /** Why the database is not used as it is. */
  readonly fault: 'gone' | 'damaged' | 'former' | 'copy' | null
  /** What stands in the place of the database. */
  readonly remains: Contents | null
  /** What was read instead. */
  readonly kept: Kept | null
}

/** Finds what was stored last: in the database, or else in its copies and their journals. */
export function readFolder(folder: string): FoundNotes {
  const file = path.join(folder, 'notes.db')
  const [lastCopy] = listCopies(folder)
  const isNew = lastCopy === undefined && !FILE_ENDINGS.some((ending) => existsSync(file + ending))
  const isGone = !statSync(file, { throwIfNoEntry: false })?.size
  const opened = isGone ? null : openAndRead(file)
  const remains = opened?.contents ?? null
  const { lines, damagedCount } = readJournal(lastCopy?.journal ?? '')
  const keptNumber = Math.max(lastCopy?.number ?? -1, ...lines.slice(-1).map(numberOf))
  /** Somebody has put a copy of an earlier version there, which does not tell what is newer. */
  const isFormerCopy = remains?.isFormer === true && keptNumber >= 0

  function findFault(): FoundNotes['fault'] {
    if (isNew) return null
    if (!remains?.isWhole) return isGone ? 'gone' : 'damaged'
    if (remains.copyOf !== null || isFormerCopy) return 'copy'
    if (remains.isFormer) return 'former'
    // It lacks changes after damage to its log.
    return keptNumber > remains.number ? 'damaged' : null
  }

  const fault = findFault()
  // This moves its log into it. That of a damaged one would be deleted.
  if (fault === 'former' || fault === 'copy') opened?.db.close()
  if (remains !== null && (fault === null || fault === 'former')) {
    const { records, number } = remains
    const isKeptTwice = damagedCount === 0 && keptNumber === number && existsSync(lastCopy?.file ?? '')
    const db = fault === null ? (opened?.db ?? null) : null
    return { records, number, db, isKeptTwice, fault, remains, kept: null }
  }
  const kept = readCopies(folder, isFormerCopy ? null : remains)
  const { records, number } = kept
  return { records, number, db: null, isKeptTwice: false, fault, remains, kept }
}
