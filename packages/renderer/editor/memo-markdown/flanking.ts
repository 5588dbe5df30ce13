/** East Asian characters, as ranges of code points. */
export const CJK_CHARACTER_RANGES =
  `1100-11FF 20A9 2329-232A 2630-2637 268A-268F 2E80-2E99 2E9B-2EF3 2F00-2FD5 2FF0-303E
  3041-3096 3099-30FF 3105-312F 3131-318E 3190-31E5 31EF-321E 3220-3247 3250-A48C A490-A4C6 A960-A97C AC00-D7A3
  D7B0-D7C6 D7CB-D7FB F900-FAFF FE10-FE19 FE30-FE52 FE54-FE66 FE68-FE6B FF01-FFBE FFC2-FFC7 FFCA-FFCF FFD2-FFD7
  FFDA-FFDC FFE0-FFE6 FFE8-FFEE 16FE0-16FE4 16FF0-16FF6 17000-18CD5 18CFF-18D1E 18D80-18DF2 1AFF0-1AFF3 1AFF5-1AFFB
  1AFFD-1AFFE 1B000-1B122 1B132 1B150-1B152 1B155 1B164-1B167 1B170-1B2FB 1D300-1D356 1D360-1D376 1F200 1F202
  1F210-1F219 1F21B-1F22E 1F230-1F231 1F237 1F23B 1F240-1F248 1F260-1F265 20000-3FFFD`.split(/\s+/)

const CJK = new RegExp(`[${CJK_CHARACTER_RANGES.map((range) => range.replace(/\w+/g, '\\u{$&}')).join('')}]`, 'u')
const LETTER = /[\p{L}\p{N}]/u
const PUNCTUATION = /[\p{P}\p{S}]/u
const SPACE = /\s/

/** Whether a word goes on past a sign, from the text inside it to the text outside. East Asian words have no such border. */
export const goesOnPastSign = (inside = '', outside = '') => LETTER.test(outside) && !CJK.test(inside + outside)

/**
 * Whether the delimiter run `text[start, end)` may open and close emphasis. These are the usual flanking rules, except
 * next to East Asian text: it has no spaces, so there punctuation does not stop a delimiter.
 */
export function classifyDelimiterRun(
  text: string,
  start: number,
  end: number,
): { canOpen: boolean; canClose: boolean } {
  // A variation selector belongs to the character before it.
  const before =
    [...text.slice(Math.max(0, start - 4), start)].findLast((character) => !/\p{VS}/u.test(character)) ?? ' '
  const [after = ' '] = text.slice(end, end + 2)
  const isUnderscore = text[start] === '_'
  // This selector makes a quotation mark full-width.
  const nearWideQuote = text[start - 1] === '\uFE01' || text[end + 1] === '\uFE01'
  const nearCjk = !isUnderscore && (CJK.test(before) || CJK.test(after) || nearWideQuote)
  const flanks = (inside: string, outside: string) =>
    !SPACE.test(inside) && (nearCjk || !PUNCTUATION.test(inside) || SPACE.test(outside) || PUNCTUATION.test(outside))

  const left = flanks(after, before)
  const right = flanks(before, after)
  if (!isUnderscore) return { canOpen: left, canClose: right }
  return {
    canOpen: left && (!right || PUNCTUATION.test(before)),
    canClose: right && (!left || PUNCTUATION.test(after)),
  }
}
