import { foldText } from '#shared/text/fold-text'

interface Language {
  /** Common words that the other languages here do not have. */
  readonly told: ReadonlySet<string>
  /** Said by the way. In another language they may be what a sentence is about, like "er" and "um" in German. */
  readonly fillers: readonly string[]
}

const setOf = (words: string) => new Set(words.split(' ').map(foldText))
const phrasesOf = (phrases: string) => phrases.split(', ').map(foldText)

/** Sounds that none of the languages has as words. */
const SOUNDS = phrasesOf(
  'umm, uhm, uh, erm, hmm, hm, äh, ähm, öh, euh, heu, 嗯, 呃, 啊, 那 个, 那 個, 就 是, 然 后, 然 後, え ー と, え っ と, あ の, そ の, ま あ',
)

const LANGUAGES: readonly Language[] = [
  {
    told: setOf('the and you we that this is are my of to'),
    fillers: phrasesOf('um, er, well, so, like, you know, i mean, actually, basically, okay, ok'),
  },
  {
    told: setOf('der das den dem ein eine ist und ich zu mit nicht wir'),
    fillers: phrasesOf('also, halt, eben, naja, quasi, sozusagen, so'),
  },
  { told: setOf('les une est et je dans avec'), fillers: phrasesOf('ben, bah, bon, alors, enfin, donc, voilà') },
  { told: setOf('el los las una y con pero'), fillers: phrasesOf('eh, em, pues, bueno, o sea') },
  { told: setOf('não uma com os ele você'), fillers: phrasesOf('né, tipo, então, bem') },
]

/** Undefined when the words are of several languages, or of none. */
function tellLanguage(words: readonly string[]): Language | undefined {
  const [language, other] = LANGUAGES.filter(({ told }) => words.some((word) => told.has(word)))
  return other === undefined ? language : undefined
}

/** In a repetition, as "we should we should". */
const MAX_REPEATED_WORDS = 3

/** Which words say nothing: fillers in the speaker's language, and what is said again at once. Numbers always count. */
export function findSpareWords(words: readonly string[]): Set<number> {
  const said = words.map(foldText)
  const spare = new Set<number>()
  for (const filler of [...SOUNDS, ...(tellLanguage(said)?.fillers ?? [])]) {
    const { length } = filler.split(' ')
    for (const at of said.keys()) {
      if (said.slice(at, at + length).join(' ') === filler)
        for (let word = 0; word < length; word += 1) spare.add(at + word)
    }
  }
  const rest = [...said.keys()].filter((at) => !spare.has(at))
  const textAt = (from: number, to: number) =>
    rest
      .slice(from, to)
      .map((at) => said[at])
      .join(' ')
  for (let length = 1; length <= MAX_REPEATED_WORDS; length += 1) {
    for (let from = 0; from + 2 * length <= rest.length; from += 1) {
      const text = textAt(from, from + length)
      if (text !== textAt(from + length, from + 2 * length) || /\p{N}/u.test(text)) continue
      for (const at of rest.slice(from, from + length)) spare.add(at)
    }
  }
  return spare
}
