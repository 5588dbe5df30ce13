// Pairs the ring that the user has picked. The fleet sees it only once it is connected, bound and remembered.
import type { RingCommandResult } from '#shared/ring-domain/ring-command'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { hasMatchingRingIdentity } from '#shared/ring-domain/ring-identity'
import type { RingPairingFlow, RingScanCandidate } from '#shared/ring-domain/ring-snapshot'
import type { RingBindingOwnership } from '../account/binding-status'
import type { RingLink } from '../link/ring-link'
import { isQuotaFull } from './connection-quota'
import { failWith, type PairingAttempt, type RingEpochTicket, type RingFleetKernel } from './fleet-kernel'
import { isRegistered, retireLink } from './link-registry'
import { addLinkToFleet, createManagedLink } from './managed-link'
import { beginPairingAttempt, failPairingAttempt, failPairingWithCode, setPairingFlow } from './pairing-attempt'
import { bindRing, readRingOwnership } from './ring-binding'
import { rememberLink } from './stored-ring-updates'

type ForeignOwnership = Extract<RingBindingOwnership, { kind: 'bound_to_other' }>

/** A page may name a candidate by its id, its Bluetooth id or its MAC address. */
export function matchesScanCandidateId(candidate: RingScanCandidate, candidateId: string): boolean {
  return hasMatchingRingIdentity(candidate, { id: candidateId })
}

function listOfferedCandidates(flow: RingPairingFlow): readonly RingScanCandidate[] {
  if (flow.stage === 'rebind_confirm_required') return [flow.candidate, ...flow.candidates]
  return flow.stage === 'selecting' ? flow.candidates : []
}

export function assertCurrent(attempt: PairingAttempt): void {
  if (!attempt.isCurrent()) throw new DOMException('The pairing attempt was superseded.', 'AbortError')
}

export async function connectPairingLink(attempt: PairingAttempt, link: RingLink, candidate: RingScanCandidate) {
  await link.connect(candidate)
  assertCurrent(attempt)
  if (!link.isReady()) throw new RingDomainError('RING_DISCONNECTED')
}

export function releasePairingLink({ pairing }: RingFleetKernel, link: RingLink): void {
  if (pairing.activeLink?.link === link) pairing.activeLink = null
}

export function selectPairedRing(kernel: RingFleetKernel, link: RingLink): void {
  if (link.isReady()) kernel.dispatch({ type: 'SELECT_PRIMARY_RING', ringId: link.id })
}

async function findForeignOwner(kernel: RingFleetKernel, attempt: PairingAttempt, candidate: RingScanCandidate) {
  const ownership = await readRingOwnership(kernel, attempt, candidate)
  assertCurrent(attempt)
  return ownership.kind === 'bound_to_other' ? ownership : null
}

/** Returns the other account that holds the ring, or null when the ring is paired. */
async function pairThroughStagedLink(
  kernel: RingFleetKernel,
  attempt: PairingAttempt,
  candidate: RingScanCandidate,
): Promise<ForeignOwnership | null> {
  const { ticket } = attempt
  const link = createManagedLink(kernel, ticket, { candidate })
  kernel.pairing.activeLink = { kind: 'staged', ticket, link }
  setPairingFlow(kernel, { stage: 'connecting', targetRingId: candidate.id, targetName: candidate.name })
  try {
    await connectPairingLink(attempt, link, candidate)
    // Asked again, because binding would also take over a ring that somebody has bound meanwhile.
    const foreign = await findForeignOwner(kernel, attempt, candidate)
    if (foreign !== null) return foreign
    await bindRing(kernel, attempt, candidate)
    assertCurrent(attempt)
    await rememberLink(kernel, ticket, link)
    if (!attempt.isCurrent()) await kernel.store.forgetRing(ticket.userId, link.id)
    assertCurrent(attempt)
    addLinkToFleet(kernel, link)
    selectPairedRing(kernel, link)
    return null
  } finally {
    releasePairingLink(kernel, link)
    if (!isRegistered(kernel, link)) await retireLink(kernel, link)
  }
}

export async function executeConnectCandidateCommand(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
  candidateId: string,
): Promise<RingCommandResult> {
  const state = kernel.getState()
  const offered = listOfferedCandidates(state.pairingFlow)
  const candidate = offered.find((ring) => matchesScanCandidateId(ring, candidateId))
  if (candidate === undefined) return failPairingWithCode(kernel, 'RING_SELECTION_INVALID')
  if (isQuotaFull(state, candidate.id)) return failPairingWithCode(kernel, 'RING_CONNECTION_LIMIT')

  const attempt = beginPairingAttempt(kernel, ticket)
  try {
    const foreign =
      (await findForeignOwner(kernel, attempt, candidate)) ?? (await pairThroughStagedLink(kernel, attempt, candidate))
    assertCurrent(attempt)
    if (foreign === null) {
      setPairingFlow(kernel, { stage: 'succeeded', ringId: candidate.id })
      return kernel.succeed()
    }
    const { ownerDisplayName, ownerLoginType } = foreign
    const candidates = offered.filter((ring) => ring !== candidate)
    setPairingFlow(kernel, {
      stage: 'rebind_confirm_required',
      step: 1,
      candidate,
      candidates,
      ownerDisplayName,
      ownerLoginType,
    })
    return failWith('RING_BOUND_TO_OTHER_ACCOUNT')
  } catch (error) {
    return failPairingAttempt(kernel, attempt, error, 'RING_DISCONNECTED')
  }
}
