import type { RingCommandResult } from '#shared/ring-domain/ring-command'
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { hasMatchingRingIdentity } from '#shared/ring-domain/ring-identity'
import type { RingScanCandidate, RingView } from '#shared/ring-domain/ring-snapshot'
import { classifyRingScanFailure, toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import { isRingScanAbortedError } from '../radio/radio-lock'
import type { RingDiscoveredDevice } from '../worker/ble-protocol'
import { isQuotaFull } from './connection-quota'
import { CANCELLED, failWith, type PairingAttempt, type RingEpochTicket, type RingFleetKernel } from './fleet-kernel'
import { toScanCandidate } from './link-candidates'
import {
  beginPairingAttempt,
  cancelActivePairingAttempt,
  failPairingAttempt,
  failPairingWithCode,
  setPairingFlow,
} from './pairing-attempt'

/** Each ring that the fleet does not hold, once. The devices come strongest first. */
function deduplicateAndFilterCandidates(devices: readonly RingDiscoveredDevice[], rings: readonly RingView[]) {
  return devices
    .map(toScanCandidate)
    .filter((candidate, index, all) => all.findIndex(({ id }) => id === candidate.id) === index)
    .filter((candidate) => !rings.some((ring) => hasMatchingRingIdentity(ring, candidate)))
}

async function findCandidates(kernel: RingFleetKernel, { signal }: PairingAttempt): Promise<RingScanCandidate[]> {
  const devices = await kernel.arbitrator.collectScan({ durationMs: kernel.timing.scanDurationMs, signal })
  const candidates = deduplicateAndFilterCandidates(devices, kernel.getState().rings)
  if (candidates.length > 0) return candidates
  // A radio that is off can let a scan run and simply show nothing.
  const blocker = devices.length === 0 ? await kernel.arbitrator.verifyRadioAvailable() : null
  throw new RingDomainError(blocker === null ? 'RING_NOT_FOUND' : toRingScanErrorCode(blocker))
}

export async function executeStartScanCommand(
  kernel: RingFleetKernel,
  ticket: RingEpochTicket,
): Promise<RingCommandResult> {
  const cancelled = cancelActivePairingAttempt(kernel, 'user_cancel')
  const attempt = beginPairingAttempt(kernel, ticket)
  await cancelled
  const blocker = await kernel.arbitrator.recheckRadioBlocker()
  if (!attempt.isCurrent()) return CANCELLED
  if (blocker !== null) return failWith(toRingScanErrorCode(blocker))
  if (isQuotaFull(kernel.getState())) return failPairingWithCode(kernel, 'RING_CONNECTION_LIMIT')

  setPairingFlow(kernel, { stage: 'scanning' })
  try {
    const candidates = await findCandidates(kernel, attempt)
    if (!attempt.isCurrent()) return CANCELLED
    setPairingFlow(kernel, { stage: 'selecting', candidates })
    return kernel.succeed()
  } catch (error) {
    if (!isRingScanAbortedError(error)) {
      return failPairingAttempt(kernel, attempt, error, toRingScanErrorCode(classifyRingScanFailure(error)))
    }
    // Something else than the dialog may have cancelled the radio's scans.
    if (attempt.isCurrent() && kernel.getState().pairingFlow.stage === 'scanning')
      setPairingFlow(kernel, { stage: 'idle' })
    return CANCELLED
  }
}
