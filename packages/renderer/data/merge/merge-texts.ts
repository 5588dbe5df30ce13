interface Edit {
  readonly from: number
  readonly to: number
  readonly text: string
}

const isInsertion = ({ from, to }: Edit) => from === to

/** What was changed, as one edit of whole lines of the base. */
function editOf(base: string, changed: string): Edit {
  const shorter = Math.min(base.length, changed.length)
  let start = 0
  while (start < shorter && base[start] === changed[start]) start += 1
  let end = 0
  while (end < shorter - start && base.at(-1 - end) === changed.at(-1 - end)) end += 1
  const edit = { from: start, to: base.length - end, text: changed.slice(start, changed.length - end) }

  const lineStart = base.lastIndexOf('\n', edit.from - 1) + 1
  const lineEnd = base.indexOf('\n', edit.to)
  const [from, to] = [edit.from === 0 ? 0 : lineStart, lineEnd < 0 ? base.length : lineEnd]
  const addsLines = (edit.from === to && edit.text.startsWith('\n')) || (edit.to === from && edit.text.endsWith('\n'))
  if (isInsertion(edit) && addsLines) return edit
  return { from, to, text: base.slice(from, edit.from) + edit.text + base.slice(edit.to, to) }
}

/** Whether the second edit lies behind the first. New lines can also follow or precede a changed one. */
function isBehind(first: Edit, second: Edit): boolean {
  if (first.to !== second.from || isInsertion(first) === isInsertion(second)) return first.to < second.from
  return isInsertion(second) ? second.text.startsWith('\n') : first.text.endsWith('\n')
}

/** The text with both changes, or null when they concern the same line. */
export function mergeTexts(base: string, one: string, other: string): string | null {
  const edits = [editOf(base, one), editOf(base, other)] as const
  const [first, second] = isBehind(...edits) ? edits : [edits[1], edits[0]]
  if (!isBehind(first, second)) return null
  return (
    base.slice(0, first.from) + first.text + base.slice(first.to, second.from) + second.text + base.slice(second.to)
  )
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

/** Whether a text that comes from the base has one of the lines that were changed or added. */
export function mayHoldChange(text: string, base: string, changed: string): boolean {
  const countIn = (whole: string, line: string) => whole.split(line).length
  const lines = editOf(base, changed).text.split('\n')
  return lines.some((line) => line.trim() !== '' && countIn(text, line) > countIn(base, line))
}
