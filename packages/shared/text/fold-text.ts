/** Signs over letters. Those of Japanese are not among them: they make another letter. */
const ACCENTS = /[\u0300-\u036f]/g

/** Where a line may end or not. Many pages have them in their long words. */
const LINE_HINTS = /[\u00ad\u200b\u2060\ufeff]/g

/** Signs that Unicode does not take apart, as people type them on a keyboard without them. */
const SPELLINGS: Readonly<Record<string, string>> = {
  ...{ ß: 'ss', æ: 'ae', œ: 'oe', ø: 'o', ł: 'l', đ: 'd', ı: 'i' },
  ...{ '’': "'", '‐': '-' },
  // "Taipei" is written with either.
  臺: '台',
}
const SPELLED_LETTERS = new RegExp(`[${Object.keys(SPELLINGS).join('')}]`, 'g')

/**
 * How texts are compared in a search: without capital letters, accents and full-width forms, and "l’œuf" as "l'oeuf". The
 * index of the notes holds such texts: it needs a new version whenever this changes.
 */
export function foldText(text: string): string {
  if (/^[\0-\x7f]*$/.test(text)) return text.toLowerCase()
  const plain = text.normalize('NFKD').replace(ACCENTS, '').replace(LINE_HINTS, '').normalize('NFKC').toLowerCase()
  return plain.replace(SPELLED_LETTERS, (letter) => SPELLINGS[letter] ?? letter)
}

/** The second form is that of file names from a Mac. */
const UMLAUT = /[äöü]|[aou]\u0308/i

/** A folded text in which words can be looked for. Those with an umlaut follow again as German spells them without one. */
export function toSearchedText(text: string): string {
  const folded = foldText(text)
  if (!UMLAUT.test(text)) return folded
  const umlauts = text.split(/\s+/).filter((word) => UMLAUT.test(word))
  return `${folded}\n${foldText(umlauts.join('\n').replace(new RegExp(UMLAUT, 'gi'), '$&e'))}`
}

/** The folded words to look for in folded texts, where `toSearchedText` has found "mueller": it stands there as "muller". */
export const asFolded = (words: readonly string[]): string[] =>
  words.flatMap((word) => [word, word.replace(/([aou])e/g, '$1')])

/** How much of a text its first folded characters stand for. Folding makes some letters longer, as "ß". */
export function unfoldedLength(text: string, length: number): number {
  let [low, high] = [0, text.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (foldText(text.slice(0, middle)).length < length) low = middle + 1
    else high = middle
  }
  return low
}

/** What stands behind a word in a sentence. A dictated query is one, and ends with a full stop. */
const LAST_MARKS = /(?<=[\p{L}\p{N}])[.,;:!?。、]+$/u

const withoutLastMarks = (text: string) => text.replace(LAST_MARKS, '')

/** A query as one phrase to look for in folded texts. */
export const foldQuery = (query: string) => withoutLastMarks(foldText(query).trim())

export const queryWords = (query: string) => (foldQuery(query).match(/\S+/g) ?? []).map(withoutLastMarks)

/** Whether every word of the query occurs in the text. */
export function matchesQuery(text: string, query: string): boolean {
  const words = queryWords(query)
  if (words.length === 0) return true
  const searched = toSearchedText(text)
  return words.every((word) => searched.includes(word))
}
