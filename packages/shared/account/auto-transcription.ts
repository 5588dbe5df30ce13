/** The user setting that holds the longest audio, in seconds, that is transcribed without being asked. "0" is never. */
export const AUTO_TRANSCRIPTION_LIMIT_KEY = 'auto_transcription_limit'

const DEFAULT_LIMIT_SECONDS = 7200

export function parseAutoTranscriptionLimit(stored: string | null | undefined): number {
  return stored && /^\d+$/.test(stored) ? Number(stored) : DEFAULT_LIMIT_SECONDS
}

export function resolveAutoTranscription(durationSeconds: number, isLong: boolean, limitSeconds: number): boolean {
  return limitSeconds > 0 && (!isLong || durationSeconds <= limitSeconds)
}
