/** The form in which the crash-reporting service knows an event. */
export const HEX_EVENT_ID_PATTERN = /^[0-9a-f]{32}$/i

interface SecureRandom {
  getRandomValues(bytes: Uint8Array): Uint8Array
}

let provisionalIds = 0

const toHex = (value: number, digits: number) => value.toString(16).padStart(digits, '0')

/** An id for an event that the service has not named yet. */
export function generateProvisionalHexEventId(): string {
  const { crypto } = globalThis as { crypto?: SecureRandom }
  if (crypto !== undefined) {
    return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => toHex(byte, 2)).join('')
  }
  provisionalIds = (provisionalIds + 1) % 2 ** 32
  return toHex(Date.now(), 16) + toHex(provisionalIds, 16)
}

/** The id in lower case, or null when it is none. */
export function parseEventId(id: string | undefined): string | null {
  const trimmed = id?.trim() ?? ''
  return HEX_EVENT_ID_PATTERN.test(trimmed) ? trimmed.toLowerCase() : null
}

export function normalizeEventId(id: string | undefined): string {
  return parseEventId(id) ?? generateProvisionalHexEventId()
}
