import { splitWords } from '../words'

export interface Sentence {
  readonly start: number
  readonly end: number
  readonly text: string
}

/** When a word was said within its sentence is only guessed. */
const GUESS_MS = 700
/** The recogniser understands less of an echo. More other words than this may be the user's. */
const MAX_MISHEARD_WORDS = 2
const MIN_SHARE = 0.6
/** Fewer words may be an answer that repeats them, unless they are said at the same time. */
const MIN_WORDS = 4
const DELAY_MS = 500
/** Headphones may be put on or run out during a call. */
const NEAR_MS = 60_000

/** A transcript is read often while it grows. */
const knownWords = new WeakMap<Sentence, string[]>()

function wordsOf(sentence: Sentence): string[] {
  const words = knownWords.get(sentence) ?? splitWords(sentence.text)
  knownWords.set(sentence, words)
  return words
}

/** Whether the microphone heard only what the others in a call said just then, as it does without headphones. */
export function isEcho(sentence: Sentence, heard: readonly Sentence[], played: readonly Sentence[]): boolean {
  const { start, end } = sentence
  // An answer may repeat the words, too, but goes on when they have ended.
  if (end - start - speechMsBetween(start, end, played) > DELAY_MS) return false
  const words = wordsOf(sentence)
  const common = countCommonWords(words, wordsBetween(start - GUESS_MS, end + GUESS_MS, played))
  if (common < words.length * MIN_SHARE || words.length - common > MAX_MISHEARD_WORDS) return false
  const isAtOnce = (other: Sentence) => Math.max(Math.abs(other.start - start), Math.abs(other.end - end)) <= DELAY_MS
  return (words.length >= MIN_WORDS || played.some(isAtOnce)) && hearsOthers(sentence, heard, played)
}

/** Whether the microphone hears most sentences of the others around this one. */
function hearsOthers(sentence: Sentence, heard: readonly Sentence[], played: readonly Sentence[]): boolean {
  const isNear = ({ start, end }: Sentence) => start < sentence.end + NEAR_MS && end > sentence.start - NEAR_MS
  const [heardNear, playedNear] = [heard.filter(isNear), played.filter(isNear)]
  const isHeard = ({ start, end }: Sentence) => speechMsBetween(start, end, heardNear) > (end - start) / 2
  return playedNear.filter(isHeard).length > playedNear.length / 2
}

function speechMsBetween(fromMs: number, toMs: number, sentences: readonly Sentence[]): number {
  const overlapOf = ({ start, end }: Sentence) => Math.max(0, Math.min(end, toMs) - Math.max(start, fromMs))
  return sentences.reduce((sum, sentence) => sum + overlapOf(sentence), 0)
}

function wordsBetween(fromMs: number, toMs: number, sentences: readonly Sentence[]): string[] {
  return sentences
    .filter(({ start, end }) => start < toMs && end > fromMs)
    .flatMap((sentence) => {
      const { start, end } = sentence
      const words = wordsOf(sentence)
      const timeOf = (index: number) => start + ((index + 0.5) / words.length) * (end - start)
      return words.filter((_, index) => timeOf(index) > fromMs && timeOf(index) < toMs)
    })
}

/** How many words both texts have in the same order. */
function countCommonWords(words: readonly string[], others: readonly string[]): number {
  let counts = others.map(() => 0)
  for (const word of words) {
    const before = counts
    counts = []
    for (const [index, other] of others.entries()) {
      const longest = Math.max(before[index] ?? 0, counts[index - 1] ?? 0)
      counts.push(word === other ? (before[index - 1] ?? 0) + 1 : longest)
    }
  }
  return counts.at(-1) ?? 0
}
