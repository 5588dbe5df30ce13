import { type FileHandle, open } from 'node:fs/promises'
import path from 'node:path'
import type { RedactionHints } from '#shared/diagnostic-feedback/identity-hints'
import { DESKTOP_MAIN_LOG_MAX_BYTES, sliceReverseLogLinesUtf8 } from '#shared/diagnostic-feedback/log-tail'
import { sliceUtf8Tail, utf8ByteLength } from '#shared/diagnostic-feedback/utf8-text'
import { buildDesktopDailyLogFileName, buildDesktopRotatedDailyLogFileName } from './log-files'
import { redactDesktopLogText } from './redact-log-text'

const MIN_TAIL_READ_WINDOW_BYTES = 64 * 1024
const MIN_TAIL_BYTES = 64
/** Read beyond the budget, so that the final cut knows that lines were left out. */
const SPARE_LINE_BYTES = 256
const NEWLINE = 10

interface FileTail {
  readonly text: string
  /** The file begins before this text. */
  readonly isCut: boolean
}

interface LineTail {
  readonly lines: readonly string[]
  readonly isCut: boolean
}

export interface LogTailReaderOptions {
  readonly directory: string
  readonly packageName: string
  readonly now?: Date
  readonly maxBytes?: number
  readonly hints?: RedactionHints
}

/** The files that may hold the newest lines, newest first. */
function buildCandidateLogPaths({ directory, packageName, now = new Date() }: LogTailReaderOptions): string[] {
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
  return [now, yesterday]
    .flatMap((date) => [
      buildDesktopDailyLogFileName(packageName, date),
      buildDesktopRotatedDailyLogFileName(packageName, date),
    ])
    .map((fileName) => path.join(directory, fileName))
}

/** Decodes bytes that may begin and end in the middle of a character. */
export function decodeUtf8Safe(bytes: Uint8Array): string {
  const start = bytes.findIndex((byte) => (byte & 0b1100_0000) !== 0b1000_0000)
  // A stream keeps an unfinished character back.
  return start < 0 ? '' : new TextDecoder().decode(bytes.subarray(start), { stream: true })
}

async function readRange(file: FileHandle, start: number, end: number): Promise<Uint8Array> {
  const buffer = new Uint8Array(end - start)
  let length = 0
  while (length < buffer.length) {
    const { bytesRead } = await file.read(buffer, length, buffer.length - length, start + length)
    if (bytesRead === 0) break
    length += bytesRead
  }
  return buffer.subarray(0, length)
}

async function readTail(file: FileHandle, windowBytes: number): Promise<FileTail | null> {
  const stats = await file.stat()
  if (!stats.isFile() || stats.size === 0) return null
  const start = Math.max(0, stats.size - windowBytes)
  // The byte before the window tells whether the window begins with a line.
  const bytes = await readRange(file, Math.max(0, start - 1), stats.size)
  if (bytes.length === 0) return null
  if (start === 0) return { text: decodeUtf8Safe(bytes), isCut: false }
  const lineBreak = bytes.indexOf(NEWLINE)
  const hasWholeLine = lineBreak !== -1 && lineBreak < bytes.length - 1
  return { text: decodeUtf8Safe(bytes.subarray(hasWholeLine ? lineBreak + 1 : 1)), isCut: true }
}

/** Reads a file's last bytes from the start of a line, or null when there are none. */
async function readBoundedFileTail(filePath: string, windowBytes: number): Promise<FileTail | null> {
  const file = await open(filePath, 'r').catch(() => null)
  // Most days have no rotated file.
  if (file === null) return null
  return readTail(file, windowBytes)
    .catch(() => null)
    .finally(() => file.close().catch(() => {}))
}

function splitNormalizedLines(text: string): string[] {
  const normalized = text.replaceAll('\r\n', '\n').replace(/\n$/, '')
  return normalized === '' ? [] : normalized.split('\n')
}

/** Redacts the newest lines, no more than can be used. */
function sanitizeNewestLines(lines: readonly string[], maxBytes: number, hints?: RedactionHints): LineTail {
  const kept: string[] = []
  let keptBytes = 0
  let isCut = false
  for (const line of lines.toReversed()) {
    if (keptBytes > maxBytes + SPARE_LINE_BYTES) {
      isCut = true
      break
    }
    const end = sliceUtf8Tail(line, 2 * maxBytes)
    if (end.length < line.length) isCut = true
    const redacted = redactDesktopLogText(end, hints)
    kept.push(redacted)
    keptBytes += utf8ByteLength(redacted) + 1
  }
  return { lines: kept.toReversed(), isCut }
}

/** The newest lines of the core's log, redacted and at most `maxBytes` long; null when there is no log. */
export async function readDesktopMainLogTail(options: LogTailReaderOptions): Promise<string | null> {
  const maxBytes = Math.max(MIN_TAIL_BYTES, options.maxBytes ?? DESKTOP_MAIN_LOG_MAX_BYTES)
  const windowBytes = Math.max(4 * maxBytes, MIN_TAIL_READ_WINDOW_BYTES)
  let lines: readonly string[] = []
  let earlierLinesOmitted = false

  for (const filePath of buildCandidateLogPaths(options)) {
    const tail = await readBoundedFileTail(filePath, windowBytes)
    if (tail === null) continue
    const newest = sanitizeNewestLines(splitNormalizedLines(tail.text), maxBytes, options.hints)
    lines = [...newest.lines, ...lines]
    earlierLinesOmitted = tail.isCut || newest.isCut
    if (earlierLinesOmitted || utf8ByteLength(lines.join('\n')) > maxBytes) break
  }
  return lines.length === 0 ? null : sliceReverseLogLinesUtf8(lines, { maxBytes, earlierLinesOmitted })
}
