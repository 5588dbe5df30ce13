import { foldText } from '#shared/text/fold-text'

/** Above 0 when the text holds the query. A whole match beats a beginning, a word's beginning and a middle, in this order. */
export function scoreQueryMatch(text: string, query: string): number {
  const haystack = foldText(text)
  const needle = foldText(query.trim())
  const index = needle === '' ? -1 : haystack.indexOf(needle)
  // ":-D" is a smiley and ":30" a time, not the middle of a name.
  if (index < 0 || (index > 0 && !/^\p{L}/u.test(needle))) return 0
  const coverage = needle.length / haystack.length
  if (index === 0) return (coverage === 1 ? 90 : 70) + coverage
  return (/[\s_-]/.test(haystack.charAt(index - 1)) ? 50 : 20) + coverage
}

const KEYWORD_WEIGHT = 0.8

interface SearchTexts {
  names: readonly string[]
  keywords: readonly string[]
}

/** The items that match, best first. Equal scores keep their order. */
export function rankByQuery<Item>(items: readonly Item[], query: string, textsOf: (item: Item) => SearchTexts): Item[] {
  const best = (texts: readonly string[]) => Math.max(0, ...texts.map((text) => scoreQueryMatch(text, query)))
  return items
    .map((item) => {
      const { names, keywords } = textsOf(item)
      return { item, score: Math.max(best(names), best(keywords) * KEYWORD_WEIGHT) }
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item)
}
