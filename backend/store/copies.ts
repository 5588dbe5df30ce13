import { existsSync, readdirSync, rmSync } from 'node:fs'
import path from 'node:path'

const KEPT_DAYS = 7
/** Day and number, and letters where that is taken. Those of earlier versions have no number, and some have more words. */
const NAME = /^notes-((\d{4}-\d\d-\d\d)(?:-(\d+)b*|.*))\.(?:db|journal)$/

/** A copy of the database, and the journal of the changes since, up to the next copy. Either can be missing. */
export interface Copy {
  readonly name: string
  /** Year, month and day. */
  readonly day: string
  /** Of the last change in it. */
  readonly number: number
  readonly file: string
  readonly journal: string
}

export function copyAt(folder: string, name: string): Copy {
  const file = path.join(folder, 'copies', `notes-${name}`)
  const [, , day = '', number = '-1'] = NAME.exec(`notes-${name}.db`) ?? []
  return { name, day, number: Number(number), file: `${file}.db`, journal: `${file}.journal` }
}

/** The last one from now on. It never takes the place of another one. */
export function newCopy(folder: string, number: number): Copy {
  const [last] = listCopies(folder)
  return copyAt(folder, last?.number === number ? `${last.name}b` : `${today()}-${number}`)
}

/** Newest first, whatever the clock said. */
export function listCopies(folder: string): Copy[] {
  const copies = path.join(folder, 'copies')
  const files = existsSync(copies) ? readdirSync(copies) : []
  const names = new Set(files.flatMap((file) => NAME.exec(file)?.[1] ?? []))
  return [...names]
    .map((name) => copyAt(folder, name))
    .sort((a, b) => b.number - a.number || (b.name > a.name ? 1 : -1))
}

/** By its full name or by its day, of which the first one is meant. */
export function findCopy(folder: string, name: string): Copy {
  const copies = listCopies(folder)
  const found = copies.find((copy) => copy.name === name) ?? copies.findLast(({ day }) => day === name)
  if (found !== undefined) return found
  const days = [...new Set(copies.map(({ day }) => day))]
  throw new Error(`There is no copy of ${name}. Those that there are: ${days.join(', ') || 'none'}`)
}

export function removeOldCopies(folder: string): void {
  const copies = listCopies(folder)
  const keptDays = [...new Set(copies.map(({ day }) => day))].slice(0, KEPT_DAYS)
  for (const { file, journal } of copies.filter(({ day }) => !keptDays.includes(day))) {
    for (const old of [file, journal]) rmSync(old, { force: true })
  }
}

export function today(): string {
  const now = new Date()
  const parts = [now.getFullYear(), now.getMonth() + 1, now.getDate()]
  return parts.map((part) => String(part).padStart(2, '0')).join('-')
}
