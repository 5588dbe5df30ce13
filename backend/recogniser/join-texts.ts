/** A character of Chinese or Japanese, as which "。" and the "ー" of "コーヒー" count, too. */
export const CHINESE_OR_JAPANESE = String.raw`[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}]`
const SPACE_WITHIN = new RegExp(`(?<=${CHINESE_OR_JAPANESE}) (?=${CHINESE_OR_JAPANESE})`, 'gu')

/** Passages as one text. Chinese and Japanese have no spaces between sentences. */
export function joinTexts(texts: readonly string[]): string {
  return texts.join(' ').replace(SPACE_WITHIN, '')
}
