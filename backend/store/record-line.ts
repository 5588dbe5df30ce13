import { crc32 } from 'node:zlib'
import type { StoredRecord } from './account-records'

/** What a change made of one record. */
export interface RecordChange {
  /** Of the change. They count up without a gap. */
  readonly number: number
  readonly id: number
  /** Null when it was removed. */
  readonly record: StoredRecord | null
}

/** Hexadecimal digits and a space. */
const CHECKSUM_BYTES = 9

const checksumOf = (line: Buffer) => Number.parseInt(line.toString('latin1', 0, CHECKSUM_BYTES - 1), 16)

/** A line of text with a checksum over everything in it. Rows of the database and of the journal look like this. */
export function toLine(values: readonly unknown[]): Buffer {
  const text = JSON.stringify(values)
  return Buffer.from(
    `${crc32(text)
      .toString(16)
      .padStart(CHECKSUM_BYTES - 1, '0')} ${text}`,
  )
}

export const isSoundLine = (line: Buffer): boolean => crc32(line.subarray(CHECKSUM_BYTES)) === checksumOf(line)

/** Null for a damaged line, of which nothing is taken for text. */
export function readLine(line: Buffer): unknown[] | null {
  return isSoundLine(line) ? JSON.parse(line.toString('utf8', CHECKSUM_BYTES)) : null
}

export interface ChangeLine extends RecordChange {
  readonly line: Buffer
}

export function changeToLine(change: RecordChange): ChangeLine {
  const { number, id, record } = change
  if (record === null) return { ...change, line: toLine([number, id]) }
  const { account, field, key, place, value } = record
  return { ...change, line: toLine([number, id, account, field, key, place, value]) }
}

export function lineToChange(line: Buffer): RecordChange | null {
  const values = readLine(line)
  if (values === null) return null
  const [number, id, account, field, key, place, value] = values as [
    number,
    number,
    string,
    string,
    string,
    number,
    unknown,
  ]
  return { number, id, record: values.length > 2 ? { id, account, field, key, place, value } : null }
}
