import { existsSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { syncLater, syncNow } from '../files/sync'
import type { StoredRecord } from './account-records'
import { copyAt, findCopy, listCopies, newCopy, removeOldCopies, today } from './copies'
import {
  type Contents,
  FILE_ENDINGS,
  isDamage,
  isDiskFull,
  isWritable,
  openDatabase,
  readDatabase,
  removeDatabase,
  writeDatabase,
} from './database'
import { type Journal, openJournal } from './journal'
import { type FoundNotes, readFolder } from './read-folder'
import { changeToLine, type RecordChange } from './record-line'
import { changeBackTo } from './way-back'

/** What is left of each damaged database has a folder that is named like this. */
export const DAMAGED_PREFIX = 'damaged-'
/** So long after a change at the latest, the database no longer holds what it has replaced. */
const TIDY_MS = 5000

interface NotesFolderOptions {
  readonly folder: string
  /** Of the copy that takes the place of all notes. */
  readonly copyName: string | undefined
  /** Takes a line for the terminal. */
  report(line: string): void
  /** Everything that is stored, for a database that is damaged or deleted while it is in use. */
  listRecords(): readonly StoredRecord[]
}

/** Keeps everything twice: in a database, and in its last copy with a journal of the changes since. */
export function openNotesFolder({ folder, copyName, report, listRecords }: NotesFolderOptions) {
  const file = path.join(folder, 'notes.db')
  const wayBack = copyName === undefined ? null : readCopy(folder, copyName)
  const found = readFolder(folder)
  const inodeOf = () => statSync(file, { throwIfNoEntry: false })?.ino
  let { number, records, fault } = found
  /** Null until there is room to write it anew. */
  let db = found.db
  let inode = inodeOf()
  let journal: Journal | null = null
  let pendingTidying: NodeJS.Timeout | undefined

  function beginCopy(): void {
    const copy = newCopy(folder, number)
    const part = path.join(path.dirname(copy.file), 'notes.part')
    mkdirSync(path.dirname(part), { recursive: true })
    removeDatabase(part)
    try {
      db?.copyTo(part, number, copy.day)
      renameSync(part, copy.file)
    } finally {
      removeDatabase(part)
    }
    syncLater(copy.file)
    const next = openJournal(copy.journal)
    journal?.close()
    journal = next
    syncNow(path.dirname(copy.file))
    removeOldCopies(folder)
  }

  /** Keeps what stands in the place of the database. */
  function putAway(): void {
    if (fault === 'former' || fault === 'copy') {
      const { copyOf, number: copiedNumber } = found.remains as Contents
      const copy = copyAt(folder, copyOf === null ? `${today()}-version-1` : `${copyOf}-${copiedNumber}`)
      mkdirSync(path.dirname(copy.file), { recursive: true })
      if (!existsSync(copy.file)) renameSync(file, copy.file)
      return
    }
    const endings = FILE_ENDINGS.filter((ending) => existsSync(file + ending))
    if (endings.length === 0) return
    const kept = path.join(folder, `${DAMAGED_PREFIX}${new Date().toISOString().replaceAll(':', '-')}`)
    mkdirSync(kept)
    for (const ending of endings) renameSync(file + ending, path.join(kept, path.basename(file) + ending))
    report(`What is left of it is kept in ${kept}`)
  }

  function replace(changes: Iterable<RecordChange>): void {
    mkdirSync(folder, { recursive: true })
    writeDatabase(`${file}.new`, number, changes)
    putAway()
    for (const ending of FILE_ENDINGS.slice(1)) rmSync(file + ending, { force: true })
    renameSync(`${file}.new`, file)
    syncNow(folder)
    db = openDatabase(file)
    inode = inodeOf()
    fault = null
  }

  /** Writes the database again from what is in memory. */
  function renew(): void {
    const wasThere = db !== null
    replace(listRecords().map((record) => ({ number, id: record.id, record })))
    copyDaily()
    if (wasThere) report('The database with your notes was damaged or gone. It is written anew, with all of them.')
  }

  /** All or nothing, and on the disk when it returns. */
  function save(nextNumber: number, changes: readonly RecordChange[]): void {
    const lines = changes.map(changeToLine)
    // Also after a failure, since it makes room.
    pendingTidying ??= setTimeout(tidy, TIDY_MS).unref()
    if (db === null || inodeOf() !== inode) renew()
    if (db?.isReadOnly && isWritable(folder)) db = openDatabase(file)
    try {
      db?.save(nextNumber, lines)
    } catch (error) {
      if (!isDamage(error)) throw error
      renew()
      db?.save(nextNumber, lines)
    }
    number = nextNumber
    journal?.append(lines.map(({ line }) => line))
  }

  /** Apart from the commits, which then take the same time always. */
  function tidy(): void {
    pendingTidying = undefined
    try {
      db?.checkpoint()
      journal?.shorten()
    } catch {
      // Both files stay long until there is room.
    }
  }

  /** There is one of each day with changes. */
  function isCopyDue(): boolean {
    const [last] = listCopies(folder)
    return journal === null || last === undefined || (last.day !== today() && last.number < number)
  }

  function copyDaily(): void {
    if (db !== null && isCopyDue()) attempt(beginCopy)
  }

  function isWhole(): boolean {
    try {
      return db === null || db.read().isWhole
    } catch (error) {
      return !isDamage(error)
    }
  }

  /** For a database that has been open for long: a bit that flips on the disk would be in all copies after some days. */
  function checkAndCopyDaily(): void {
    if (isCopyDue() && !isWhole()) attempt(renew)
    else copyDaily()
  }

  /** For what nobody waits for. The database has everything. */
  function attempt(work: () => void): void {
    try {
      work()
    } catch (error) {
      report(`Your notes are safe, but no copy of them can be made: ${(error as Error).message}`)
    }
  }

  /** What the notes were like before stays in a copy, too. */
  function goBack({ records: copied, copyOf }: Contents): void {
    if (journal === null || listCopies(folder)[0]?.number !== number) beginCopy()
    const [before] = listCopies(folder)
    const changes = changeBackTo(copied, records, number + 1)
    save(number + 1, changes)
    const present = new Map([...records, ...changes.map((change) => [change.id, change] as const)])
    records = new Map([...present].filter(([, { record }]) => record !== null))
    report(`Your notes are as they were in the copy of ${copyOf ?? 'an earlier version'}.`)
    report(`To go forward again, quit, and start with: npm start -- --copy ${before?.name}`)
  }

  function settle(): void {
    // Somebody has put a copy in the place of the database.
    const target = wayBack ?? (fault === 'copy' ? found.remains : null)
    if (found.isKeptTwice) journal = openJournal(listCopies(folder)[0]?.journal ?? '')
    if (db === null) replace(records.values())
    // This also tells whether there is room for changes.
    else db.save(number, [])
    copyDaily()
    if (target !== null) goBack(target)
  }

  for (const line of describeFault(found)) report(line)
  try {
    settle()
  } catch (error) {
    const reason = isDiskFull(error) ? 'is full' : `cannot be written (${(error as Error).message})`
    report(`The disk with your notes ${reason}. You can read them, but nothing can be saved until that changes.`)
  }

  return {
    records,
    number,
    save,
    copyDaily: checkAndCopyDaily,

    close(): void {
      clearTimeout(pendingTidying)
      attempt(() => {
        if (number > 0 && inodeOf() !== inode) renew()
        journal?.close()
      })
      db?.close()
    },
  }
}

function readCopy(folder: string, name: string): Contents {
  const contents = readDatabase(findCopy(folder, name).file)
  if (!contents?.isWhole) throw new Error(`The copy of ${name} is damaged. Your notes are as they were.`)
  return contents
}

function describeFault({ fault, kept }: FoundNotes): string[] {
  if (kept === null || fault === null || fault === 'copy') return []
  const { copy, missingCount } = kept
  const lines = [`The database with your notes is ${fault}.`]
  if (copy) lines.push(`Your notes are taken from its copy of ${copy.day} and from the changes since.`)
  if (missingCount === 0) return [...lines, 'Nothing is missing.']
  if (missingCount) return [...lines, `Changes that cannot be read, and may be missing: ${missingCount}`]
  if (copy) return [...lines, 'What could not be read is as it was in that copy, or missing if it is newer.']
  return [...lines, 'There is no copy of it. What could not be read is missing.']
}
