import type { OwnFocus } from '../ports/text-services'

/** A letter or digit, except in scripts that put no spaces between words. */
const SPACED_LETTER = '(?![\\p{sc=Han}\\p{sc=Hira}\\p{sc=Kana}\\p{sc=Thai}])[\\p{L}\\p{N}]'
const STARTS_WITH_WORD = new RegExp(`^${SPACED_LETTER}`, 'u')
const ENDS_WITH_WORD = new RegExp(`(?:${SPACED_LETTER}|[.,;:!?…)”»])["“]?$`, 'u')
const IS_IN_SENTENCE = /[\p{L}\p{N},;][ \t\u{a0}]*$/u
const GOES_ON = /^[ \t\u{a0}]*[\p{Ll}.,;:!?)]/u
/** Not that of "a.m.". */
const FULL_STOP = /(?<=[\p{L}\p{N}])(?<!\.\p{L})\.(?=\s*$)/u
const CAPITALISED_WORD = /^(\p{Lu}\p{Ll}*)(?![\p{L}\p{N}'’-])(?: (\p{Ll}))?/u

const setOf = (words: string) => new Set(words.split(/\s+/))

/** Every other word may be a name or a German noun, which keeps the capital letter that it was recognised with. */
const COMMON_WORDS = setOf(
  `and or but because if when while that which where what how to in on at for from with without of by about into than
  after before until since during as also only just there here today tomorrow
  even every each all both very simply still again always never maybe perhaps although though unless whether who whose
  through over under between against like such
  is are was were have he she it we they you my your his our their this these so then not some
  und oder aber weil dass wenn ob ein eine einen einem einer im am an auf mit von vom zu zum zur für bei nach aus über
  ich du er es wir nicht auch noch ist sind war mein dein kein keine
  et ou mais parce que qui dans sur avec pour je nous vous est sont en au ce cette ces un une pas
  il ils elles à si quand demain
  pero porque con por para se no mas em com um uma não eu ele`,
)
/** As in "L'ascenseur" and "Qu'il", but not in "L'Oréal" or "I'm". */
const ELIDED_WORD = /^(?:[CDJLMNST]|Qu|Jusqu|Lorsqu|Puisqu)(?=['’]\p{Ll})/u
/** Names begin with them, too, such as "The Hague". Their next word has a capital letter. */
const ARTICLES = setOf(
  'the a an as der die das den dem le la les de du des elle el los las del al y o e os do da dos das',
)

function lowerFirstWord(text: string): string {
  if (ELIDED_WORD.test(text)) return text.charAt(0).toLowerCase() + text.slice(1)
  const [, word = '', nextLetter] = CAPITALISED_WORD.exec(text) ?? []
  const lower = word.toLowerCase()
  const isCommon = COMMON_WORDS.has(lower) || (ARTICLES.has(lower) && nextLetter !== undefined)
  return isCommon ? lower + text.slice(word.length) : text
}

/** Dictated text as it fits between what stands before and after the caret, also within a sentence. */
export function joinDictation(text: string, { textBefore, textAfter }: Exclude<OwnFocus, string | null>): string {
  let joined = IS_IN_SENTENCE.test(textBefore) ? lowerFirstWord(text) : text
  if (GOES_ON.test(textAfter)) joined = joined.replace(FULL_STOP, '')
  if (/^[ \t\u{a0}.,;:!?)]/u.test(textAfter)) joined = joined.trimEnd()
  if (ENDS_WITH_WORD.test(joined) && STARTS_WITH_WORD.test(textAfter)) joined += ' '
  return ENDS_WITH_WORD.test(textBefore) && STARTS_WITH_WORD.test(joined) ? ` ${joined}` : joined
}
