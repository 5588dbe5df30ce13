// A ring that the user has disconnected is marked so in three places: its link, the store and its view.
import type { RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { CANCELLED, failWith, isRecordingFrom, type RingEpochTicket, type RingFleetKernel } from './fleet-kernel'
import { findRing, isUnbindingOrWiping } from './fleet-state'
import { patchStoredRing } from './stored-ring-updates'

export function showRingOffline(
  kernel: RingFleetKernel,
  ringId: string,
  connectionState: RingView['connectionState'],
  errorCode: RingView['errorCode'] = null,
): void {
  kernel.dispatch({
    type: 'PATCH_RING_VIEW',
    ringId,
    patch: { connectionState, errorCode, rssi: null, linkQuality: null },
  })
}

export async function markManuallyDisconnected(kernel: RingFleetKernel, ticket: RingEpochTicket, ringId: string) {
  // The user may have connected it again meanwhile.
  const isWanted = () => ticket.isCurrent() && (kernel.links.get(ringId)?.isManuallyDisconnected() ?? true)
  if (isWanted()) await patchStoredRing(kernel, ticket, ringId, { manuallyDisconnected: true })
  if (isWanted()) showRingOffline(kernel, ringId, 'manually_disconnected')
}

export async function disconnectRingInternal(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
  ringId: string,
): Promise<RingCommandResult> {
  const state = kernel.getState()
  const view = findRing(state, ringId)
  if (view === undefined) return failWith('RING_NOT_FOUND')
  if (isUnbindingOrWiping(state, ringId) || view.connectionState === 'updating_firmware') return failWith('RING_BUSY')
  if (isRecordingFrom(kernel, ringId)) kernel.captureSink.dropTake()
  await kernel.links.get(ringId)?.disconnect()
  await markManuallyDisconnected(kernel, ticket, ringId)
  return ticket.isCurrent() ? kernel.succeed() : CANCELLED
}
