import { foldText } from '#shared/text/fold-text'
import { findCommon } from './is-same-speech'

/** Shorter words resemble too many others. */
const MIN_LETTERS = 7
const MAX_SLIPS = 2
/** "San Doval" may be "Sandoval". */
const MAX_PIECES = 3
const WORD = /([\p{L}\p{M}]+)/u
const ONLY_LETTERS = /^[\p{L}\p{M} -]+$/u
/** One or more words with a capital letter, as an English name has it. */
const NAME = /^\p{Lu}[\p{L}\p{M}]*(?:[ -]\p{Lu}[\p{L}\p{M}]*)*$/u

const escapePattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
const lettersOf = (text: string) => foldText(text).replace(/\P{L}/gu, '')

/** What is hardly heard apart in a name. */
const ALIKE: readonly (readonly [RegExp, string])[] = [
  [/x/g, 'ks'],
  [/c(?=[eiy])|z/g, 's'],
  [/[cgq]/g, 'k'],
  [/ph|v/g, 'f'],
  [/b/g, 'p'],
  [/d/g, 't'],
  [/m/g, 'n'],
  [/[aeiouhwy]/g, ''],
  [/(.)\1+/g, '$1'],
]

const soundOf = (letters: string) => ALIKE.reduce((text, [pattern, sound]) => text.replace(pattern, sound), letters)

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
  const long = new Map([...own].filter(([letters, word]) => letters.length >= MIN_LETTERS && ONLY_LETTERS.test(word)))
  if (long.size === 0) return heard

  function findMeant(said: string): string | undefined {
    const letters = lettersOf(said)
    // Known words were heard right, though perhaps in pieces: "Tom Linson".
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
      const meant = NAME.test(said) ? findMeant(said) : undefined
      if (meant !== undefined) parts.splice(first, length, meant)
    }
  }
  return parts.join('')
}

function countSlips(said: string, meant: string): number {
  // "Sandovals" and "Petrov" are no mishearings of "Sandoval" and "Petrova", and "Sadler" is not "Sanders".
  if (said.includes(meant) || meant.includes(said) || soundOf(said) !== soundOf(meant)) return Number.POSITIVE_INFINITY
  return Math.max(said.length, meant.length) - findCommon([...said], [...meant]).size
}
