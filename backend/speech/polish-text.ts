import type { PolishLevel } from '#shared/backend-api/sentence-polish'
import { CHINESE_OR_JAPANESE } from '../recogniser/join-texts'

const FILLERS = /(?<![\p{L}'])(?:um+|uh+|erm?|hmm+|you know|i mean)(?![\p{L}'])[,\s]*/giu
const CHINESE_OR_JAPANESE_END = new RegExp(`${CHINESE_OR_JAPANESE}$`, 'u')
/** Left by a filler word, or heard in the pause before the key was let go. */
const LAST_COMMA = /[,，、]\s*(?=[.!?。！？…]|$)/gu
const SENTENCE_END = /[.!?。！？…]$/u

/** `none` keeps the text, `basic` formats it as a sentence, `deep` also removes filler words. */
export function polishText(heard: string, level: PolishLevel): string {
  if (level === 'none') return heard
  const text = (level === 'deep' ? heard.replace(FILLERS, '') : heard).replace(LAST_COMMA, '').trim()
  if (text === '') return ''
  const sentence = text.replace(/^\p{L}/u, (letter) => letter.toUpperCase()).replace(/\bi\b/g, 'I')
  if (SENTENCE_END.test(sentence)) return sentence
  return sentence + (CHINESE_OR_JAPANESE_END.test(sentence) ? '。' : '.')
}
