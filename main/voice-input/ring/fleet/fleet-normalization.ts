// What holds after every event of the fleet: unique rings, the radio blocker's consequences, and one primary ring.
import { isDeepStrictEqual } from 'node:util'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { hasValidRingSnapshotInvariants, type RingPairingFlow, type RingView } from '#shared/ring-domain/ring-snapshot'
import { classifyRingRadioBlocker, toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import type { Transition } from '#shared/state/effect-loop'
import { shouldPreventSleepForRings } from '../firmware/power-save-guard'
import { isDfuInProgress } from '../link/transition-steps'
import { isQuotaFull } from './connection-quota'
import {
  type CaptureAbortReason,
  findRing,
  projectFleetSnapshot,
  type RingFleetState,
  type RingNormalizationEffect,
} from './fleet-state'

export type RingFleetTransition = Transition<RingFleetState, RingNormalizationEffect>

type Election = Pick<RingFleetState, 'primaryRingId' | 'pendingPrimaryRingId' | 'takeRingId'>

const NO_RING: Election = { primaryRingId: null, pendingPrimaryRingId: null, takeRingId: null }

export function isPairingUnderWay({ stage }: RingPairingFlow): boolean {
  return stage === 'scanning' || stage === 'connecting' || stage === 'rebinding'
}

function hasWipeError(state: RingFleetState, ring: RingView): boolean {
  const isOnline = state.radioBlocker === null && ring.connectionState === 'online'
  return isOnline && ring.pendingErase && state.wipeErrorRingIds.includes(ring.id)
}

function normalizeRing(state: RingFleetState, ring: RingView): RingView {
  const { connectionState, errorCode } = ring
  if (state.radioBlocker !== null) {
    const silent = { ...ring, rssi: null, linkQuality: null }
    if (connectionState === 'manually_disconnected') return silent
    return { ...silent, connectionState: 'naturally_offline', errorCode: toRingScanErrorCode(state.radioBlocker) }
  }
  if (hasWipeError(state, ring)) return { ...ring, errorCode: errorCode ?? 'RING_WIPE_FAILED' }
  // A ring without a link has nobody else to tell it that Bluetooth is back.
  const blamesRadio =
    connectionState === 'naturally_offline' &&
    errorCode !== null &&
    classifyRingRadioBlocker(new RingDomainError(errorCode))
  return blamesRadio ? { ...ring, errorCode: null } : ring
}

function normalizeRings(raw: RingFleetState): RingFleetState {
  const rings = raw.rings.filter((ring) => findRing(raw, ring.id) === ring).map((ring) => normalizeRing(raw, ring))
  const keepKnown = (ids: readonly string[]) => [...new Set(ids)].filter((id) => findRing(raw, id) !== undefined)
  return {
    ...raw,
    rings,
    unbindingRingIds: keepKnown(raw.unbindingRingIds),
    activeWipeRingIds: keepKnown(raw.activeWipeRingIds),
    wipeErrorRingIds: rings.filter((ring) => hasWipeError(raw, ring)).map(({ id }) => id),
  }
}

function isEligiblePrimaryRing(state: RingFleetState, ring: RingView): boolean {
  return (
    ring.connectionState === 'online' && !isDfuInProgress(ring.dfuState) && !state.unbindingRingIds.includes(ring.id)
  )
}

/** The pending ring is given up when it is gone, is being unbound, or has just failed or been disconnected. */
function resolvePendingRingId(previous: RingFleetState, next: RingFleetState): string | null {
  const ring = findRing(next, next.pendingPrimaryRingId)
  if (ring === undefined || next.unbindingRingIds.includes(ring.id)) return null
  const hasJustGivenUp =
    previous.pendingPrimaryRingId === ring.id &&
    ['error', 'manually_disconnected'].includes(ring.connectionState) &&
    findRing(previous, ring.id)?.connectionState !== ring.connectionState
  return hasJustGivenUp ? null : ring.id
}

function electPrimaryAndPending(previous: RingFleetState, next: RingFleetState): Election {
  if (next.radioBlocker !== null || next.activeUserId === null) return NO_RING
  const eligibleIds = next.rings.filter((ring) => isEligiblePrimaryRing(next, ring)).map(({ id }) => id)
  const ifEligible = (ringId: string | null) => eligibleIds.find((id) => id === ringId)
  const pendingPrimaryRingId = resolvePendingRingId(previous, next)
  const takeRingId = ifEligible(next.takeRingId)
  if (takeRingId) return { primaryRingId: takeRingId, pendingPrimaryRingId, takeRingId }
  if (ifEligible(pendingPrimaryRingId)) return { ...NO_RING, primaryRingId: pendingPrimaryRingId }

  const isAwaiting = pendingPrimaryRingId !== null
  let primaryRingId = ifEligible(next.primaryRingId)
  // The chosen ring takes its role back when it returns, unless the user is just connecting another one.
  if (!isAwaiting) primaryRingId = ifEligible(next.preferredPrimaryRingId) ?? primaryRingId
  if (!isAwaiting || previous.primaryRingId !== null) primaryRingId ??= eligibleIds[0]
  return { ...NO_RING, primaryRingId: primaryRingId ?? null, pendingPrimaryRingId }
}

function normalizePairingFlow({ activeUserId, radioBlocker, pairingFlow }: RingFleetState): RingPairingFlow {
  if (activeUserId === null) return { stage: 'idle' }
  if (radioBlocker === null || !isPairingUnderWay(pairingFlow)) return pairingFlow
  return { stage: 'failed', code: toRingScanErrorCode(radioBlocker) }
}

function resolveCaptureAbortReason(previous: RingFleetState, next: RingFleetState, lostId: string): CaptureAbortReason {
  if (previous.userEpoch !== next.userEpoch) return 'user_switched'
  if (next.radioBlocker !== null) return 'radio_off'
  if (next.unbindingRingIds.includes(lostId)) return 'unbinding'
  const isReplaced = findRing(next, lostId)?.connectionState === 'online' && next.primaryRingId !== null
  return isReplaced ? 'switched' : 'disconnected'
}

function derivePrimaryEffects(previous: RingFleetState, next: RingFleetState): RingNormalizationEffect[] {
  const { primaryRingId: ringId } = next
  const lostId = previous.primaryRingId
  if (ringId === lostId) return []
  const lost = lostId === null ? null : { ringId: lostId, reason: resolveCaptureAbortReason(previous, next, lostId) }
  const effects: RingNormalizationEffect[] = lost ? [{ type: 'abort_active_capture_and_clear_tail', ...lost }] : []
  effects.push({ type: 'sync_capture_primary_ring', ringId, reason: lost?.reason ?? null })
  return effects
}

/** The choice is stored, and not the ring that stands in for it. */
function deriveStoreEffects(previous: RingFleetState, next: RingFleetState): RingNormalizationEffect[] {
  const { primaryRingId, preferredPrimaryRingId: ringId, userEpoch, activeUserId: userId } = next
  const hasChanged = primaryRingId !== previous.primaryRingId || ringId !== previous.preferredPrimaryRingId
  if (!hasChanged || primaryRingId === null || ringId === null || userId === null) return []
  return [{ type: 'persist_primary_ring', userEpoch, userId, ringId }]
}

/** The limit is told only for as long as it holds. */
function deriveLimitEffects(next: RingFleetState): RingNormalizationEffect[] {
  return next.rings
    .filter(({ id, errorCode }) => errorCode === 'RING_CONNECTION_LIMIT' && !isQuotaFull(next, id))
    .map(({ id }) => ({ type: 'clear_connection_limit', ringId: id }))
}

/** The revision rises by one exactly when the snapshot has changed. */
export function normalizeRingControl(previous: RingFleetState, raw: RingFleetState): RingFleetTransition {
  const normalized = normalizeRings(raw)
  const election = electPrimaryAndPending(previous, normalized)
  const next = {
    ...normalized,
    ...election,
    preferredPrimaryRingId: raw.preferredPrimaryRingId ?? election.primaryRingId,
    pairingFlow: normalizePairingFlow(normalized),
  }
  if (!hasValidRingSnapshotInvariants(next)) {
    throw new Error('Ring fleet snapshot invariant violation in normalizeRingControl.')
  }

  const effects = [
    ...derivePrimaryEffects(previous, next),
    ...deriveStoreEffects(previous, next),
    ...deriveLimitEffects(next),
  ]
  const shouldPreventSleep = shouldPreventSleepForRings(next.rings)
  if (shouldPreventSleep !== shouldPreventSleepForRings(previous.rings)) {
    effects.push({ type: 'sync_power_save_blocker', shouldPreventSleep })
  }
  const isUnchanged = isDeepStrictEqual(projectFleetSnapshot(next), projectFleetSnapshot(previous))
  return { state: isUnchanged ? next : { ...next, revision: previous.revision + 1 }, effects }
}
