import { foldText } from '#shared/text/fold-text'
import { splitWords } from '../words'

interface Language {
  /** Common words that the other languages here do not have. */
  readonly told: ReadonlySet<string>
  /** Said by the way. In another language they may be what a sentence is about, like "er" and "um" in German. */
  readonly fillers: ReadonlySet<string>
}

const setOf = (words: string) => new Set(words.split(/\s+/).map(foldText))

/** Sounds that none of the languages has as words. */
const SOUNDS = setOf(
  'umm uhm uh erm hmm hm äh ähm öh euh heu 嗯 呃 啊 那个 那個 就是 然后 然後 えーと えっと あの その まあ',
)

const ENGLISH: Language = {
  told: setOf('the and you we that this is are my of to'),
  fillers: setOf('um er well so like you know i mean actually basically right okay ok'),
}
const LANGUAGES: readonly Language[] = [
  ENGLISH,
  {
    told: setOf('der das den dem ein eine ist und ich zu mit nicht wir'),
    fillers: setOf('also halt eben naja quasi sozusagen so'),
  },
  { told: setOf('les une est et je dans avec'), fillers: setOf('ben bah bon alors enfin donc voilà') },
  { told: setOf('el los las una y con pero'), fillers: setOf('eh em este pues bueno o sea') },
  { told: setOf('não uma com os ele você'), fillers: setOf('é né tipo então bem') },
]

/** Undefined when the words are of several languages, or of none. */
function tellLanguage(words: readonly string[]): Language | undefined {
  const [language, other] = LANGUAGES.filter(({ told }) => words.some((word) => told.has(word)))
  return other === undefined ? language : undefined
}

export const isEnglish = (text: string): boolean => tellLanguage(splitWords(text)) === ENGLISH

/** Whether a word of such a text may be left out. */
export function findFillers(words: readonly string[]): (word: string) => boolean {
  const fillers = tellLanguage(words)?.fillers
  return (word) => SOUNDS.has(word) || fillers?.has(word) === true
}
