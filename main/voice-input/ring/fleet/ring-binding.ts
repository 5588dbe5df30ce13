// The fleet's questions to the backend about who owns a ring. A ring without a MAC address is unknown to the backend.
import type { RingBindingMeta } from '#shared/backend-api/devices'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { readRingMacAddress } from '#shared/ring-domain/ring-identity'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { type RingBindingOwnership, resolveRingBindingOwnership } from '../account/binding-status'
import type { RingGatewayRequest } from '../account/device-gateway'
import type { RingLink } from '../link/ring-link'
import type { RingEpochTicket, RingFleetKernel } from './fleet-kernel'
import { isRegistered } from './link-registry'
import { disconnectRingInternal, showRingOffline } from './manual-disconnect'

type BindableRing = Pick<RingView, 'id' | 'name' | 'macAddress' | 'bluetoothId'>

function buildBindingMeta(kernel: RingFleetKernel, ring: BindableRing, mac: string): RingBindingMeta {
  return {
    source: 'desktop',
    appName: ring.name,
    bluetoothName: ring.name,
    mac,
    systemUuid: ring.bluetoothId,
    ringSn: null,
    cachedSn: null,
    primary: kernel.getState().primaryRingId === ring.id,
  }
}

/** Rejects when the ticket has gone stale meanwhile, as the credentials may then be another user's. */
async function prepareRequest(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
  ring: BindableRing,
): Promise<RingGatewayRequest | null> {
  const macAddress = readRingMacAddress(ring)
  if (macAddress === null) return null
  const credentials = await kernel.resolveAuth()
  if (credentials === null || !ticket.isCurrent()) throw new RingDomainError('RING_AUTH_REQUIRED')
  return { credentials, macAddress, meta: buildBindingMeta(kernel, ring, macAddress) }
}

export async function readRingOwnership(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
  ring: BindableRing,
): Promise<RingBindingOwnership> {
  const request = await prepareRequest(kernel, ticket, ring)
  if (request === null) return { kind: 'unbound' }
  const status = await kernel.gateway.getStatus(request)
  if (status === null) throw new RingDomainError('RING_BIND_STATUS_FAILED')
  return resolveRingBindingOwnership(status, ticket.userId)
}

export async function bindRing(kernel: RingFleetKernel, ticket: RingEpochTicket, ring: BindableRing): Promise<void> {
  const request = await prepareRequest(kernel, ticket, ring)
  if (request !== null && !(await kernel.gateway.bind(request))) throw new RingDomainError('RING_BIND_FAILED')
}

export async function unbindRing(kernel: RingFleetKernel, ticket: RingEpochTicket, ring: BindableRing): Promise<void> {
  const request = await prepareRequest(kernel, ticket, ring)
  if (request !== null && !(await kernel.gateway.unbind(request))) throw new RingDomainError('RING_UNBIND_REJECTED')
}

async function disconnectIfTakenOver(kernel: RingFleetKernel, ticket: RingEpochTicket, link: RingLink) {
  // Without an answer from the backend the ring stays in use.
  const ownership = await readRingOwnership(kernel, ticket, link.getView()).catch(() => null)
  if (ownership?.kind === 'bound_to_other' && ownership.isOwnerKnown && isRegistered(kernel, link)) {
    const { ok } = await disconnectRingInternal(kernel, ticket, link.id)
    if (ok) showRingOffline(kernel, link.id, 'manually_disconnected', 'RING_BOUND_TO_OTHER_ACCOUNT')
  }
  return ownership
}

/**
 * Runs at every connection: the microphone of a ring that another account has taken over must not feed this one. It
 * never rejects, and is no background task, as the teardown need not wait for the backend.
 */
export function startOwnershipCheck(kernel: RingFleetKernel, ticket: RingEpochTicket, link: RingLink) {
  const check = disconnectIfTakenOver(kernel, ticket, link).catch(() => null)
  kernel.ownershipChecks.set(link, check)
  return check
}

/** Binds a restored ring again, unless it is another account's by now. */
export async function syncRememberedRingWithGateway(kernel: RingFleetKernel, ticket: RingEpochTicket, link: RingLink) {
  try {
    const ownership = await kernel.ownershipChecks.get(link)
    const isLeaving = !isRegistered(kernel, link) || kernel.getState().unbindingRingIds.includes(link.id)
    if (ownership && ownership.kind !== 'bound_to_other' && !isLeaving) await bindRing(kernel, ticket, link.getView())
  } catch {
    // The ring works without it, and the next restore tries again.
  }
}
