import { diffIndices } from 'node-diff3'
import { groupBy } from '#shared/state/group-by'

/** Lines of the base, by their index, that were replaced by others. */
interface Edit {
  readonly from: number
  readonly to: number
  readonly lines: readonly string[]
}

function editsOf(base: readonly string[], changed: string): Edit[] {
  return diffIndices(base, changed.split('\n')).map(({ buffer1: [from, length], buffer2Content: lines }) => ({
    from,
    to: from + length,
    lines,
  }))
}

const isSameEdit = (one: Edit, other: Edit) =>
  one.from === other.from && one.to === other.to && one.lines.join('\n') === other.lines.join('\n')

/** Both add lines at one place, or one changes what the other has changed. */
const isClash = (first: Edit, second: Edit) =>
  second.from < first.to || (first.from === second.from && second.from === second.to)

/** The text with the changes of both, or null when they concern the same line. */
export function mergeTexts(base: string, one: string, other: string): string | null {
  const lines = base.split('\n')
  const changes = editsOf(lines, one)
  const others = editsOf(lines, other).filter((edit) => !changes.some((change) => isSameEdit(change, edit)))
  // Lines that were added stand before a changed one that begins there.
  const edits = [...changes, ...others].sort((first, second) => first.from - second.from || first.to - second.to)
  if (edits.some((edit, index) => index > 0 && isClash(edits[index - 1] ?? edit, edit))) return null
  for (const { from, to, lines: added } of edits.reverse()) lines.splice(from, to - from, ...added)
  return lines.join('\n')
}

/** Two letters of one word. In Chinese and Japanese each sign counts as a word. */
const WITHIN_WORD = /^(?:(?![\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}])[\p{L}\p{N}]){2}$/u

/** Whether the later text is the earlier one with something added at one place: “there” does not continue “here”. */
export function isContinuedBy(earlier: string, later: string): boolean {
  const [start, end] = [earlier.trim(), later.trim()]
  const added = end.length - start.length
  let place = 0
  while (place < start.length && start[place] === end[place]) place += 1
  if (place === start.length) return true
  if (added < 0 || !end.endsWith(start.slice(place))) return false
  // “an angry apple” can be “an apple” with “ngry a” or with “angry ” added.
  while (WITHIN_WORD.test(end.slice(place + added - 1, place + added + 1))) {
    if (place === 0 || start[place - 1] !== end[place - 1 + added]) return false
    place -= 1
  }
  return true
}

/** What becomes of a text that was written from the base, while the stored one changed. Null when the user has to say. */
export function joinTexts(base: string, written: string, stored: string): string | null {
  const isSame = (one: string, other: string) => one.trim() === other.trim()
  /** A save whose answer was lost left an earlier text there. A deletion is no such text. */
  const holds = (text: string, other: string) =>
    isSame(other, base) || isSame(other, text) || (isContinuedBy(other, text) && !isContinuedBy(other, base))
  if (holds(written, stored)) return written
  if (holds(stored, written)) return stored
  // Where nothing is left, there is nothing to choose from.
  return stored.trim() === '' ? written : mergeTexts(base, written, stored)
}

/** For the user to choose from. */
export const bothTexts = (written: string, stored: string): string => `${written.trim()}\n\n${stored.trim()}`.trim()

/**
 * How many of the lines that were changed or added since the base are in a text that comes from it. A line that only has
 * one of them inside can be somebody else's, so it never makes it "all".
 */
export function findChanges(text: string, base: string, changed: string): 'all' | 'some' | 'none' {
  const linesOf = (whole: string) => groupBy(whole.split('\n'), (line) => line)
  const [now, before] = [linesOf(text), linesOf(base)]
  const isLine = (line: string) => (now.get(line)?.length ?? 0) > (before.get(line)?.length ?? 0)
  const isPart = (line: string) => text.split(line).length > base.split(line).length
  const lines = editsOf(base.split('\n'), changed)
    .flatMap((edit) => edit.lines)
    .filter((line) => line.trim() !== '')
  if (lines.length > 0 && lines.every(isLine)) return 'all'
  return lines.some(isPart) ? 'some' : 'none'
}
