import { parseJson } from '#shared/recording-domain/storage/parse-json'

/** The user setting that holds the vocabulary, as a JSON list of words. */
export const VOICE_VOCABULARY_KEY = 'voice_vocabulary'

/** An absent or damaged value is an empty vocabulary. */
export function parseVoiceVocabulary(value: string | undefined): string[] {
  const words = parseJson(value ?? '')
  return Array.isArray(words) ? [...new Set(words.filter((word) => typeof word === 'string'))] : []
}
