import { splitWords } from '../words'
import { findFillers } from './fillers'

/** For slips that were corrected. */
const CHANGED_SHARE = 0.2

/**
 * Whether a text still says what was heard. A model may answer what it should correct, or carry it out. With
 * `isShortened`, fillers and repetitions may be missing.
 */
export function isSameSpeech(
  heard: string,
  written: string,
  isShortened = false,
  vocabulary: readonly string[] = [],
): boolean {
  const said = splitWords(heard)
  const words = splitWords(written)
  const changes = findChanges(said, words).filter((change) => !isOtherSpelling(change))
  // "20 mg" is no slip for "200 mg". But "3 euros 50" can become "3.50 euros".
  const hasSameNumbers = readNumbers(said) === readNumbers(words)
  if (!hasSameNumbers && changes.some(({ lost, added }) => [lost, added].every(isNumber))) return false
  const known = new Set(words)
  const isFiller = findFillers(said)
  const names = new Set(vocabulary.flatMap(splitWords))
  const countLost = ({ lost, added }: Change) => {
    const missing = lost.filter((word) => !(isShortened && (known.has(word) || isFiller(word)))).length
    // "Warfarin" is heard as "warfare in".
    const isName = added.length > 0 && added.every((word) => names.has(word))
    return isName && missing > 1 ? missing - 1 : missing
  }
  const sum = (count: (change: Change) => number) => changes.reduce((total, change) => total + count(change), 0)
  const maxChanged = Math.max(1, said.length * CHANGED_SHARE)
  return sum(({ added }) => added.length) <= maxChanged && sum(countLost) <= maxChanged
}

interface Change {
  readonly lost: readonly string[]
  readonly added: readonly string[]
}

/** "20", "20mg", "20 milligrams", "8 30" or "9 p.m", but not "5 euros 50" or "5 million". */
const NUMBER = /^\d[\d., ]*(?:[\p{L}.]{0,4}|(?:mill?i(?!on|ar)|mi[ck]ro|kilo)\p{L}+)$/u
const isNumber = (words: readonly string[]) => NUMBER.test(words.join(' '))

/** "8 30" for "8:30", "08.30" and "8 Uhr 30", "9" for "9th" and "9:00", and "2000" for "2,000". But "2 5" for "2.5". */
const readNumbers = (words: readonly string[]) =>
  words
    .join(' ')
    .replace(/(?<![\d.,])0(?=\d(?!\d))|[., ]00(?!\d)/g, '')
    .replace(/[., ](?=\d{3}(?!\d))/g, '')
    .match(/\d+/g)
    ?.join(' ')

const isOtherSpelling = ({ lost, added }: Change) =>
  lost.join('') === added.join('') || ([lost, added].every(isNumber) && readNumbers(lost) === readNumbers(added))

/** What differs between the words that both have in the same order. */
function findChanges(said: readonly string[], words: readonly string[]): Change[] {
  const lengths = Array.from({ length: said.length + 1 }, () => new Uint16Array(words.length + 1))
  const at = (row: number, column: number) => lengths[row]?.[column] ?? 0
  for (let row = said.length - 1; row >= 0; row -= 1) {
    for (let column = words.length - 1; column >= 0; column -= 1) {
      const isCommon = said[row] === words[column]
      const length = isCommon ? at(row + 1, column + 1) + 1 : Math.max(at(row + 1, column), at(row, column + 1))
      ;(lengths[row] as Uint16Array)[column] = length
    }
  }
  const changes: Change[] = []
  let [lostFrom, addedFrom] = [0, 0]
  for (let row = 0, column = 0; row < said.length && column < words.length; ) {
    if (said[row] === words[column]) {
      changes.push({ lost: said.slice(lostFrom, row), added: words.slice(addedFrom, column) })
      row += 1
      column += 1
      lostFrom = row
      addedFrom = column
    } else if (at(row + 1, column) >= at(row, column + 1)) row += 1
    else column += 1
  }
  return [...changes, { lost: said.slice(lostFrom), added: words.slice(addedFrom) }]
}
