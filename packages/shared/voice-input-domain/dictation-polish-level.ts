/** How much a transcript is polished: not at all, lightly, thoroughly. */
export const DICTATION_POST_PROCESS_LEVELS = [0, 1, 2] as const
export type VoiceInputDictationPostProcessLevel = (typeof DICTATION_POST_PROCESS_LEVELS)[number]

/** The backend's names of the levels, indexed by level. */
export const SERVER_TRANSCRIPTION_POLISH_LEVELS = ['none', 'basic', 'deep'] as const
export type ServerTranscriptionPolishLevel = (typeof SERVER_TRANSCRIPTION_POLISH_LEVELS)[number]

/** Null means that the value is not a level and the caller keeps the one it has. Level 3 existed once. */
export function normalizeVoiceInputDictationPostProcessLevel(
  value: unknown,
): VoiceInputDictationPostProcessLevel | null {
  if (value === 0 || value === 1 || value === 2) return value
  return value === 3 ? 2 : null
}

export function toServerTranscriptionPolishLevel(
  level: VoiceInputDictationPostProcessLevel,
): ServerTranscriptionPolishLevel {
  return SERVER_TRANSCRIPTION_POLISH_LEVELS[level]
}

export function fromServerTranscriptionPolishLevel(value: unknown): VoiceInputDictationPostProcessLevel | null {
  return DICTATION_POST_PROCESS_LEVELS.find((level) => SERVER_TRANSCRIPTION_POLISH_LEVELS[level] === value) ?? null
}
