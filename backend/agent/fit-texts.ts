import { toSearchedText } from '#shared/text/fold-text'
import { countTokens } from '../model/count-tokens'
import { cutIntoPieces } from '../words'

export interface FittedText {
  readonly text: string
  readonly isWhole: boolean
}

/** Less of a text tells nothing. */
const MIN_TOKENS = 60
const MAX_PIECE_LENGTH = 400
const GAP = '\n[…]\n'

/**
 * Makes texts fit into so many tokens together: the short ones stay whole, and of the long ones what has to do with
 * `words` stays. Null for one that has no room at all. The first ones come first.
 */
export function fitTexts(texts: readonly string[], words: readonly string[], maxTokens: number): (FittedText | null)[] {
  const sizes = texts.map((text, index) => ({ index, tokens: countTokens(text) }))
  const fitted = texts.map((): FittedText | null => null)
  const bySize = sizes.slice(0, Math.floor(maxTokens / MIN_TOKENS)).sort((a, b) => a.tokens - b.tokens)
  let room = maxTokens
  for (const [done, { index, tokens }] of bySize.entries()) {
    const share = Math.floor(room / (bySize.length - done))
    const text = texts[index] ?? ''
    const isWhole = tokens <= share
    fitted[index] = { text: isWhole ? text : cutText(text, words, share), isWhole }
    room -= Math.min(tokens, share)
  }
  return fitted
}

/** Keeps the beginning and those parts that hold most of the words, in their order. */
function cutText(text: string, words: readonly string[], maxTokens: number): string {
  const pieces = text.split(/\n+/).flatMap((line) => cutIntoPieces(line, MAX_PIECE_LENGTH))
  const ranked = pieces
    .map((piece, index) => {
      const folded = toSearchedText(piece)
      return { index, piece, found: words.filter((word) => folded.includes(word)).length }
    })
    .sort((a, b) => Number(b.index === 0) - Number(a.index === 0) || b.found - a.found || a.index - b.index)
  const kept: typeof ranked = []
  let room = maxTokens
  for (const candidate of ranked) {
    room -= countTokens(candidate.piece) + 2
    if (room < 0) break
    kept.push(candidate)
  }
  kept.sort((a, b) => a.index - b.index)
  const joined = kept.map(({ piece, index }, at) => (index === (kept[at - 1]?.index ?? -1) + 1 ? piece : GAP + piece))
  return joined.join('\n')
}
