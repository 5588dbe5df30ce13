const RECORDING_ID_PREFIX = 'local-'
const UUID_PATTERN = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/
const KEY_SEGMENT_PATTERN = /^[A-Za-z0-9_-]{1,128}$/
const UUID_BYTES = 16

/** "local-" and a lower-case UUID. It is also the name of the recording's directory. */
export function isSafeRecordingId(id: string): boolean {
  return id.startsWith(RECORDING_ID_PREFIX) && UUID_PATTERN.test(id.slice(RECORDING_ID_PREFIX.length))
}

export function isSafeAssetId(id: string): boolean {
  return UUID_PATTERN.test(id)
}

export function isSafeKeySegment(segment: string): boolean {
  return KEY_SEGMENT_PATTERN.test(segment)
}

export function isSafeRestoreId(id: string): boolean {
  return isSafeKeySegment(id)
}

/** The id of the note that a recording becomes by default: its UUID without hyphens. */
export function deriveNoteIdFromRecordingId(recordingId: string): string {
  return recordingId.slice(RECORDING_ID_PREFIX.length).replaceAll('-', '').toLowerCase()
}

/** The form in which note ids are stored and compared; null for text that is not a note id. */
export function normalizeCustodyNoteId(noteId: string | null | undefined): string | null {
  const normalized = noteId?.trim().replaceAll('-', '').toLowerCase() ?? ''
  return /^[a-z0-9]{1,64}$/.test(normalized) ? normalized : null
}

export function parseRecordingUuidBytes(recordingId: string): Uint8Array | null {
  if (!isSafeRecordingId(recordingId)) return null
  const digitPairs = deriveNoteIdFromRecordingId(recordingId).match(/../g) ?? []
  return Uint8Array.from(digitPairs, (pair) => Number.parseInt(pair, 16))
}

export function formatRecordingIdFromUuidBytes(bytes: Uint8Array, offset = 0): string | null {
  if (offset < 0 || offset + UUID_BYTES > bytes.length) return null
  const hex = Array.from(bytes.subarray(offset, offset + UUID_BYTES), (byte) => byte.toString(16).padStart(2, '0'))
  return RECORDING_ID_PREFIX + hex.join('').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}
