import { existsSync, readFileSync } from 'node:fs'
import { isRowSound, type Row } from './database'

// Reads the records of a damaged database page by page, without the tree that leads to them. See the description of
// SQLite's file format: https://www.sqlite.org/fileformat2.html

const PAGE_BYTES = 4096
const FILE_HEADER_BYTES = 100
const TABLE_LEAF = 0x0d
const LEAF_HEADER_BYTES = 8
const WAL_HEADER_BYTES = 32
const FRAME_HEADER_BYTES = 24

/** How much of a record is in its leaf. The rest is in a chain of further pages. */
const MAX_LOCAL_BYTES = PAGE_BYTES - 35
const MIN_LOCAL_BYTES = Math.floor(((PAGE_BYTES - 12) * 32) / 255) - 23

const COLUMNS = 7

export interface Remains {
  readonly rows: Row[]
  /** Records of which only their place in the data can be read. */
  readonly lost: Pick<Row, 'id' | 'field'>[]
}

type Pages = ReadonlyMap<number, Buffer>
type Value = string | number | null

export function readRemains(file: string): Remains {
  const pages = readPages(file)
  const remains: Remains = { rows: [], lost: [] }
  for (const [number, page] of pages) {
    const start = number === 1 ? FILE_HEADER_BYTES : 0
    if (page[start] !== TABLE_LEAF) continue
    const count = page.readUInt16BE(start + 3)
    for (let index = 0; index < count; index += 1) {
      const pointer = start + LEAF_HEADER_BYTES + index * 2
      const cell = pointer < PAGE_BYTES - 1 ? page.readUInt16BE(pointer) : 0
      addRecord(remains, cell > 0 ? readCell(pages, page, cell) : null)
    }
  }
  return remains
}

/** The pages of the file, those written last at the end: a record that has moved is still on its former page, too. */
function readPages(file: string): Pages {
  const pages = new Map<number, Buffer>()
  const main = existsSync(file) ? readFileSync(file) : Buffer.alloc(0)
  for (let start = 0; start + PAGE_BYTES <= main.length; start += PAGE_BYTES) {
    pages.set(start / PAGE_BYTES + 1, main.subarray(start, start + PAGE_BYTES))
  }
  const uncommitted = new Map<number, Buffer>()
  for (const { number, page, isSound, isCommit } of readLog(file)) {
    if (!isSound) continue
    uncommitted.set(number, page)
    if (!isCommit) continue
    for (const [committed, content] of uncommitted) {
      pages.delete(committed)
      pages.set(committed, content)
    }
    uncommitted.clear()
  }
  return pages
}

/**
 * Whether damage to the log hides changes that came after it: SQLite takes the damage for the end of the log. Only the
 * last change can be incomplete without any damage, after a power cut.
 */
export function isLogDamaged(file: string): boolean {
  const frames = readLog(file)
  const damage = frames.findIndex(({ isSound }) => !isSound)
  return damage !== -1 && frames.slice(damage).filter(({ isCommit }) => isCommit).length > 1
}

interface Frame {
  readonly number: number
  readonly page: Buffer
  readonly isSound: boolean
  /** Whether it completes a change. */
  readonly isCommit: boolean
}

/** The pages that were written but not yet moved into the file. */
function readLog(file: string): Frame[] {
  if (!existsSync(`${file}-wal`)) return []
  const log = readFileSync(`${file}-wal`)
  const frames: Frame[] = []
  const frameBytes = FRAME_HEADER_BYTES + PAGE_BYTES
  for (let start = WAL_HEADER_BYTES; start + frameBytes <= log.length; start += frameBytes) {
    const page = log.subarray(start + FRAME_HEADER_BYTES, start + frameBytes)
    // Each frame continues the checksum of the one before, or of the log's header.
    const before = start === WAL_HEADER_BYTES ? start - 8 : start - frameBytes + 16
    const checksum = addToChecksum(addToChecksum(readPair(log, before), log.subarray(start, start + 8)), page)
    frames.push({
      number: log.readUInt32BE(start),
      page,
      isSound: String(checksum) === String(readPair(log, start + 16)),
      isCommit: log.readUInt32BE(start + 4) > 0,
    })
  }
  return frames
}

type Pair = readonly [first: number, second: number]

const readPair = (bytes: Buffer, at: number): Pair => [bytes.readUInt32BE(at), bytes.readUInt32BE(at + 4)]

function addToChecksum([first, second]: Pair, bytes: Buffer): Pair {
  let [a, b] = [first, second]
  for (let at = 0; at < bytes.length; at += 8) {
    a = (a + bytes.readUInt32LE(at) + b) >>> 0
    b = (b + bytes.readUInt32LE(at + 4) + a) >>> 0
  }
  return [a, b]
}

interface Cell {
  readonly id: number
  readonly values: readonly Value[]
}

function readCell(pages: Pages, page: Buffer, start: number): Cell | null {
  const [size, afterSize] = readVarint(page, start)
  const [id, payload] = readVarint(page, afterSize)
  const spread = MIN_LOCAL_BYTES + ((size - MIN_LOCAL_BYTES) % (PAGE_BYTES - 4))
  const longLocal = spread <= MAX_LOCAL_BYTES ? spread : MIN_LOCAL_BYTES
  const local = size <= MAX_LOCAL_BYTES ? size : longLocal
  const parts = [page.subarray(payload, payload + local)]
  let missing = size - local
  let next = missing > 0 && payload + local + 4 <= PAGE_BYTES ? page.readUInt32BE(payload + local) : 0
  while (missing > 0) {
    const more = pages.get(next)
    if (more === undefined) break
    parts.push(more.subarray(4, 4 + missing))
    missing -= PAGE_BYTES - 4
    next = more.readUInt32BE(0)
  }
  const values = readValues(Buffer.concat(parts))
  return values && { id, values }
}

function readValues(record: Buffer): Value[] | null {
  const [headerBytes, first] = readVarint(record, 0)
  const values: Value[] = []
  let type = 0
  let at = headerBytes
  for (let header = first; header < headerBytes; ) {
    ;[type, header] = readVarint(record, header)
    const size = sizeOf(type)
    if (size === null || values.length === COLUMNS) return null
    values.push(readValue(type, record.subarray(at, at + size)))
    at += size
  }
  return values.length === COLUMNS ? values : null
}

/** Null for a type that no record has. */
function sizeOf(type: number): number | null {
  if (type >= 13 && type % 2 === 1) return (type - 13) / 2
  return [0, 1, 2, 3, 4, 6, 8, 8, 0, 0][type] ?? null
}

function readValue(type: number, bytes: Buffer): Value {
  if (type === 0) return null
  if (type >= 13) return bytes.toString()
  if (type >= 8) return type - 8
  if (type === 7) return bytes.length === 8 ? bytes.readDoubleBE() : null
  return bytes.length > 0 && bytes.length <= 6 ? bytes.readIntBE(0, bytes.length) : null
}

function addRecord({ rows, lost }: Remains, cell: Cell | null): void {
  const [, account, field, key, place, checksum, value] = cell?.values ?? []
  if (cell === null || typeof account !== 'string' || typeof field !== 'string') return
  const { id } = cell
  const row = { id, account, field, key, place, checksum, value } as Row
  if (typeof value === 'string' && isRowSound(row)) rows.push(row)
  else lost.push({ id, field })
}

/** Seven bits in each byte, of which the last one lacks the highest bit. Ids and sizes need no more than seven bytes. */
function readVarint(bytes: Buffer, start: number): [value: number, end: number] {
  let value = 0
  for (let at = start; at < start + 7; at += 1) {
    const byte = bytes[at] ?? 0
    value = value * 128 + (byte & 127)
    if (byte < 128) return [value, at + 1]
  }
  return [value, start + 7]
}
