/*
 * Reads the records and sessions out of a database of schema version 1 and returns them as the
 * record changes that the present store works with. Records come first, because sessions have no
 * id of their own there and are numbered on from the highest record id. A row that does not fit
 * its checksum is left out, and `isWhole` then turns false while the rest is still returned.
 */
import { crc32 } from 'node:zlib'
import type Database from 'libsql'
import type { RecordChange } from './record-line'
import { sessionRecord } from './session-record'

/** Of the database before it had lines. */
export const FORMER_VERSION = 1

interface FormerRow {
  readonly id: number
  readonly place: number | null
  readonly checksum: number
  readonly account: ArrayBuffer
  readonly field: ArrayBuffer
  readonly key: ArrayBuffer | null
  readonly value: ArrayBuffer
}

/** Damage can make anything of a value, and a text that is none would end the process. */
const as = (type: string, names: string) => names.replace(/\w+/g, (name) => `CAST(${name} AS ${type}) AS ${name}`)
const NUMBERS = `${as('REAL', 'place')}, ${as('INTEGER', 'checksum')}`
const SELECT_ROWS = `SELECT id, ${NUMBERS}, ${as('BLOB', 'account, field, key, value')} FROM records`
const SELECT_SESSIONS = `SELECT ${as('BLOB', 'token, account')} FROM sessions WHERE account IS NOT NULL`

const toText = (bytes: ArrayBuffer) => Buffer.from(bytes).toString()

/** The records and sessions of such a database, as far as they can be read. */
export function readFormerRecords(db: Database.Database): {
  records: Map<number, RecordChange>
  isWhole: boolean
} {
  const records = new Map<number, RecordChange>()
  let isWhole = (db.prepare('PRAGMA quick_check(1)').raw().get() as unknown as string[])[0] === 'ok'

  function add({ id, place, checksum, account, field, key, value }: FormerRow): void {
    if (crc32(Buffer.from(value)) !== checksum) {
      isWhole = false
      return
    }
    const named = { account: toText(account), field: toText(field), key: key && toText(key) }
    records.set(id, { number: 0, id, record: { id, ...named, place, value: JSON.parse(toText(value)) } })
  }

  // Damage can end the ascending pass midway, and the descending one then collects rows from
  // behind it. A row met twice lands on the same id.
  for (const order of ['ASC', 'DESC']) {
    try {
      for (const row of db.prepare(`${SELECT_ROWS} ORDER BY id ${order}`).iterate()) add(row as FormerRow)
      break
    } catch {
      isWhole = false
    }
  }
  try {
    // The 0 gives the first session id 1 when no record could be read, since id 0 is the state row
    // in the present schema.
    let id = Math.max(0, ...records.keys())
    for (const row of db.prepare(SELECT_SESSIONS).all() as { token: ArrayBuffer; account: ArrayBuffer }[]) {
      id += 1
      records.set(id, { number: 0, id, record: sessionRecord(id, toText(row.token), toText(row.account)) })
    }
  } catch {
    isWhole = false
  }
  return { records, isWhole }
}
