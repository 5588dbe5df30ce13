// Takes a ring over from another account: binds it, remembers that it must be wiped, connects it and wipes it.
import type { RingCommand, RingCommandResult } from '#shared/ring-domain/ring-command'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import type { RingScanCandidate } from '#shared/ring-domain/ring-snapshot'
import type { RingLink } from '../link/ring-link'
import { isQuotaFull } from './connection-quota'
import { failWith, type PairingAttempt, type RingEpochTicket, type RingFleetKernel } from './fleet-kernel'
import { addLinkToFleet, createManagedLink } from './managed-link'
import { markManuallyDisconnected } from './manual-disconnect'
import { beginPairingAttempt, failPairingAttempt, failPairingWithCode, setPairingFlow } from './pairing-attempt'
import {
  assertCurrent,
  connectPairingLink,
  matchesScanCandidateId,
  releasePairingLink,
  selectPairedRing,
} from './pairing-connect'
import { bindRing } from './ring-binding'
import { wipeRingFilesystem } from './ring-wipe'

/** The ring is the account's by now, so it is listed, but not connected until the user asks. */
async function settleCancelledForceReboundRing(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
  candidate: RingScanCandidate,
) {
  if (!ticket.isCurrent()) return
  const initial = { candidate, pendingErase: true, initialOfflineKind: 'manually_disconnected' } as const
  if (!kernel.links.has(candidate.id)) addLinkToFleet(kernel, createManagedLink(kernel, ticket, initial))
  await markManuallyDisconnected(kernel, ticket, candidate.id)
}

/** A ring that cannot be reached stays listed, and is wiped and made primary when it connects later. */
async function connectForceReboundLink(
  kernel: RingFleetKernel,
  attempt: PairingAttempt,
  candidate: RingScanCandidate,
): Promise<RingLink> {
  const { ticket } = attempt
  const link = createManagedLink(kernel, ticket, { candidate, pendingErase: true })
  kernel.pairing.activeLink = { kind: 'force_rebind', ticket, link }
  addLinkToFleet(kernel, link)
  try {
    await connectPairingLink(attempt, link, candidate)
    return link
  } catch (error) {
    assertCurrent(attempt)
    link.retryInBackground()
    kernel.dispatch({ type: 'SET_PENDING_PRIMARY_RING', ringId: link.id })
    throw error
  } finally {
    releasePairingLink(kernel, link)
  }
}

async function takeRingOver(kernel: RingFleetKernel, attempt: PairingAttempt, candidate: RingScanCandidate) {
  const { ticket } = attempt
  const { id: ringId, bluetoothId, macAddress, name } = candidate
  const target = { targetRingId: ringId, targetName: name }
  setPairingFlow(kernel, { stage: 'rebinding', ...target })
  await bindRing(kernel, attempt, candidate)
  // Also when the attempt was cancelled meanwhile: pairing this ring later would skip the wipe.
  const entry = { ringId, bluetoothId, macAddress, name, pendingErase: true, manuallyDisconnected: false }
  await kernel.store.rememberRing(ticket.userId, entry)
  if (!attempt.isCurrent()) await settleCancelledForceReboundRing(kernel, ticket, candidate)
  assertCurrent(attempt)

  setPairingFlow(kernel, { stage: 'connecting', ...target })
  const link = await connectForceReboundLink(kernel, attempt, candidate)
  const wipe = await wipeRingFilesystem(kernel, ticket, link)
  assertCurrent(attempt)
  selectPairedRing(kernel, link)
  if (wipe === 'failed') throw new RingDomainError('RING_WIPE_FAILED')
  setPairingFlow(kernel, { stage: 'succeeded', ringId })
}

export async function executeConfirmRebindCommand(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
  { candidateId, confirmStep }: Extract<RingCommand, { type: 'confirm_rebind_and_connect' }>,
): Promise<RingCommandResult> {
  const state = kernel.getState()
  const flow = state.pairingFlow
  if (flow.stage !== 'rebind_confirm_required' || !matchesScanCandidateId(flow.candidate, candidateId)) {
    return failWith('RING_SELECTION_INVALID')
  }
  if (confirmStep === 1) {
    setPairingFlow(kernel, { ...flow, step: 2 })
    return kernel.succeed()
  }
  if (isQuotaFull(state, flow.candidate.id)) return failPairingWithCode(kernel, 'RING_CONNECTION_LIMIT')
  const attempt = beginPairingAttempt(kernel, ticket)
  return takeRingOver(kernel, attempt, flow.candidate).then(kernel.succeed, (error: unknown) =>
    failPairingAttempt(kernel, attempt, error, 'RING_DISCONNECTED'),
  )
}
