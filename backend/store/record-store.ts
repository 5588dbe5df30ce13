import { closeSync, existsSync, mkdirSync, openSync, readSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import type { StoredRecord } from './account-records'
import { addCopy, hasCopy, today } from './copies'
import {
  createRowWriter,
  fromRow,
  isDamage,
  isDiskFull,
  isInUse,
  isRowSound,
  type NotesDatabase,
  openDatabase,
  type Row,
  readSoundRows,
  SCHEMA_VERSION,
  toRow,
} from './database'
import { isLogDamaged } from './read-remains'
import { isGone, removeDatabase, replaceDamaged, setAside } from './salvage'

/** Where SQLite keeps the number that `PRAGMA user_version` reads. */
const VERSION_OFFSET = 60

const FILE_NAME = 'notes.db'
const CHECKPOINT_BYTES = 4 * 1024 ** 2
/** So long after the last change, the log no longer holds what was deleted in a note. */
const QUIET_MS = 5000

/** Tells a record, and whether it has changed. */
export type RecordMark = Omit<Row, 'value' | 'place'>

/** Everything that the database should hold. */
interface Contents {
  readonly records: readonly StoredRecord[]
  readonly sessions: Iterable<readonly [token: string, account: string | null]>
}

interface RecordStoreOptions {
  /** Without one, the database is in memory. */
  readonly folder: string | null
  /** Takes a line for the terminal. */
  report(line: string): void
  /** For a database that is damaged or deleted while it is in use. */
  listContents(): Contents
}

/** The database of all accounts, which is `notes.db` in the folder. */
export function openRecordStore({ folder, report, listContents }: RecordStoreOptions) {
  const file = folder === null ? null : path.join(folder, FILE_NAME)
  const { db, rows } = file === null ? openInMemory() : openFile(file, report)
  let current = connect(db, file)
  let lastId = rows.reduce((last, { id }) => Math.max(last, id), 0)
  let pendingBytes = 0
  let pending: NodeJS.Timeout | undefined

  /** Done apart from the commits, which then take the same time always. */
  function checkpoint(): boolean {
    try {
      current.db.checkpoint()
      pendingBytes = 0
      return true
    } catch {
      // On a full disk, the changes stay in their own file.
      return false
    }
  }

  /** Writes the database again from what is in memory. */
  function renew(): void {
    if (file === null) return
    const renewed = `${file}.new`
    mkdirSync(path.dirname(file), { recursive: true })
    removeDatabase(renewed)
    writeDatabase(renewed, listContents())
    const lines = setAside(file)
    renameSync(renewed, file)
    current = connect(openDatabase(file), file)
    for (const line of ['The database with your notes was damaged or deleted.', ...lines]) report(line)
    report('It has been written again, with all of your texts.')
  }

  function commit(work: (connection: Connection) => void): void {
    if (!current.isInPlace()) renew()
    const run = () => current.db.transaction(() => work(current))
    try {
      run()
    } catch (error) {
      if (isDamage(error)) renew()
      // The changes in their own file may take more room than they need.
      else if (!isDiskFull(error) || !checkpoint()) throw error
      run()
    }
  }

  /** Returns false for a damaged file. */
  function copy(isChecked: boolean): boolean {
    try {
      return folder === null || file === null || addCopy(folder, file, today(), isChecked)
    } catch (error) {
      report(`Today's copy of your notes cannot be made: ${(error as Error).message}`)
      return true
    }
  }

  // The rest of a change that was interrupted must not stay in the log, where it would look like damage.
  checkpoint()

  return {
    records: rows.map(fromRow),
    nextId: () => ++lastId,

    /** Keeps a copy of each day. Right after the start the file has just been checked. */
    copyDaily(isChecked = false): void {
      if (folder === null || lastId === 0 || hasCopy(folder, today())) return
      // Without it the file lacks the latest changes.
      if (!checkpoint()) return
      if (!copy(isChecked)) {
        renew()
        copy(true)
      }
    },

    /** A token without an account has been revoked. */
    readSessions: () =>
      current.db.prepare('SELECT token, account FROM sessions').raw().all() as [string, string | null][],

    listMarks: () => current.db.prepare('SELECT id, account, field, key, checksum FROM records').all() as RecordMark[],

    /** All or nothing, and on the disk when it returns. */
    write(put: readonly StoredRecord[], removed: readonly number[]): RecordMark[] {
      const changed = put.map(toRow)
      commit(({ removeRow, putRow }) => {
        for (const id of removed) removeRow.run(id)
        for (const row of changed) putRow(row)
      })
      pendingBytes += changed.reduce((sum, { value }) => sum + value.length, 0)
      // The log would still hold what was deleted.
      if (pendingBytes > CHECKPOINT_BYTES || removed.length > 0) checkpoint()
      clearTimeout(pending)
      if (pendingBytes > 0) pending = setTimeout(checkpoint, QUIET_MS).unref()
      return changed.map(({ id, account, field, key, checksum }) => ({ id, account, field, key, checksum }))
    },

    putSession: (token: string, account: string | null) =>
      commit(({ putSession }) => void putSession.run(token, account)),
    removeSession: (token: string) => commit(({ removeSession }) => void removeSession.run(token)),

    readAccount: (account: string) => current.db.readRows(account).map(fromRow),
    removeAccount: (account: string) => commit(({ removeAccount }) => void removeAccount.run(account)),

    close(): void {
      clearTimeout(pending)
      try {
        if (lastId > 0 && !current.isInPlace()) renew()
        current.db.close()
        if (file === null || lastId === 0) return
        if (readSoundRows(file) === null) {
          renew()
          current.db.close()
        }
        // The day's copy then has everything of the day.
        copy(true)
      } catch (error) {
        // Everything is on the disk; the next start takes it from there.
        report(`The database was not closed in order: ${(error as Error).message}`)
      }
    },
  }
}

function writeDatabase(file: string, { records, sessions }: Contents): void {
  const db = openDatabase(file)
  db.migrate()
  const { putRow, putSession } = connect(db, file)
  db.transaction(() => {
    for (const record of records) putRow(toRow(record))
    for (const [token, account] of sessions) putSession.run(token, account)
  })
  db.close()
}

type Connection = ReturnType<typeof connect>

function connect(db: NotesDatabase, file: string | null) {
  const inodeOf = () => (file === null ? null : statSync(file, { throwIfNoEntry: false })?.ino)
  const inode = inodeOf()
  return {
    db,
    /** Whether the file has not been deleted or replaced, after which nothing that is written would be found again. */
    isInPlace: () => inodeOf() === inode,
    putRow: createRowWriter(db),
    removeRow: db.prepare('DELETE FROM records WHERE id = ?'),
    removeAccount: db.prepare('DELETE FROM records WHERE account = ?'),
    putSession: db.prepare('REPLACE INTO sessions VALUES (?, ?)'),
    removeSession: db.prepare('DELETE FROM sessions WHERE token = ?'),
  }
}

interface OpenDatabase {
  readonly db: NotesDatabase
  readonly rows: Row[]
}

function openInMemory(): OpenDatabase {
  const db = openDatabase(null)
  db.migrate()
  return { db, rows: [] }
}

function openFile(file: string, report: (line: string) => void): OpenDatabase {
  if (existsSync(file)) refuseNewer(file, readVersion(file))
  const opened = isGone(file) || isLogDamaged(file) ? null : tryOpen(file)
  if (opened !== null) return opened
  for (const line of replaceDamaged(file)) report(line)
  const repaired = tryOpen(file)
  if (repaired === null) throw new Error(`The database cannot be read: ${file}`)
  return repaired
}

/** Returns null for a damaged database. */
function tryOpen(file: string): OpenDatabase | null {
  try {
    const db = openDatabase(file)
    refuseNewer(file, db.version())
    if (!db.isSound()) return null
    upgrade(file, db)
    const rows = db.readRows()
    return rows.every(isRowSound) ? { db, rows } : null
  } catch (error) {
    if (isInUse(error)) throw new Error(`Another server is using ${path.dirname(file)}`)
    if (isDiskFull(error)) throw new Error('the disk with your notes is full. Make some room, and try again.')
    if (!isDamage(error)) throw error
    return null
  }
}

function upgrade(file: string, db: NotesDatabase): void {
  const version = db.version()
  if (version === SCHEMA_VERSION) return
  if (version > 0) {
    db.checkpoint()
    addCopy(path.dirname(file), file, `${today()}-version-${version}`)
  }
  db.migrate()
}

/** Read without opening the database, which would change it. */
function readVersion(file: string): number {
  const header = Buffer.alloc(VERSION_OFFSET + 4)
  const opened = openSync(file, 'r')
  readSync(opened, header, 0, header.length, 0)
  closeSync(opened)
  return header.toString('latin1', 0, 6) === 'SQLite' ? header.readUInt32BE(VERSION_OFFSET) : 0
}

function refuseNewer(file: string, version: number): void {
  if (version <= SCHEMA_VERSION) return
  throw new Error(`${file} was written by a newer version of tessaLoom, and is left as it is. Update this one first.`)
}
