const MAX_NAME_LENGTH = 160

// Value forms with explicit delimiters.
const DELIMITED_VALUES = [
  /"[^"\r\n]{1,160}"/y,
  /'[^'\r\n]{1,160}'/y,
  /<device:(?:built-in|usb|bluetooth|virtual|phone|unknown)#[0-9a-f]{8}>/iy,
]

const NEXT_KEY_OR_BRACKET = /\s+(?:[A-Za-z_]\w*\s*[=:]|[([])/y

/** Which characters end a name in running text, and which ones it cannot hold at all. */
export interface NameBounds {
  readonly ends: string
  readonly excluded: string
}

const isSpaceAt = (text: string, index: number) => /\s/.test(text[index] ?? '')

function isNameEnd(text: string, index: number, bounds: NameBounds): boolean {
  const next = text[index]
  if (next === undefined || bounds.ends.includes(next)) return true
  NEXT_KEY_OR_BRACKET.lastIndex = index
  return isSpaceAt(text, index) && NEXT_KEY_OR_BRACKET.test(text)
}

function scanBareNameEnd(text: string, start: number, bounds: NameBounds): number {
  const longestEnd = Math.min(text.length, start + MAX_NAME_LENGTH)
  for (let end = start + 1; end <= longestEnd; end += 1) {
    if (bounds.excluded.includes(text[end - 1] ?? '')) return -1
    if (isNameEnd(text, end, bounds)) return end
    // What follows a stretch of spaces is the same from each of them, so it is looked at once.
    while (text[end] === ' ' && text[end + 1] === ' ' && end < longestEnd) end += 1
  }
  return -1
}

/** The end of the name that begins at `start`, quoted or not, or -1 when none does. */
export function scanNameEnd(text: string, start: number, bounds: NameBounds): number {
  for (const pattern of DELIMITED_VALUES) {
    pattern.lastIndex = start
    if (!pattern.test(text)) continue
    // Log data is rendered with a blank before its closing brace.
    if (isNameEnd(text, pattern.lastIndex, bounds) || text.startsWith(' }', pattern.lastIndex)) return pattern.lastIndex
  }
  return scanBareNameEnd(text, start, bounds)
}

/** Replaces the value after every match of `prefix`; `scanEnd` returns -1 where there is none. */
export function replaceValues(
  text: string,
  prefix: RegExp,
  scanEnd: (text: string, start: number, prefixStart: number, copiedTo: number) => number,
  format: (value: string) => string,
): string {
  let replaced = ''
  let copiedTo = 0
  prefix.lastIndex = 0
  for (let match = prefix.exec(text); match !== null; match = prefix.exec(text)) {
    const start = prefix.lastIndex
    const end = scanEnd(text, start, match.index, copiedTo)
    if (end === -1) {
      prefix.lastIndex = match.index + 1
      continue
    }
    replaced += text.slice(copiedTo, start) + format(text.slice(start, end))
    copiedTo = end
    prefix.lastIndex = end
  }
  return copiedTo === 0 ? text : replaced + text.slice(copiedTo)
}
