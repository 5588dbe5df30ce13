import { sliceUtf8Tail, stripUnpairedSurrogates, utf8ByteLength } from './utf8-text'

export const DESKTOP_MAIN_LOG_MAX_BYTES = 160 * 1024
export const DIAGNOSTIC_LOG_TRUNCATION_HEADER =
  '[truncated: earlier log lines omitted to fit 160 KiB diagnostic budget]'

export interface LogTailOptions {
  readonly maxBytes?: number
  /** The lines are the end of a longer log. */
  readonly earlierLinesOmitted?: boolean
}

/** How many of the newest lines fit, with a line break between each two. */
function countNewestFittingLines(lines: readonly string[], maxBytes: number): number {
  let usedBytes = 0
  let count = 0
  while (count < lines.length) {
    const line = lines[lines.length - 1 - count] ?? ''
    usedBytes += utf8ByteLength(line) + (count > 0 ? 1 : 0)
    if (usedBytes > maxBytes) break
    count += 1
  }
  return count
}

function truncateLogLines(body: readonly string[], maxBytes: number): string {
  const header = `${DIAGNOSTIC_LOG_TRUNCATION_HEADER}\n`
  let remainingBytes = maxBytes - header.length
  if (remainingBytes <= 0) return sliceUtf8Tail(DIAGNOSTIC_LOG_TRUNCATION_HEADER, maxBytes)

  const endsWithBreak = body.length > 1 && body.at(-1) === ''
  const lines = endsWithBreak ? body.slice(0, -1) : body
  const ending = endsWithBreak && remainingBytes > 1 ? '\n' : ''
  remainingBytes -= ending.length

  const count = countNewestFittingLines(lines, remainingBytes)
  const kept = count > 0 ? lines.slice(-count).join('\n') : sliceUtf8Tail(lines.at(-1) ?? '', remainingBytes)
  return header + kept + ending
}

/** The newest whole lines that fit the budget, in their order; a first line says when older ones were left out. */
export function sliceReverseLogLinesUtf8(lines: readonly string[], options: LogTailOptions = {}): string {
  if (lines.length === 0) return ''
  const maxBytes = Math.max(1, Math.floor(options.maxBytes ?? DESKTOP_MAIN_LOG_MAX_BYTES))
  const hasHeader = lines[0] === DIAGNOSTIC_LOG_TRUNCATION_HEADER
  const body = (hasHeader ? lines.slice(1) : lines).map(stripUnpairedSurrogates)

  if (hasHeader || options.earlierLinesOmitted !== true) {
    const whole = (hasHeader ? [DIAGNOSTIC_LOG_TRUNCATION_HEADER, ...body] : body).join('\n')
    if (utf8ByteLength(whole) <= maxBytes) return whole
  }
  return truncateLogLines(body, maxBytes)
}
