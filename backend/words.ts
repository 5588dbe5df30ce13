import { foldText } from '#shared/text/fold-text'

const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })
/** Each word that the segmenter finds holds a copy of all that it was given. */
const MAX_SEGMENTED_LENGTH = 500

/** Cuts a text into pieces of at most so many characters, between its words where it has spaces. */
export function cutIntoPieces(text: string, maxLength: number): string[] {
  return text.match(new RegExp(`.{1,${maxLength}}(?=\\s|$)|.{1,${maxLength}}`, 'gs')) ?? []
}

/** The folded words of a text. Chinese and Japanese are divided, too. */
export function splitWords(text: string): string[] {
  return cutIntoPieces(foldText(text), MAX_SEGMENTED_LENGTH).flatMap((piece) =>
    [...segmenter.segment(piece)].flatMap(({ segment, isWordLike }) => (isWordLike ? segment : [])),
  )
}
