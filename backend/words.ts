import { foldText } from '#shared/text/fold-text'

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })

/** The folded words of a text. Chinese and Japanese are divided, too. */
export function splitWords(text: string): string[] {
  return [...segmenter.segment(foldText(text))].flatMap(({ segment, isWordLike }) => (isWordLike ? segment : []))
}
