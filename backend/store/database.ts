import { crc32 } from 'node:zlib'
import Database from 'libsql'
import type { StoredRecord } from './account-records'

/**
 * What leads from each version of the database to the next. The file tells its version; a step that has been released
 * never changes.
 */
const SCHEMA_STEPS = [
  `CREATE TABLE records (
    id INTEGER PRIMARY KEY, account TEXT NOT NULL, field TEXT NOT NULL, key TEXT, place REAL,
    checksum INTEGER NOT NULL, value TEXT NOT NULL
  );
  CREATE TABLE sessions (token TEXT PRIMARY KEY, account TEXT) WITHOUT ROWID;`,
]

export const SCHEMA_VERSION = SCHEMA_STEPS.length

export interface Row {
  readonly id: number
  readonly account: string
  readonly field: string
  readonly key: string | null
  readonly place: number | null
  readonly checksum: number
  readonly value: string
}

const SELECT_ROWS = 'SELECT id, account, field, key, place, checksum, value FROM records'
const PUT_ROW = 'REPLACE INTO records (id, account, field, key, place, checksum, value) VALUES (?, ?, ?, ?, ?, ?, ?)'

export type NotesDatabase = ReturnType<typeof openDatabase>

/** Opens the file, or makes it. Without a file, everything is in memory. Fails when another process has it open. */
export function openDatabase(file: string | null) {
  const db = new Database(file ?? ':memory:')
  // A server that is just ending may still have it.
  db.pragma('busy_timeout = 3000')
  db.pragma('locking_mode = EXCLUSIVE')
  db.pragma('journal_mode = WAL')
  // A commit is on the disk when it returns.
  db.pragma('synchronous = FULL')
  // What was deleted is overwritten, so that it cannot be read any more, and does not come back from a damaged file.
  db.pragma('secure_delete = ON')
  // Moving the changes into the main file can fail on a full disk, and must not make a commit look as if it had failed.
  db.pragma('wal_autocheckpoint = 0')

  const version = () => (db.prepare('PRAGMA user_version').get() as { user_version: number }).user_version

  function transaction(work: () => void): void {
    db.exec('BEGIN IMMEDIATE')
    try {
      work()
      db.exec('COMMIT')
    } catch (error) {
      // Some failures have already ended it.
      if (db.inTransaction) db.exec('ROLLBACK')
      throw error
    }
  }

  return {
    version,
    transaction,
    prepare: (sql: string): Database.Statement => db.prepare(sql),

    migrate(): void {
      transaction(() => {
        for (const step of SCHEMA_STEPS.slice(version())) db.exec(step)
        db.exec(`PRAGMA user_version = ${SCHEMA_VERSION}`)
      })
    },

    /** Finds damage to the structure of the file. That of a record shows in its checksum. */
    isSound(): boolean {
      const [first] = db.prepare('PRAGMA quick_check(1)').all() as { quick_check: string }[]
      return first?.quick_check === 'ok'
    },

    readRows: (account?: string) =>
      (account === undefined
        ? db.prepare(`${SELECT_ROWS} ORDER BY id`).all()
        : db.prepare(`${SELECT_ROWS} WHERE account = ? ORDER BY id`).all(account)) as Row[],

    /** Moves all changes into the main file, which is then complete. */
    checkpoint(): void {
      db.pragma('wal_checkpoint(TRUNCATE)')
    },

    close(): void {
      // Closing alone keeps the lock until the statements are garbage. This also leaves a single file behind.
      db.pragma('journal_mode = DELETE')
      db.pragma('locking_mode = NORMAL')
      version()
      db.close()
    },
  }
}

/** The records of a file that no one uses. Returns null when any of it is damaged. */
export function readSoundRows(file: string): Row[] | null {
  try {
    const db = openDatabase(file)
    const rows = db.version() <= SCHEMA_VERSION && db.isSound() ? db.readRows() : null
    db.close()
    return rows?.every(isRowSound) ? rows : null
  } catch (error) {
    if (isDamage(error)) return null
    throw error
  }
}

export function createRowWriter(db: NotesDatabase) {
  const put = db.prepare(PUT_ROW)
  return ({ id, account, field, key, place, checksum, value }: Row) =>
    put.run(id, account, field, key, place, checksum, value)
}

export function toRow({ value, ...record }: StoredRecord): Row {
  const text = JSON.stringify(value)
  return { ...record, checksum: crc32(text), value: text }
}

export const isRowSound = ({ checksum, value }: Row): boolean => crc32(value) === checksum

export function fromRow({ checksum: _, value, ...row }: Row): StoredRecord {
  return { ...row, value: JSON.parse(value) }
}

const codeOf = (error: unknown) => (error as { code?: unknown } | null)?.code

export function isDiskFull(error: unknown): boolean {
  return codeOf(error) === 'SQLITE_FULL' || codeOf(error) === 'ENOSPC'
}

export function isDamage(error: unknown): boolean {
  return ['SQLITE_CORRUPT', 'SQLITE_NOTADB'].includes(String(codeOf(error)))
}

export function isInUse(error: unknown): boolean {
  return codeOf(error) === 'SQLITE_BUSY'
}
