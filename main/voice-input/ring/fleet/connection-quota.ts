import { MAX_CONNECTED_RINGS } from '#shared/ring-domain/ring-limits'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { isRingBusy, type RingFleetState } from './fleet-state'

function listOtherSlotHolders({ rings }: RingFleetState, ringId?: string): RingView[] {
  const freeStates = ['naturally_offline', 'manually_disconnected', 'error']
  return rings.filter((ring) => ring.id !== ringId && !freeStates.includes(ring.connectionState))
}

/** Whether other rings than this one hold all connection slots. */
export function isQuotaFull(state: RingFleetState, ringId?: string): boolean {
  return listOtherSlotHolders(state, ringId).length >= MAX_CONNECTED_RINGS
}

/** The ring to disconnect so that this one gets a slot. The primary ring is the last choice. */
export function selectQuotaEvictionVictim(state: RingFleetState, ringId: string): RingView | undefined {
  if (!isQuotaFull(state, ringId)) return undefined
  const evictable = listOtherSlotHolders(state, ringId).filter((ring) => !isRingBusy(state, ring))
  return evictable.find(({ id }) => id !== state.primaryRingId) ?? evictable[0]
}
