const MAX_SPACED_CONTINUATION_TOKENS = 6

// Endings of host names: they never count as the extension of a file whose name has spaces.
const EXCLUDED_DOMAIN_EXTENSIONS: ReadonlySet<string> = new Set(['local', 'localdomain', 'lan', 'arpa'])

// A token is a longest run of characters that do not end a part of a path.
const TOKEN = /[^\s"',;<>()[\]{}`\\/=?#]*/y
const EXTENSION = /\.([A-Za-z][A-Za-z0-9]{0,15})$/
const LONGEST_EXTENSION = 17

/** A last part of a path may go on over spaces when a file's extension follows, a user's name only before a slash. */
export type SegmentMode = 'path' | 'user-name'

function isSlashAt(text: string, index: number): boolean {
  const character = text[index]
  return character === '/' || character === '\\'
}

function scanTokenEnd(text: string, start: number): number {
  TOKEN.lastIndex = start
  TOKEN.test(text)
  return TOKEN.lastIndex
}

const isDigitAt = (text: string, index: number) => text[index] !== undefined && text[index] >= '0' && text[index] <= '9'

/** Where the token ends without its closing punctuation and without a line and column number as in `main.js:12:5`. */
function trimTokenEnd(text: string, start: number, end: number): number {
  let trimmedEnd = end
  while (trimmedEnd > start && '.:!'.includes(text[trimmedEnd - 1] ?? '')) trimmedEnd -= 1
  for (;;) {
    let digitsStart = trimmedEnd
    while (digitsStart > start && isDigitAt(text, digitsStart - 1)) digitsStart -= 1
    if (digitsStart === trimmedEnd || digitsStart === start || text[digitsStart - 1] !== ':') return trimmedEnd
    trimmedEnd = digitsStart - 1
  }
}

function readExtension(text: string, start: number, end: number): string | null {
  const match = EXTENSION.exec(text.slice(Math.max(start, end - LONGEST_EXTENSION), end))
  return match?.[1]?.toLowerCase() ?? null
}

function scanSpacedContinuation(text: string, tokenEnd: number, trimmedEnd: number, mode: SegmentMode): number {
  let position = tokenEnd
  for (let words = 0; words < MAX_SPACED_CONTINUATION_TOKENS; words += 1) {
    let wordStart = position
    while (text[wordStart] === ' ') wordStart += 1
    const wordEnd = scanTokenEnd(text, wordStart)
    if (wordStart === position || wordEnd === wordStart) return trimmedEnd
    if (isSlashAt(text, wordEnd)) return text[wordEnd - 1] === ':' ? trimmedEnd : wordEnd
    if (mode === 'path') {
      const wordTrimmedEnd = trimTokenEnd(text, wordStart, wordEnd)
      const extension = readExtension(text, wordStart, wordTrimmedEnd)
      if (extension !== null) return EXCLUDED_DOMAIN_EXTENSIONS.has(extension) ? trimmedEnd : wordTrimmedEnd
    }
    position = wordEnd
  }
  return trimmedEnd
}

/** The end of the part of a path that begins at `start`; `start` itself when none begins there. */
export function scanPathSegmentEnd(text: string, start: number, mode: SegmentMode): number {
  const tokenEnd = scanTokenEnd(text, start)
  if (tokenEnd === start) return start
  if (isSlashAt(text, tokenEnd)) {
    if (text[tokenEnd - 1] !== ':') return tokenEnd
    // "C:\" and "https://" begin another path or address; in "notes:/tmp" the path ends before the colon.
    const isPathBeforeColon = text[tokenEnd] === '/' && text[tokenEnd + 1] !== '/' && tokenEnd - start > 2
    return isPathBeforeColon ? tokenEnd - 1 : start
  }
  const trimmedEnd = trimTokenEnd(text, start, tokenEnd)
  if (trimmedEnd === start) return start
  if (mode === 'path' && readExtension(text, start, trimmedEnd) !== null) return trimmedEnd
  return scanSpacedContinuation(text, tokenEnd, trimmedEnd, mode)
}

function scanSeparatorEnd(text: string, start: number): number {
  if (text[start] === '/') return start + 1
  let end = start
  while (text[end] === '\\') end += 1
  return end
}

/** The end of the path whose next separator stands at `start`. A slash with nothing behind it is not part of it. */
export function scanTrailingPathSegments(text: string, start: number): number {
  let end = start
  for (;;) {
    const segmentStart = scanSeparatorEnd(text, end)
    if (segmentStart === end) return end
    const segmentEnd = scanPathSegmentEnd(text, segmentStart, 'path')
    if (segmentEnd === segmentStart) return end
    end = segmentEnd
  }
}
