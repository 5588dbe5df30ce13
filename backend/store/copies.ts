import {
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
} from 'node:fs'
import path from 'node:path'
import { readSoundRows } from './database'

const KEPT_COPIES = 7
const FILE_HEADER_BYTES = 100
const COPY = /^notes-(\d{4}-\d\d-\d\d).*\.db$/

export interface Copy {
  readonly file: string
  /** Year, month and day. */
  readonly day: string
}

const copiesFolderOf = (folder: string) => path.join(folder, 'copies')

/** Newest first. */
export function listCopies(folder: string): Copy[] {
  const copies = copiesFolderOf(folder)
  if (!existsSync(copies)) return []
  const names = readdirSync(copies).filter((name) => COPY.test(name))
  return names
    .sort()
    .reverse()
    .map((name) => ({ file: path.join(copies, name), day: COPY.exec(name)?.[1] ?? '' }))
}

/** Copies that a clock which was ahead has dated after today would pass for the newest, and push out the next ones. */
function dateBack(folder: string): void {
  const day = today()
  for (const copy of listCopies(folder).filter((each) => each.day > day)) {
    const name = path.basename(copy.file).replace('notes-', `notes-${day}-`)
    renameSync(copy.file, path.join(copiesFolderOf(folder), name))
  }
}

export function hasCopy(folder: string, name: string): boolean {
  return existsSync(path.join(copiesFolderOf(folder), `notes-${name}.db`))
}

/** The first bytes change whenever a database is opened. */
function isSameContent(file: string, other: string): boolean {
  const [content, otherContent] = [file, other].map((each) => readFileSync(each).subarray(FILE_HEADER_BYTES))
  return content !== undefined && otherContent !== undefined && content.equals(otherContent)
}

/**
 * Copies a database whose file is complete and has changed since the last copy, and removes the oldest copies. Unless
 * the file has just been checked, the copy is. Returns false and changes nothing when it is damaged.
 */
export function addCopy(folder: string, database: string, name: string, isChecked = false): boolean {
  const copies = copiesFolderOf(folder)
  mkdirSync(copies, { recursive: true })
  const file = path.join(copies, `notes-${name}.db`)
  const part = `${file}.part`
  dateBack(folder)
  const [last] = listCopies(folder)
  if (last !== undefined && isSameContent(last.file, database)) return true
  try {
    copyFileSync(database, part)
    if (!isChecked && readSoundRows(part) === null) return false
    const written = openSync(part, 'r+')
    fsyncSync(written)
    closeSync(written)
    renameSync(part, file)
  } finally {
    rmSync(part, { force: true })
  }
  for (const { file: old } of listCopies(folder).slice(KEPT_COPIES)) rmSync(old)
  return true
}

export function today(): string {
  const now = new Date()
  const parts = [now.getFullYear(), now.getMonth() + 1, now.getDate()]
  return parts.map((part) => String(part).padStart(2, '0')).join('-')
}
