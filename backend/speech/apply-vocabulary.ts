const escapePattern = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** Spells words as the user's vocabulary does. The recogniser itself cannot learn new words. */
export function applyVocabulary(heard: string, vocabulary: readonly string[]): string {
  return vocabulary.reduce((text, word) => {
    const pattern = new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(word)}(?![\\p{L}\\p{N}])`, 'giu')
    return text.replace(pattern, () => word)
  }, heard)
}
