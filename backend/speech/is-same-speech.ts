import { splitWords } from '../words'
import { findFillers } from './fillers'

/** For slips that were corrected. */
const CHANGED_SHARE = 0.2

/**
 * Whether a text still says what was heard. A model may answer what it should correct, or carry it out. With
 * `isShortened`, fillers and repetitions may be missing.
 */
export function isSameSpeech(heard: string, written: string, isShortened = false): boolean {
  const said = splitWords(heard)
  const words = splitWords(written)
  const kept = findCommon(said, words)
  const known = new Set(words)
  const isFiller = findFillers(said)
  const lost = said.filter((word, index) => !kept.has(index) && !(isShortened && (known.has(word) || isFiller(word))))
  const maxChanged = Math.max(1, said.length * CHANGED_SHARE)
  return words.length - kept.size <= maxChanged && lost.length <= maxChanged
}

/** The longest common sequence, as positions in `said`. */
function findCommon(said: readonly string[], words: readonly string[]): Set<number> {
  const lengths = Array.from({ length: said.length + 1 }, () => new Uint16Array(words.length + 1))
  const at = (row: number, column: number) => lengths[row]?.[column] ?? 0
  for (let row = said.length - 1; row >= 0; row -= 1) {
    for (let column = words.length - 1; column >= 0; column -= 1) {
      const isCommon = said[row] === words[column]
      const length = isCommon ? at(row + 1, column + 1) + 1 : Math.max(at(row + 1, column), at(row, column + 1))
      ;(lengths[row] as Uint16Array)[column] = length
    }
  }
  const kept = new Set<number>()
  for (let row = 0, column = 0; row < said.length && column < words.length; ) {
    if (said[row] === words[column]) {
      kept.add(row)
      row += 1
      column += 1
    } else if (at(row + 1, column) >= at(row, column + 1)) row += 1
    else column += 1
  }
  return kept
}
