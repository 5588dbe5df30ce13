import { copyFileSync, existsSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { cutText } from '#shared/text/cut-text'
import { type Copy, listCopies } from './copies'
import { createRowWriter, openDatabase, type Row, readSoundRows } from './database'
import { readRemains } from './read-remains'

/** A database writes to these, too. */
const FILE_ENDINGS = ['', '-wal', '-shm']
/** What is left of each damaged database has a folder that is named like this. */
export const DAMAGED_PREFIX = 'damaged-'
const MAX_NAMED = 5
const MAX_TITLE_LENGTH = 50

/** Whether there was a database once. */
export function isGone(file: string): boolean {
  const isEmpty = !existsSync(file) || statSync(file).size === 0
  return isEmpty && (existsSync(`${file}-wal`) || listCopies(path.dirname(file)).length > 0)
}

/** Keeps what is left of a database in a folder beside it. Returns the line that tells the user, if anything is. */
export function setAside(file: string): string[] {
  const endings = FILE_ENDINGS.filter((ending) => existsSync(file + ending))
  if (endings.length === 0) return []
  const kept = path.join(path.dirname(file), `${DAMAGED_PREFIX}${new Date().toISOString().replaceAll(':', '-')}`)
  mkdirSync(kept)
  for (const ending of endings) renameSync(file + ending, path.join(kept, path.basename(file) + ending))
  return [`What is left of it is kept in ${kept}`]
}

/**
 * Makes a new database of the last good copy and of everything that can still be read in the damaged one, and puts that
 * aside. Returns lines that tell the user what has happened.
 */
export function replaceDamaged(file: string): string[] {
  const fault = isGone(file) ? 'gone' : 'damaged'
  const repaired = `${file}.new`
  const { copy, rows: copied } = restoreCopy(path.dirname(file), repaired)
  const remains = readRemains(file)
  merge(repaired, remains.rows)
  const lines = [`The database with your notes is ${fault}.`, ...setAside(file)]
  renameSync(repaired, file)

  if (copy !== null) lines.push(`Its copy of ${timeOf(copy.file)} is in use.`)
  if (remains.rows.length === 0) return [...lines, 'What is newer than that is missing.']

  lines.push(`${remains.rows.length} records that could still be read are in use.`)
  const read = new Set(remains.rows.map(({ id }) => id))
  const old = copied.filter(({ id }) => !read.has(id))
  if (old.length > 0) lines.push(`As they were in the copy: ${describe(old)}`)
  const known = new Set(copied.map(({ id }) => id))
  const missing = remains.lost.filter(({ id }) => !known.has(id))
  if (missing.length > 0) lines.push(`Missing, since they are newer than the copy: ${count(missing)}`)
  return lines
}

/** Of a file, in local time and to the minute. */
function timeOf(file: string): string {
  return statSync(file).mtime.toLocaleString('sv').slice(0, 16)
}

/** Puts the newest copy that is sound into the file. */
function restoreCopy(folder: string, file: string): { copy: Copy | null; rows: Row[] } {
  removeDatabase(file)
  for (const copy of listCopies(folder)) {
    copyFileSync(copy.file, file)
    const rows = readSoundRows(file)
    if (rows !== null) return { copy, rows }
    removeDatabase(file)
  }
  return { copy: null, rows: [] }
}

export function removeDatabase(file: string): void {
  for (const ending of FILE_ENDINGS) rmSync(file + ending, { force: true })
}

function merge(file: string, rows: readonly Row[]): void {
  const db = openDatabase(file)
  db.migrate()
  const put = createRowWriter(db)
  db.transaction(() => {
    for (const row of rows) put(row)
    // A record that was removed and added again since the copy is there twice.
    db.prepare(
      `DELETE FROM records WHERE place IS NULL AND id NOT IN
        (SELECT max(id) FROM records WHERE place IS NULL GROUP BY account, field, key)`,
    ).run()
  })
  db.close()
}

/** Names some notes, and counts everything. */
function describe(rows: readonly Row[]): string {
  const titles = rows
    .filter(isNote)
    .map(({ value }) => (JSON.parse(value) as { title?: string }).title ?? '')
    .filter((title) => title !== '')
  const named = titles.slice(0, MAX_NAMED).map((title) => `“${cutText(title, MAX_TITLE_LENGTH)}”`)
  return `${count(rows)}${named.length > 0 ? `, such as ${named.join(', ')}` : ''}`
}

const isNote = ({ field }: Pick<Row, 'field'>) => field === 'notes'

function count(records: readonly Pick<Row, 'field'>[]): string {
  const notes = records.filter(isNote).length
  return `${notes} notes and ${records.length - notes} other records`
}
