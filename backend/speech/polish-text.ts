import { CHINESE_OR_JAPANESE } from '../recogniser/join-texts'

const CHINESE_OR_JAPANESE_END = new RegExp(`${CHINESE_OR_JAPANESE}$`, 'u')
/** Heard in the pause before the key was let go. */
const LAST_COMMA = /[,，、]\s*$/u
/** Also before a closing quotation mark. Nothing ends with a colon or where somebody broke off. */
const SENTENCE_END = /[.!?。！？…:–—-][\s"”“»«’'」』]*$/u
/** Of a recogniser that writes none itself. Another one's "iPhone" and Italian "i" are as they should be. */
const HAS_CAPITALS = /\p{Lu}/u
const LONE_I = /(?<!\p{L})i(?!\p{L})/gu

/** Formats what was heard as a sentence. */
export function polishText(heard: string): string {
  const text = heard.replace(LAST_COMMA, '').trim()
  if (text === '') return ''
  const cased = HAS_CAPITALS.test(text) ? text : text.replace(LONE_I, 'I')
  const sentence = cased.replace(/^\p{L}(?!\p{Lu})/u, (letter) => letter.toUpperCase())
  if (SENTENCE_END.test(sentence)) return sentence
  return sentence + (CHINESE_OR_JAPANESE_END.test(sentence) ? '。' : '.')
}
