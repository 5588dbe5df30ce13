const WIDE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu

/** Roughly, and rather too many: a Chinese character is about one, a word in another script a little more. */
export function countTokens(text: string): number {
  const wide = text.match(WIDE)?.length ?? 0
  return Math.ceil(wide * 1.1 + (text.length - wide) / 3.2)
}
