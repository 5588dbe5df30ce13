import type { LinkTarget } from './block-lines'

/** The number of characters that searches may still examine. It keeps hostile input linear. */
export interface ScanBudget {
  scans: number
}

const SCANS_PER_CHARACTER = 16

export function createScanBudget(textLength: number): ScanBudget {
  return { scans: Math.max(1024, textLength * SCANS_PER_CHARACTER) }
}

/** Returns the offset of the first unescaped character that `isEnd` accepts, or -1. */
export function scanUntil(
  text: string,
  start: number,
  budget: ScanBudget,
  isEnd: (character: string) => boolean,
): number {
  for (let index = start; index < text.length && budget.scans-- > 0; index += 1) {
    const character = text.charAt(index)
    if (character === '\\') index += 1
    else if (isEnd(character)) return index
  }
  return -1
}

const isGap = (character: string) => character === ' ' || character === '\t' || character === '\n'
const TITLE_CLOSERS: Readonly<Record<string, string>> = { '"': '"', "'": "'", '(': ')' }

/** Scans `(destination "title")` from its opening parenthesis. Escapes are left as they are. */
export function scanLinkTarget(text: string, index: number, budget: ScanBudget): (LinkTarget & { end: number }) | null {
  if (text[index] !== '(') return null
  const skipGap = (from: number) => {
    let end = from
    while (isGap(text.charAt(end)) && budget.scans-- > 0) end += 1
    return end
  }

  const start = skipGap(index + 1)
  const isBracketed = text[start] === '<'
  let depth = 0
  const hrefEnd = scanUntil(text, start, budget, (character) => {
    if (isBracketed) return character === '>'
    if (character === '(') depth += 1
    return isGap(character) || (character === ')' && depth-- === 0)
  })
  if (hrefEnd < 0) return null
  const href = text.slice(isBracketed ? start + 1 : start, hrefEnd)

  const titleStart = skipGap(isBracketed ? hrefEnd + 1 : hrefEnd)
  if (text[titleStart] === ')') return { href, end: titleStart + 1 }
  const closer = TITLE_CLOSERS[text.charAt(titleStart)]
  const titleEnd =
    closer === undefined ? -1 : scanUntil(text, titleStart + 1, budget, (character) => character === closer)
  if (titleEnd < 0) return null
  const end = skipGap(titleEnd + 1)
  return text[end] === ')' ? { href, title: text.slice(titleStart + 1, titleEnd), end: end + 1 } : null
}

/** Returns the offset of the next run of exactly `length` backticks, or -1. */
export function scanCodeSpanEnd(text: string, start: number, length: number, budget: ScanBudget): number {
  let run = 0
  for (let index = start; index <= text.length && budget.scans-- > 0; index += 1) {
    if (text[index] === '`') run += 1
    else if (run === length) return index - length
    else run = 0
  }
  return -1
}
