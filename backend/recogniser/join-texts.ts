/** A character of Chinese or Japanese, as which "。" and the "ー" of "コーヒー" count, too. */
export const CHINESE_OR_JAPANESE = String.raw`[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}]`
const SPACE_WITHIN = new RegExp(`(?<=${CHINESE_OR_JAPANESE}) (?=${CHINESE_OR_JAPANESE})`, 'gu')

/** Of a passage that ended where somebody paused in a sentence, but not that of "a.m.". */
const STOP_WITHIN = /(?<=[\p{L}\p{N}])(?<!\.\p{L})\.\n(?=\p{Ll})/gu

/** Passages as one text. Chinese and Japanese have no spaces between sentences. */
export function joinTexts(texts: readonly string[]): string {
  return texts.join('\n').replace(STOP_WITHIN, ' ').replaceAll('\n', ' ').replace(SPACE_WITHIN, '')
}
