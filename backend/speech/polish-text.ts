import type { PolishLevel } from '#shared/backend-api/sentence-polish'
import { CHINESE_OR_JAPANESE } from '../recogniser/join-texts'
import { isEnglish } from './fillers'

/** Sounds that no language has as words, and what is said by the way. "Do you know" is no filler. */
const FILLERS = /(?<![\p{L}'])(?:umm+|uh+|erm|hmm+)(?![\p{L}'])[,\s]*|(?<=(?:^|[,.!?])\s*)(?:you know|i mean),\s*/giu
/** "Er kommt um acht" has none of them. */
const ENGLISH_FILLERS = /(?<![\p{L}'])(?:um|er)(?![\p{L}'])[,\s]*/giu
const CHINESE_OR_JAPANESE_END = new RegExp(`${CHINESE_OR_JAPANESE}$`, 'u')
/** Left by a filler word, or heard in the pause before the key was let go. */
const LAST_COMMA = /[,，、]\s*(?=[.!?。！？…]|$)/gu
/** Also before a closing quotation mark. Nothing ends with a colon or where somebody broke off. */
const SENTENCE_END = /[.!?。！？…:–—-][\s"”“»«’'」』]*$/u
/** Of a recogniser that writes none itself. Another one's "iPhone" and Italian "i" are as they should be. */
const HAS_CAPITALS = /\p{Lu}/u
const LONE_I = /(?<!\p{L})i(?!\p{L})/gu

function removeFillers(text: string): string {
  return (isEnglish(text) ? text.replace(ENGLISH_FILLERS, '') : text).replace(FILLERS, '')
}

/** `none` keeps the text, `basic` formats it as a sentence, `deep` also removes filler words. */
export function polishText(heard: string, level: PolishLevel): string {
  if (level === 'none') return heard
  const text = (level === 'deep' ? removeFillers(heard) : heard).replace(LAST_COMMA, '').trim()
  if (text === '') return ''
  const cased = HAS_CAPITALS.test(text) ? text : text.replace(LONE_I, 'I')
  const sentence = cased.replace(/^\p{L}(?!\p{Lu})/u, (letter) => letter.toUpperCase())
  if (SENTENCE_END.test(sentence)) return sentence
  return sentence + (CHINESE_OR_JAPANESE_END.test(sentence) ? '。' : '.')
}
