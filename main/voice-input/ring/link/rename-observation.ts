// Finds out what a ring does once it has been given a name: it may confirm it, keep the old one, drop the connection,
// or stop answering on a connection that still looks alive.
import { type RingSdkErrorCode, readFailureMessage } from '#shared/ring-domain/ring-errors'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { createDisposables } from '#shared/state/disposables'
import { extractRingSdkErrorCode } from '../cause-chain'
import type { RingLinkKernel, RingLinkOperation } from './ring-link-kernel'
import { isPhaseOf } from './transition-steps'

export interface RenameStep extends RingLinkOperation {
  readonly name: string
  readonly bluetoothId: string
}

export type RenameOutcome = 'disconnected' | 'aborted' | 'half_dead_link' | 'confirmed_in_place' | 'alive_unchanged'

const LOST_CONNECTION_CODES: readonly (RingSdkErrorCode | null)[] = [
  'ERR_RING_TRANSPORT',
  'ERR_RING_CANCELLED',
  'ERR_RING_TIMEOUT',
]
const LOST_CONNECTION_MESSAGE =
  /command waiter is closed|disconnect|not connected|connection closed|timed out waiting for/i

export function isHardBtNameRejection(error: unknown): boolean {
  const isInvalidArgument = extractRingSdkErrorCode(error) === 'ERR_RING_INVALID_ARGUMENT'
  return isInvalidArgument || /device rejected bluetooth name/i.test(readFailureMessage(error))
}

export function isLostConnectionError(error: unknown): boolean {
  const hasLostConnectionCode = LOST_CONNECTION_CODES.includes(extractRingSdkErrorCode(error))
  return hasLostConnectionCode || LOST_CONNECTION_MESSAGE.test(readFailureMessage(error))
}

function isHalfDeadRenameProbeError(error: unknown): boolean {
  const code = extractRingSdkErrorCode(error)
  return code !== 'ERR_RING_PROTOCOL_MISMATCH' && (code === 'ERR_RING_STATE_CONFLICT' || isLostConnectionError(error))
}

export function isRenameAlreadyDisconnected(kernel: RingLinkKernel, { opId }: RenameStep): boolean {
  const { phase } = kernel.getState()
  return isPhaseOf(phase, 'renaming', opId) && phase.liveBeforeDisconnect === null
}

export async function observePostRenameDisconnect(kernel: RingLinkKernel, step: RenameStep): Promise<RenameOutcome> {
  const { clock, timing } = kernel
  const deadlineMs = clock.nowMs() + timing.renameDisconnectTimeoutMs
  const graceMs = Math.min(timing.renameDisconnectGraceMs, timing.renameDisconnectTimeoutMs)

  const grace = watchConnection(kernel, step, graceMs)
  const outcome = (await grace) ?? (await probeRenameLinkLiveness(kernel, step))
  const remainingMs = deadlineMs - clock.nowMs()
  if (outcome !== 'alive_unchanged' || remainingMs <= 0) return outcome
  return (await watchConnection(kernel, step, remainingMs)) ?? probeRenameLinkLiveness(kernel, step)
}

/** Waits for a drop, an abort or the answer to `ask`, whichever comes first. Returns null when the time is up. */
function watchConnection(
  kernel: RingLinkKernel,
  step: RenameStep,
  limitMs: number,
  ask?: () => Promise<RenameOutcome>,
): Promise<RenameOutcome | null> {
  if (isRenameAlreadyDisconnected(kernel, step)) return Promise.resolve('disconnected')
  if (step.signal.aborted) return Promise.resolve('aborted')
  const owned = createDisposables()
  return new Promise<RenameOutcome | null>((resolve) => {
    const timer = kernel.clock.setTimeout(() => resolve(null), limitMs)
    const onAbort = () => resolve('aborted')
    step.signal.addEventListener('abort', onAbort)
    owned.add(() => timer.cancel())
    owned.add(() => step.signal.removeEventListener('abort', onAbort))
    owned.add(
      kernel.observers.state.subscribe(() => isRenameAlreadyDisconnected(kernel, step) && resolve('disconnected')),
    )
    void ask?.().then(resolve)
  }).finally(owned.dispose)
}

async function probeRenameLinkLiveness(kernel: RingLinkKernel, step: RenameStep): Promise<RenameOutcome> {
  const limitMs = Math.max(1, kernel.timing.renameLivenessProbeTimeoutMs)
  return (await watchConnection(kernel, step, limitMs, () => askForName(kernel, step))) ?? 'half_dead_link'
}

async function askForName({ port, arbitrator }: RingLinkKernel, step: RenameStep): Promise<RenameOutcome> {
  try {
    return (await port.getBtName(step.bluetoothId)).trim() === step.name ? 'confirmed_in_place' : 'alive_unchanged'
  } catch (error) {
    const blocker = step.isCurrent() ? classifyRingRadioBlocker(error) : null
    if (blocker === null) return isHalfDeadRenameProbeError(error) ? 'half_dead_link' : 'alive_unchanged'
    arbitrator.notifyRadioBlocker(blocker)
    return 'aborted'
  }
}
