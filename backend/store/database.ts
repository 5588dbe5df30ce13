import { accessSync, constants, copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import Database from 'libsql'
import { closeExclusive, openExclusively } from './exclusive-database'
import { FORMER_VERSION, readFormerRecords } from './former-database'
import { type ChangeLine, changeToLine, lineToChange, type RecordChange, readLine, toLine } from './record-line'

const SCHEMA_VERSION = 2
/** The row of this id tells about the whole database. */
const STATE_ID = 0
/** A database writes to these, too. */
export const FILE_ENDINGS = ['', '-wal', '-shm', '-journal']

export interface Contents {
  /** Of the last change. */
  readonly number: number
  readonly records: ReadonlyMap<number, RecordChange>
  /** The day of which this is a copy. */
  readonly copyOf: string | null
  readonly isFormer: boolean
  /** False when anything could not be read, or is not what was written. */
  readonly isWhole: boolean
}

export type NotesDatabase = ReturnType<typeof openDatabase>

const stateLine = (number: number, copyOf: string | null = null) => toLine([number, STATE_ID, SCHEMA_VERSION, copyOf])

const SCHEMA = `BEGIN;
  CREATE TABLE records (id INTEGER PRIMARY KEY, line BLOB NOT NULL);
  INSERT INTO records VALUES (${STATE_ID}, x'${stateLine(0).toString('hex')}');
  PRAGMA user_version = ${SCHEMA_VERSION};
  COMMIT`

/** Opens the file, or makes it. Fails when another process has it open. */
export function openDatabase(file: string) {
  const isReadOnly = !isWritable(path.dirname(file))
  const db = isReadOnly ? openForReading(file) : openExclusively(file)

  const version = () => (db.prepare('PRAGMA user_version').get() as { user_version: number }).user_version

  let statements: { readonly put: Database.Statement; readonly remove: Database.Statement } | undefined

  /** Only when there is something to write, so that what is on a full disk can be read. */
  function prepare() {
    if (version() === 0) db.exec(SCHEMA)
    db.pragma('journal_mode = WAL')
    // A commit is on the disk when it returns; on a Mac, only the second line tells the drive.
    db.pragma('synchronous = FULL')
    db.pragma('fullfsync = ON')
    // What was deleted is overwritten, so that it cannot be read any more.
    db.pragma('secure_delete = ON')
    // Moving the changes into the main file can fail on a full disk, and must not make a commit look as if it had failed.
    db.pragma('wal_autocheckpoint = 0')
    const put = db.prepare('REPLACE INTO records VALUES (?, ?)')
    return { put, remove: db.prepare('DELETE FROM records WHERE id = ?') }
  }

  /** As many rows as can be read, from both ends. */
  function readLines(): { lines: Map<number, Buffer>; isWhole: boolean } {
    const lines = new Map<number, Buffer>()
    for (const order of ['ASC', 'DESC']) {
      try {
        // Damage can make anything of a value. A text that is none would end the process.
        const rows = db.prepare(`SELECT id, CAST(line AS BLOB) AS line FROM records ORDER BY id ${order}`).iterate()
        for (const { id, line } of rows as Iterable<{ id: number; line: ArrayBuffer | null }>) {
          lines.set(id, Buffer.from(line ?? new ArrayBuffer(0)))
        }
        return { lines, isWhole: order === 'ASC' }
      } catch (error) {
        if (!isDamage(error)) throw error
      }
    }
    return { lines, isWhole: false }
  }

  function isStructureSound(): boolean {
    const [first] = db.prepare('PRAGMA quick_check(1)').all() as { quick_check: string }[]
    return first?.quick_check === 'ok'
  }

  return {
    isReadOnly,

    read(): Contents {
      if (version() === FORMER_VERSION) {
        return { ...readFormerRecords(db), number: 0, copyOf: null, isFormer: true }
      }
      const { lines, isWhole } = readLines()
      const [number, , writtenBy, copyOf] = (readLine(lines.get(STATE_ID) ?? Buffer.alloc(0)) ?? []) as [
        number?: number,
        id?: number,
        version?: number,
        copyOf?: string,
      ]
      // The state counts, since the version alone may be damaged.
      if ((writtenBy ?? version()) > SCHEMA_VERSION && isStructureSound()) throw new NewerVersionError(file)
      lines.delete(STATE_ID)
      const changes = [...lines].map(([id, line]) => ({ id, change: lineToChange(line) }))
      const sound = changes.flatMap(({ id, change }) => (change?.id === id ? change : []))
      return {
        number: number ?? 0,
        records: new Map(sound.map((change) => [change.id, change])),
        copyOf: copyOf ?? null,
        isFormer: false,
        isWhole:
          isWhole &&
          number !== undefined &&
          sound.length === lines.size &&
          version() === SCHEMA_VERSION &&
          isStructureSound(),
      }
    },

    /** All or nothing, and on the disk when it returns. */
    save(number: number, changes: Iterable<ChangeLine>): void {
      if (isReadOnly) throw Object.assign(new Error(`${file} is read-only`), { code: 'EROFS' })
      statements ??= prepare()
      const { put, remove } = statements
      db.exec('BEGIN IMMEDIATE')
      try {
        for (const { id, record, line } of changes) {
          if (record === null) remove.run(id)
          else put.run(id, line)
        }
        put.run(STATE_ID, stateLine(number))
        db.exec('COMMIT')
      } catch (error) {
        // Some failures have already ended it.
        if (db.inTransaction) db.exec('ROLLBACK')
        throw error
      }
    },

    /** Writes a copy that says in itself that it is one. */
    copyTo(copy: string, number: number, day: string): void {
      db.prepare('VACUUM INTO ?').run(copy)
      const copied = new Database(copy)
      copied.prepare('REPLACE INTO records VALUES (?, ?)').run(STATE_ID, stateLine(number, day))
      copied.close()
    },

    /** Moves all changes into the main file. */
    checkpoint(): void {
      db.pragma('wal_checkpoint(TRUNCATE)')
    },

    close: () => closeExclusive(db),
  }
}

/** Null for a file that is no database any more. It is not closed, since that would delete its log. */
export function openAndRead(file: string): { db: NotesDatabase; contents: Contents } | null {
  try {
    const db = openDatabase(file)
    return { db, contents: db.read() }
  } catch (error) {
    if (isInUse(error)) throw new Error(`Another server is using ${path.dirname(file)}`)
    if (isDamage(error)) return null
    throw error
  }
}

export function readDatabase(file: string): Contents | null {
  const opened = openAndRead(file)
  opened?.db.close()
  return opened?.contents ?? null
}

/** Leaves nothing behind when there is no room. */
export function writeDatabase(file: string, number: number, records: Iterable<RecordChange>): void {
  removeDatabase(file)
  const db = openDatabase(file)
  try {
    db.save(number, [...records].map(changeToLine))
  } catch (error) {
    db.close()
    removeDatabase(file)
    throw error
  }
  db.close()
}

export function removeDatabase(file: string): void {
  for (const ending of FILE_ENDINGS) rmSync(file + ending, { force: true })
}

export function isWritable(folder: string): boolean {
  try {
    accessSync(folder, constants.W_OK)
    return true
  } catch {
    return false
  }
}

/** SQLite must write beside a database that was not closed in order. */
function openForReading(file: string): Database.Database {
  const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-'))
  try {
    const copy = path.join(folder, 'notes.db')
    for (const ending of FILE_ENDINGS) if (existsSync(file + ending)) copyFileSync(file + ending, copy + ending)
    const db = new Database(copy)
    db.prepare('SELECT 1 FROM sqlite_schema').all()
    return db
  } finally {
    rmSync(folder, { recursive: true })
  }
}

class NewerVersionError extends Error {
  constructor(file: string) {
    super(`${file} was written by a newer version of tessaLoom, and is left as it is. Update this one first.`)
  }
}

const codeOf = (error: unknown) => String((error as { code?: unknown } | null)?.code)

export const isDiskFull = (error: unknown): boolean => ['SQLITE_FULL', 'ENOSPC', 'EDQUOT'].includes(codeOf(error))

/** The disk is full, or nobody may write there. What it holds can still be read. */
export const isUnwritable = (error: unknown): boolean =>
  isDiskFull(error) || ['EROFS', 'EACCES', 'EPERM'].includes(codeOf(error))

const isInUse = (error: unknown): boolean => codeOf(error).startsWith('SQLITE_BUSY')

/** Whatever else fails in a database has to do with its contents. The codes of some failures only contain these letters. */
export function isDamage(error: unknown): boolean {
  return codeOf(error).includes('SQLITE_') && !isDiskFull(error) && !isInUse(error)
}
