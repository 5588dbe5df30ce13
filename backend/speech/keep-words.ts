import { diffIndices } from 'node-diff3'
import { WIDE } from '../words'
import { findSpareWords } from './fillers'

/** What is read aloud, and what code is made of. Anything else is a sign beside the words. */
const LETTER = String.raw`(?!${WIDE})[\p{L}\p{M}\p{N}\p{S}\p{Pc}#%&*@/\\[\]{}]`
/** Each wide character counts as one. With the signs that belong to it, as in "-5", "2.5", "it's" and "main.ts". */
const WORD = new RegExp(`${WIDE}|-*(?:${LETTER})(?:[.,:'’-]*${LETTER})*`, 'gu')
const SIGN_BETWEEN_LETTERS = /(?<=\p{L})['’-]+(?=\p{L})/gu
/** In a name of the vocabulary, so many letters may have been heard as others. */
const MISHEARD_SHARE = 1 / 3
const MIN_MISHEARD_LETTERS = 5

interface CorrectionOptions {
  /** Fillers and repetitions may be missing. */
  readonly isShortened: boolean
  /** Words that may stand where something like them was heard. */
  readonly vocabulary: readonly string[]
}

interface Word {
  readonly text: string
  readonly start: number
  readonly end: number
}

function findWords(text: string, isShortened: boolean): Word[] {
  const words = [...text.matchAll(WORD)].map(({ 0: word, index }) => ({
    text: word.normalize('NFC').toLowerCase().replace(SIGN_BETWEEN_LETTERS, ''),
    start: index,
    end: index + word.length,
  }))
  if (!isShortened) return words
  const spare = findSpareWords(words.map((word) => word.text))
  return words.filter((_, index) => !spare.has(index))
}

/** "any one" is "anyone", but "2 5" is not "25". */
const spell = (words: readonly string[]) => words.join(' ').replace(/(?<!\p{N}) | (?!\p{N})/gu, '')

/** How many words, or letters, are missing, added or others. */
const countChanges = (changes: ReturnType<typeof diffIndices<string>>) =>
  changes.reduce((sum, { buffer1, buffer2 }) => sum + Math.max(buffer1[1], buffer2[1]), 0)

/**
 * A model's correction of what was heard, with the words as they were heard: a correction changes signs and capitals
 * alone. Where a word differs, is missing or was added, the speech stays, and the rest of the correction holds. Null when
 * it says something else altogether.
 */
export function keepWords(heard: string, written: string, { isShortened, vocabulary }: CorrectionOptions) {
  const [said, words] = [heard, written].map((text) => findWords(text, isShortened)) as [Word[], Word[]]
  const textsOf = (all: readonly Word[]) => all.map(({ text }) => text)
  const names = new Set(
    vocabulary.flatMap((name) => {
      const parts = textsOf(findWords(name, false))
      return [spell(parts), ...parts]
    }),
  )

  function isSame(heardAs: string, writtenAs: string): boolean {
    if (heardAs === writtenAs) return true
    const { length } = [...writtenAs]
    return (
      names.has(writtenAs) &&
      length >= MIN_MISHEARD_LETTERS &&
      countChanges(diffIndices([...heardAs], [...writtenAs])) <= length * MISHEARD_SHARE
    )
  }

  const refused = diffIndices(textsOf(said), textsOf(words)).filter(
    ({ buffer1Content: lost, buffer2Content: added }) => !isSame(spell(lost), spell(added)),
  )
  if (countChanges(refused) > said.length / 2) return null

  let text = ''
  let writtenUntil = 0
  for (const { buffer1, buffer2 } of refused) {
    const [from, lost] = buffer1
    const [at, added] = buffer2
    // The word behind one that is missing or was added may begin a sentence in the correction only.
    const behind = lost > 0 && added > 0 ? -1 : 0
    text += written.slice(writtenUntil, words[at - 1]?.end ?? 0)
    text += heard.slice(said[from - 1]?.end ?? 0, said[from + lost + behind]?.end)
    writtenUntil = words[at + added + behind]?.end ?? written.length
  }
  const [first] = refused
  const isIntroduced = first?.buffer1[0] === 0 && first.buffer1[1] === 0
  if (!isIntroduced || writtenUntil === written.length) return text + written.slice(writtenUntil)
  // Whoever introduces a text may also quote it.
  return text + written.slice(writtenUntil, words.at(-1)?.end) + heard.slice(said.at(-1)?.end)
}
