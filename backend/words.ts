/** Signs over letters. Those of Japanese are not among them: they make another letter. */
const ACCENTS = /[\u0300-\u036f]/g

/** Without accents and capital letters. */
export function foldText(text: string): string {
  const isAscii = /^[\0-\x7f]*$/.test(text)
  return (isAscii ? text : text.normalize('NFD').replace(ACCENTS, '').normalize('NFC')).toLowerCase()
}

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })

/** The folded words of a text. Chinese and Japanese are divided, too. */
export function splitWords(text: string): string[] {
  return [...segmenter.segment(foldText(text))].flatMap(({ segment, isWordLike }) => (isWordLike ? segment : []))
}
