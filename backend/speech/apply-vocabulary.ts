import { foldText } from '#shared/text/fold-text'
import { findCommon } from './is-same-speech'

/** Shorter words resemble too many others. */
const MIN_LETTERS = 7
const MAX_SLIPS = 2
/** "San Doval" may be "Sandoval". */
const MAX_PIECES = 3
const LETTERS = String.raw`[\p{L}\p{M}]+`
const WORD = new RegExp(`(${LETTERS})`, 'u')
const WORDS = new RegExp(`^${LETTERS}(?:[ -]${LETTERS})*$`, 'u')

const escapePattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
const lettersOf = (text: string) => foldText(text).replace(/\P{L}/gu, '')

/** Spells words as the user's vocabulary does. The recogniser cannot learn them, and writes an unknown one as it sounds. */
export function applyVocabulary(
  heard: string,
  vocabulary: readonly string[],
  knowsWord: (word: string) => boolean,
): string {
  return vocabulary.reduce(
    (text, word) => {
      const pattern = new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(word)}(?![\\p{L}\\p{N}])`, 'giu')
      return text.replace(pattern, () => word)
    },
    correctMishearings(heard, vocabulary, knowsWord),
  )
}

function correctMishearings(heard: string, vocabulary: readonly string[], knowsWord: (word: string) => boolean) {
  const own = new Map(vocabulary.map((word) => [lettersOf(word), word]))
  // A word that the recogniser knows needs no help: "check out" is then not "Checkout".
  const isOftenMisheard = (word: string) => WORDS.test(word) && !knowsWord(word)
  const long = new Map([...own].filter(([letters, word]) => letters.length >= MIN_LETTERS && isOftenMisheard(word)))
  if (long.size === 0) return heard

  function findMeant(said: string): string | undefined {
    const letters = lettersOf(said)
    // Known words were heard right, though perhaps in pieces: "bright water".
    const isKnown = said.split(/[ -]/).every((word) => own.has(lettersOf(word)) || knowsWord(word))
    if (isKnown || long.has(letters)) return long.get(letters)
    const likely = [...long].map(([each, word]) => ({ word, slips: countSlips(letters, each) }))
    return likely.filter(({ slips }) => slips <= MAX_SLIPS).sort((one, other) => one.slips - other.slips)[0]?.word
  }

  // Every second part is a word. Single ones come first, so that no neighbour is taken for a piece of one.
  const parts = heard.split(WORD)
  for (let length = 1; length < 2 * MAX_PIECES; length += 2) {
    for (let first = 1; first + length < parts.length; first += 2) {
      const said = parts.slice(first, first + length).join('')
      const meant = WORDS.test(said) ? findMeant(said) : undefined
      if (meant !== undefined) parts.splice(first, length, meant)
    }
  }
  return parts.join('')
}

function countSlips(said: string, meant: string): number {
  const [length, other] = [Math.max(said.length, meant.length), Math.min(said.length, meant.length)]
  // "Sandovals" and "Petrov" are no mishearings of "Sandoval" and "Petrova".
  if (length - other > MAX_SLIPS || said.includes(meant) || meant.includes(said)) return Number.POSITIVE_INFINITY
  const slips = length - findCommon([...said], [...meant]).size
  // Another first letter mostly begins another word.
  return said[0] === meant[0] ? slips : slips * 2
}
