// How a step of the pairing dialog begins, fails and is cancelled.
import type { RingCommand, RingCommandResult } from '#shared/ring-domain/ring-command'
import { type RingErrorCode, readRingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingPairingFlow } from '#shared/ring-domain/ring-snapshot'
import { toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import { CANCELLED, failWith, type PairingAttempt, type RingEpochTicket, type RingFleetKernel } from './fleet-kernel'
import { isPairingUnderWay } from './fleet-normalization'
import { retireLink } from './link-registry'
import { markManuallyDisconnected, showRingOffline } from './manual-disconnect'

export function setPairingFlow(kernel: RingFleetKernel, pairingFlow: RingPairingFlow): void {
  kernel.dispatch({ type: 'SET_PAIRING_FLOW', pairingFlow })
}

export function failPairingWithCode(kernel: RingFleetKernel, code: RingErrorCode): RingCommandResult {
  setPairingFlow(kernel, { stage: 'failed', code })
  return failWith(code)
}

/** A superseded attempt leaves the dialog to whoever superseded it. Bluetooth going off explains any failure. */
export function failPairingAttempt(
  kernel: RingFleetKernel,
  attempt: PairingAttempt,
  error: unknown,
  fallback: RingErrorCode,
): RingCommandResult {
  if (!attempt.isCurrent()) return CANCELLED
  const { radioBlocker } = kernel.getState()
  return failPairingWithCode(
    kernel,
    radioBlocker ? toRingScanErrorCode(radioBlocker) : readRingErrorCode(error, fallback),
  )
}

/** Supersedes the attempt before, which then cleans up after itself. */
export function beginPairingAttempt({ pairing }: RingFleetKernel, ticket: RingEpochTicket): PairingAttempt {
  pairing.attempt.abort()
  pairing.attempt = new AbortController()
  const { signal } = pairing.attempt
  return { ticket, signal, userId: ticket.userId, isCurrent: () => !signal.aborted && ticket.isCurrent() }
}

/** A ring that was being taken over is the user's by now, so it stays in the list. */
export async function cancelActivePairingAttempt(kernel: RingFleetKernel, mode: 'user_cancel' | 'teardown') {
  const active = kernel.pairing.activeLink
  kernel.pairing.activeLink = null
  kernel.pairing.attempt.abort()
  if (active === null) return
  const { kind, ticket, link } = active
  if (kind === 'force_rebind' && mode === 'user_cancel') {
    await link.disconnect()
    await markManuallyDisconnected(kernel, ticket, link.id)
    return
  }
  const retired = retireLink(kernel, link)
  // Without a link, the restore after sleep looks for it.
  if (kind === 'force_rebind') showRingOffline(kernel, link.id, 'naturally_offline')
  await retired
}

type CancelCommand = Extract<RingCommand, { type: 'cancel_scan' | 'dismiss_pairing_flow' }>

function resolveFlowAfterCancel(flow: RingPairingFlow, command: CancelCommand): RingPairingFlow {
  if (command.type === 'cancel_scan')
    return isPairingUnderWay(flow) || flow.stage === 'selecting' ? { stage: 'idle' } : flow
  const candidates =
    flow.stage === 'rebind_confirm_required' && command.returnToCandidates !== false ? flow.candidates : []
  return candidates.length > 0 ? { stage: 'selecting', candidates } : { stage: 'idle' }
}

export async function executeCancelOrDismissPairing(kernel: RingFleetKernel, command: CancelCommand) {
  const cancelled = [cancelActivePairingAttempt(kernel, 'user_cancel'), kernel.arbitrator.cancelActiveScan('cancelled')]
  // Before the wait, during which the user may already start the next scan.
  setPairingFlow(kernel, resolveFlowAfterCancel(kernel.getState().pairingFlow, command))
  await Promise.all(cancelled)
  return kernel.succeed()
}
