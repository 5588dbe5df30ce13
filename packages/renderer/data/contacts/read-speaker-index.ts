/** Reads a whole number without sign or leading zeros; undefined for any other text. */
export function readSpeakerIndex(text: string): number | undefined {
  const digits = text.trim()
  return /^(0|[1-9]\d*)$/.test(digits) && Number.isSafeInteger(Number(digits)) ? Number(digits) : undefined
}
