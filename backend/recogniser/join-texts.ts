const WITHOUT_SPACES = String.raw`[\p{Script_Extensions=Han}\p{Script=Hiragana}\p{Script=Katakana}]`
const SPACE_WITHIN = new RegExp(`(?<=${WITHOUT_SPACES}) (?=${WITHOUT_SPACES})`, 'gu')

/** Passages as one text. Chinese and Japanese have no spaces between sentences. */
export function joinTexts(texts: readonly string[]): string {
  return texts.join(' ').replace(SPACE_WITHIN, '')
}
