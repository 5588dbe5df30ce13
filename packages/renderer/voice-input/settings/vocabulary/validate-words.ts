const MAX_WEIGHTED_LENGTH = 30

/** Blanks do not separate, since a name can have several parts. */
const SEPARATORS = /[,;，、；\n\t]/
const WIDE_CHARACTERS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu

export interface VocabularyCandidate {
  readonly word: string
  /** Chinese, Japanese and Korean characters count twice. */
  readonly weightedLength: number
  readonly status: 'valid' | 'too_long' | 'duplicate' | 'over_quota'
}

export interface VocabularyValidation {
  readonly candidates: readonly VocabularyCandidate[]
  readonly validWords: readonly string[]
  readonly tooLongWords: readonly VocabularyCandidate[]
  readonly duplicateWords: readonly VocabularyCandidate[]
  readonly overQuotaWords: readonly VocabularyCandidate[]
  readonly hasError: boolean
}

/** Of words that differ only in case, the first is kept. */
function splitWords(text: string): string[] {
  const words = new Map<string, string>()
  for (const piece of text.split(SEPARATORS)) {
    const word = piece.trim().replace(/\s+/g, ' ')
    if (word !== '' && !words.has(word.toLowerCase())) words.set(word.toLowerCase(), word)
  }
  return [...words.values()]
}

export function validateVocabularyWords(
  text: string,
  existing: readonly string[],
  maxWords: number,
): VocabularyValidation {
  const known = new Set(existing.map((word) => word.toLowerCase()))
  let room = maxWords - existing.length

  const candidates = splitWords(text).map((word): VocabularyCandidate => {
    const weightedLength = [...word].length + (word.match(WIDE_CHARACTERS)?.length ?? 0)
    if (weightedLength > MAX_WEIGHTED_LENGTH) return { word, weightedLength, status: 'too_long' }
    if (known.has(word.toLowerCase())) return { word, weightedLength, status: 'duplicate' }
    room -= 1
    return { word, weightedLength, status: room < 0 ? 'over_quota' : 'valid' }
  })
  const withStatus = (wanted: VocabularyCandidate['status']) => candidates.filter(({ status }) => status === wanted)
  return {
    candidates,
    validWords: withStatus('valid').map(({ word }) => word),
    tooLongWords: withStatus('too_long'),
    duplicateWords: withStatus('duplicate'),
    overQuotaWords: withStatus('over_quota'),
    hasError: candidates.some(({ status }) => status !== 'valid'),
  }
}
