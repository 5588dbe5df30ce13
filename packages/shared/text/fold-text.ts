/** Signs over letters. Those of Japanese are not among them: they make another letter. */
const ACCENTS = /[\u0300-\u036f]/g

/** How texts are compared in a search: without capital letters, accents and full-width forms, and "ß" as "ss". */
export function foldText(text: string): string {
  if (/^[\0-\x7f]*$/.test(text)) return text.toLowerCase()
  return text.normalize('NFKD').replace(ACCENTS, '').normalize('NFKC').toLowerCase().replaceAll('ß', 'ss')
}

/** Whether every word of the query occurs in the text. */
export function matchesQuery(text: string, query: string): boolean {
  const folded = foldText(text)
  return foldText(query)
    .split(/\s+/)
    .every((word) => folded.includes(word))
}
