import { runLength } from '../syntax/block-lines'
import { type ScanBudget, scanCodeSpanEnd } from '../syntax/scan-link-target'

const WORD_CHARACTER = /[\p{L}\p{N}]/u
const isWhiteSpace = (character: string) => character === ' ' || character === '\n' || character === '\t'

/** Returns the offset of the last character of the code span that begins at `index`, or of its unmatched opening run. */
function skipCodeSpan(text: string, index: number, budget: ScanBudget): number {
  const length = runLength(text, index)
  budget.scans -= length
  const closer = scanCodeSpanEnd(text, index + length, length, budget)
  return (closer < 0 ? index : closer) + length - 1
}

/** Finds the closer for the `length` asterisks, underscores or tildes at `opener`. Returns its offset, or -1. */
export function findClosingDelimiter(text: string, opener: number, length: number, budget: ScanBudget): number {
  const marker = text.charAt(opener)
  const start = opener + length
  if (isWhiteSpace(text.charAt(start))) return -1
  if (needsWordEdge(marker, length) && WORD_CHARACTER.test(text.charAt(opener - 1))) return -1

  for (let index = start; index < text.length && budget.scans-- > 0; index += 1) {
    const character = text[index]
    if (character === '\\') index += 1
    else if (character === '`') index = skipCodeSpan(text, index, budget)
    else if (character === marker) {
      const run = runLength(text, index)
      budget.scans -= run
      if (index > start && closes(text, index, run, length)) return index + run - length
      index += run - 1
    }
  }
  return -1
}

function closes(text: string, index: number, run: number, length: number): boolean {
  const after = text.charAt(index + run)
  // A pair inside single delimiters belongs to a nested span.
  if (run < length || (length === 1 && run === 2)) return false
  if (length === 1 && isWhiteSpace(text.charAt(index - 1))) return false
  if (needsWordEdge(text.charAt(index), length) && WORD_CHARACTER.test(after)) return false
  return text[index] !== '~' || run === length
}

/** "snake_case_name" has nothing in italics, and "Mon~Fri, $5~$9" holds two ranges and nothing struck out. */
const needsWordEdge = (marker: string, length: number) => marker === '_' || (marker === '~' && length === 1)

/** Returns the offset of the "]" that matches the "[" at `opener`, or -1. */
export function findClosingBracket(text: string, opener: number, budget: ScanBudget): number {
  let depth = 0
  for (let index = opener + 1; index < text.length && budget.scans-- > 0; index += 1) {
    const character = text[index]
    if (character === '\\') index += 1
    else if (character === '`') index = skipCodeSpan(text, index, budget)
    else if (character === '[') depth += 1
    else if (character === ']' && depth-- === 0) return index
  }
  return -1
}
