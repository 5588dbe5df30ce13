import { foldText } from '#shared/text/fold-text'

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })
/** Each word that the segmenter finds holds a copy of all that it was given. */
const STRETCHES = /.{1,500}(?=\s|$)|.{1,500}/gs

/** The folded words of a text. Chinese and Japanese are divided, too. */
export function splitWords(text: string): string[] {
  return (foldText(text).match(STRETCHES) ?? []).flatMap((stretch) =>
    [...segmenter.segment(stretch)].flatMap(({ segment, isWordLike }) => (isWordLike ? segment : [])),
  )
}
