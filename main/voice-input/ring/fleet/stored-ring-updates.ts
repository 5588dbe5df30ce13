import type { StoredRememberedRing } from '../account/remembered-rings'
import type { RingLink } from '../link/ring-link'
import type { RingEpochTicket, RingFleetKernel } from './fleet-kernel'

/** Remembers the ring as its link now knows it. */
export function rememberLink(
  { store }: RingFleetKernel,
  { userId }: RingEpochTicket,
  link: RingLink,
  legacyRingId?: string,
) {
  const { id: ringId, bluetoothId, macAddress, name, pendingErase, manuallyDisconnected } = link.getState()
  const entry = { ringId, legacyRingId, bluetoothId, macAddress, name, pendingErase, manuallyDisconnected }
  return store.rememberRing(userId, entry)
}

export function patchStoredRing(
  { store }: RingFleetKernel,
  { userId }: RingEpochTicket,
  ringId: string,
  patch: Partial<StoredRememberedRing>,
) {
  return store.updateUser(userId, (stored) => ({
    ...stored,
    rings: stored.rings.map((ring) => (ring.ringId === ringId ? { ...ring, ...patch } : ring)),
  }))
}
