/** The user setting that holds the vocabulary, as a JSON list of words. */
export const VOICE_VOCABULARY_KEY = 'voice_vocabulary'

/** An absent or damaged value is an empty vocabulary. */
export function parseVoiceVocabulary(value: string | undefined): string[] {
  try {
    const words: unknown = JSON.parse(value ?? '[]')
    return Array.isArray(words) ? [...new Set(words.filter((word) => typeof word === 'string'))] : []
  } catch {
    return []
  }
}
