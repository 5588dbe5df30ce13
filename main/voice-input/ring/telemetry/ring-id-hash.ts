import { createHash } from 'node:crypto'
import { normalizeRingMacAddress } from '#shared/ring-domain/ring-identity'

/** The only name that a ring has in a report. */
export function hashRingDeviceId(ringId: string): string {
  const canonicalId = normalizeRingMacAddress(ringId) ?? ringId.trim()
  return createHash('sha256').update(canonicalId).digest('hex').slice(0, 8)
}

export function hashOptionalRingDeviceId(ringId: string | null | undefined): string | null {
  return ringId?.trim() ? hashRingDeviceId(ringId) : null
}
