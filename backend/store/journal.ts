import {
  closeSync,
  constants,
  fstatSync,
  fsync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { isSoundLine } from './record-line'

/** From then on it is shortened now and then: whoever types writes the same note again and again. */
const LEAST_LONG_BYTES = 32 * 1024 ** 2
const NEWLINE = Buffer.from('\n')
const NUMBER_AND_ID = /\[(\d+),(\d+)/

export interface JournalLines {
  readonly lines: readonly Buffer[]
  /** Null for a file that is gone or cannot be read. */
  readonly damagedCount: number | null
}

/** Damage to a line costs that line alone. */
export function readJournal(file: string): JournalLines {
  let content: Buffer
  try {
    content = readFileSync(file)
  } catch {
    return { lines: [], damagedCount: null }
  }
  const lines: Buffer[] = []
  let damagedCount = 0
  for (let start = 0; start < content.length; ) {
    const found = content.indexOf(NEWLINE, start)
    const end = found === -1 ? content.length : found
    const line = content.subarray(start, end)
    if (isSoundLine(line)) lines.push(line)
    else damagedCount += 1
    start = end + 1
  }
  return { lines, damagedCount }
}

function readStart(line: Buffer): { number: number; id: string } {
  const [, number, id = ''] = NUMBER_AND_ID.exec(line.toString('latin1', 0, 50)) ?? []
  return { number: Number(number), id }
}

/** Of the change that a sound line belongs to. */
export const numberOf = (line: Buffer): number => readStart(line).number

export type Journal = ReturnType<typeof openJournal>

/** Appends to a file of lines. Each is there after a kill at once, and after a power cut a moment later. */
export function openJournal(file: string) {
  let descriptor = open()
  let length = fstatSync(descriptor).size
  let longBytes = Math.max(LEAST_LONG_BYTES, 2 * length)
  /** With what a full disk had no room for. */
  let waiting: Buffer[] = []
  let isSyncing = false

  function open(): number {
    return openSync(file, constants.O_RDWR | constants.O_CREAT)
  }

  function write(): void {
    const bytes = Buffer.concat(waiting)
    for (let written = 0; written < bytes.length; ) {
      written += writeSync(descriptor, bytes, written, bytes.length - written, length + written)
    }
    length += bytes.length
    waiting = []
  }

  function sync(): void {
    const syncedLength = length
    isSyncing = true
    fsync(descriptor, () => {
      isSyncing = false
      if (syncedLength !== length) sync()
    })
  }

  return {
    /** The database has the lines already, so nobody waits for the disk. */
    append(lines: readonly Buffer[]): void {
      waiting.push(...lines.flatMap((line) => [line, NEWLINE]))
      try {
        write()
      } catch {
        return
      }
      if (!isSyncing) setImmediate(sync)
    },

    /** Leaves out what later lines have replaced. A damaged one stays as it is, and the next start begins another. */
    shorten(): void {
      if (length < longBytes) return
      const { lines, damagedCount } = readJournal(file)
      if (damagedCount !== 0) return
      const latest = new Map<string, Buffer>()
      for (const line of lines) {
        const { id } = readStart(line)
        // The last line stays the last one.
        latest.delete(id)
        latest.set(id, line)
      }
      const part = `${file}.part`
      writeFileSync(part, Buffer.concat([...latest.values()].flatMap((line) => [line, NEWLINE])), { flush: true })
      renameSync(part, file)
      closeSync(descriptor)
      descriptor = open()
      length = fstatSync(descriptor).size
      longBytes = Math.max(LEAST_LONG_BYTES, 2 * length)
    },

    close(): void {
      fsyncSync(descriptor)
      closeSync(descriptor)
    },
  }
}
