// A lost ring gets a few fast attempts with growing delays, and then slow ones for as long as it stays away.
import { isRingDomainError, RingDomainError, type RingErrorCode } from '#shared/ring-domain/ring-errors'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { isRingScanAbortedError, type RingRadioPriority } from '../radio/radio-lock'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'
import type { RingDiscoveredDevice } from '../worker/ble-protocol'
import { canMarkConnectError } from './connection-transitions'
import { discoveredToCandidate, matchesRingIdentity } from './link-identity'
import { isInPhase, type RingLinkCandidate, resolveActiveGattBluetoothId } from './link-state'
import { computeFastReconnectDelayMs } from './link-timing'
import { executeAtomicConnectHandshake, type TrackedOperation } from './ring-link-handshake'
import type { RingLinkKernel, RingLinkOperation } from './ring-link-kernel'
import { abortForRadioBlocker } from './ring-link-teardown'

/**
 * Passed on through a run of fast attempts: attempt counts up from 1, while the error code stays
 * the same. The link shows that code once the fast attempts are used up, unless the last one
 * failed in the handshake.
 */
interface ReconnectAttempt {
  readonly attempt: number
  readonly terminalErrorCode: RingErrorCode
}

const FIRST_ATTEMPT: ReconnectAttempt = { attempt: 1, terminalErrorCode: 'RING_DISCONNECTED' }

export function stopReconnectTimers({ timers }: RingLinkKernel): void {
  timers.clear('fastReconnect')
  timers.clear('slowReconnect')
}

/** Scans until this link's ring is seen, for one window at most. */
export async function scanForMatchingCandidate(
  kernel: RingLinkKernel,
  priority: RingRadioPriority,
  signal: AbortSignal,
): Promise<RingLinkCandidate | null> {
  const isOwnRing = (device: RingDiscoveredDevice) => matchesRingIdentity(device, kernel.getState())
  const devices = await kernel.arbitrator.collectScan({
    durationMs: kernel.timing.scanDurationMs,
    priority,
    signal,
    isComplete: (found) => found.some(isOwnRing),
  })
  const device = devices.find(isOwnRing)
  return device === undefined ? null : discoveredToCandidate(device)
}

function mayReconnect({ getState, arbitrator }: RingLinkKernel): boolean {
  const { manuallyDisconnected, phase } = getState()
  return !manuallyDisconnected && phase.kind !== 'destroyed' && arbitrator.getRadioBlocker() === null
}

/**
 * A missing callback counts as a free slot.
 */
const hasConnectionSlot = ({ options }: RingLinkKernel) => options.hasConnectionSlot?.() ?? true

/** Returns without an error when the ring is online or a newer operation has taken over. */
async function findAndConnect(
  kernel: RingLinkKernel,
  tracked: TrackedOperation,
  scanPriority: RingRadioPriority,
  attempt: ReconnectAttempt,
): Promise<void> {
  const { signal } = tracked.operation
  const candidate = await scanForMatchingCandidate(kernel, scanPriority, signal)
  if (signal.aborted) return
  // A ring that is seen while no slot is free counts as not found. That way a slow attempt is
  // repeated quietly instead of bringing up an error.
  if (candidate === null || !hasConnectionSlot(kernel)) throw new RingDomainError('RING_NOT_FOUND')
  await executeAtomicConnectHandshake(kernel, { candidate, priority: 'normal', isReconnect: true, tracked, ...attempt })
}

/**
 * Whether it is up to this attempt to plan the next one. It is when somebody else cancelled its scan. It is not after
 * sleep or a radio blocker, whose end wakes the link.
 */
function mustRetry(kernel: RingLinkKernel, operation: RingLinkOperation, error: unknown): boolean {
  // An operation that is no longer current, or whose signal was aborted, has lost its say in what
  // comes next. A retry here would plan timers against whoever took over.
  if (!operation.isCurrent() || operation.signal.aborted || isInPhase(kernel.getState(), 'online')) return false
  const isSuspended = isRingScanAbortedError(error) && error.reason === 'suspended'
  return !isSuspended && classifyRingRadioBlocker(error) === null
}

/**
 * Plans one attempt and returns. A failed attempt comes back here with the next number until
 * fastReconnectMaxAttempts is reached. Both timers are cleared first, so a link has at most one
 * planned attempt. While a blocker is noted nothing is planned.
 */
export function scheduleFastReconnectAttempt(kernel: RingLinkKernel, attempt = FIRST_ATTEMPT): void {
  stopReconnectTimers(kernel)
  const blocker = kernel.arbitrator.getRadioBlocker()
  // A connect that has failed while a blocker is noted must not go on looking like one.
  if (blocker !== null && resolveActiveGattBluetoothId(kernel.getState()) !== null)
    abortForRadioBlocker(kernel, blocker)
  if (!mayReconnect(kernel)) return

  const operation = enterFastReconnect(kernel, attempt)
  // Entering the phase may set off something that begins a newer operation. A timer set after that
  // would work for the old one.
  if (!operation.isCurrent()) return
  const { fastReconnectBaseDelayMs, fastReconnectMaxDelayMs } = kernel.timing
  // In the tests, where a scan of 5 s fails in between, the delays for attempts 1 to 5 come out as
  // 1, 2, 4, 8 and 15 s.
  const delayMs = computeFastReconnectDelayMs(attempt.attempt, fastReconnectBaseDelayMs, fastReconnectMaxDelayMs)
  kernel.timers.set('fastReconnect', delayMs, () => void runFastReconnectAttempt(kernel, operation, attempt))
}

/** Starts the fast attempts again, the first without its delay. */
export function wakeNaturallyOfflineImmediately(kernel: RingLinkKernel): void {
  if (!mayReconnect(kernel) || !isInPhase(kernel.getState(), 'naturally_offline', 'reconnecting', 'error')) return
  stopReconnectTimers(kernel)
  // Without a free slot the fast attempts would fail one after another, so the link goes straight
  // to the slow timer.
  if (!hasConnectionSlot(kernel)) scheduleSlowReconnect(kernel, FIRST_ATTEMPT.terminalErrorCode)
  else void runFastReconnectAttempt(kernel, enterFastReconnect(kernel, FIRST_ATTEMPT), FIRST_ATTEMPT)
}

function enterFastReconnect(kernel: RingLinkKernel, attempt: ReconnectAttempt): RingLinkOperation {
  const maxAttempts = kernel.timing.fastReconnectMaxAttempts
  return kernel.beginOperation({ type: 'ENTER_FAST_RECONNECT', maxAttempts, ...attempt })
}

async function runFastReconnectAttempt(
  kernel: RingLinkKernel,
  operation: RingLinkOperation,
  attempt: ReconnectAttempt,
) {
  // The handshake gets this holder and not the bare operation. If it puts another operation in,
  // the check after a failure judges that one.
  const tracked = { operation }
  try {
    await findAndConnect(kernel, tracked, 'normal', attempt)
  } catch (error) {
    if (mustRetry(kernel, tracked.operation, error)) continueAfterFastFailure(kernel, attempt, error)
  }
}

function continueAfterFastFailure(
  kernel: RingLinkKernel,
  { attempt, terminalErrorCode }: ReconnectAttempt,
  error: unknown,
): void {
  // With a maximum of 5, a failure of attempt 4 plans attempt 5, and a failure of attempt 5 leads
  // to the slow timer. The errors of the earlier attempts are not shown or reported here.
  if (attempt < kernel.timing.fastReconnectMaxAttempts) {
    scheduleFastReconnectAttempt(kernel, { attempt: attempt + 1, terminalErrorCode })
  } else if (isRingDomainError(error) && error.code === 'RING_INITIALIZATION_FAILED') {
    enterSlowReconnect(kernel, error.code)
    // Reported from the last fast attempt and not from the slow ones, so a ring that keeps failing
    // its handshake gives one report for a run of fast attempts.
    kernel.options.reporter.reportFault({
      kind: 'protocol_handshake_failure',
      key: error.code.toLowerCase(),
      cause: error.cause ?? error,
      context: { ringIdHash: hashRingDeviceId(kernel.getState().id), errorCode: error.code, stage: 'handshake' },
    })
  } else {
    enterSlowReconnect(kernel, terminalErrorCode)
  }
}

/** Ends the active operation with the error, and goes on trying in the background. */
export function enterSlowReconnect(kernel: RingLinkKernel, errorCode: RingErrorCode): void {
  kernel.dispatch({ type: 'MARK_CONNECT_ERROR', opId: kernel.getState().activeOpId, errorCode, armSlowReconnect: true })
  scheduleSlowReconnect(kernel, errorCode)
}

/**
 * Aborts the active operation and clears both timers before it shows the error, so that a planned
 * attempt cannot run on beside it. With armSlowReconnect false no new timer is set.
 */
export function markConnectError(kernel: RingLinkKernel, errorCode: RingErrorCode, armSlowReconnect = true): void {
  if (!canMarkConnectError(kernel.getState())) return
  kernel.abortActiveOperation()
  stopReconnectTimers(kernel)
  kernel.dispatch({ type: 'MARK_CONNECT_ERROR', opId: kernel.getState().activeOpId, errorCode, armSlowReconnect })
  if (armSlowReconnect) scheduleSlowReconnect(kernel, errorCode)
}

export function scheduleSlowReconnect(kernel: RingLinkKernel, terminalErrorCode: RingErrorCode): void {
  const { slowReconnectIntervalMs } = kernel.timing
  kernel.timers.clear('slowReconnect')
  // An interval of zero or less turns the slow attempts off. The timer stands for one attempt, and
  // the next is planned after that one has failed.
  if (slowReconnectIntervalMs <= 0 || !mayReconnect(kernel)) return
  kernel.timers.set(
    'slowReconnect',
    slowReconnectIntervalMs,
    () => void runSlowReconnectAttempt(kernel, terminalErrorCode),
  )
}

async function runSlowReconnectAttempt(kernel: RingLinkKernel, terminalErrorCode: RingErrorCode): Promise<void> {
  // Checked again because the link may have changed during the long wait: disconnected by the
  // user, destroyed, blocked or already connecting.
  if (!mayReconnect(kernel) || !isInPhase(kernel.getState(), 'error', 'naturally_offline')) return
  // No new operation begins for the scan, so the link keeps its phase, and an error stays shown or
  // dismissed, while the ring is looked for in the background.
  const tracked = { operation: kernel.currentOperation() }
  try {
    await findAndConnect(kernel, tracked, 'background', { attempt: 1, terminalErrorCode })
  } catch (error) {
    if (mustRetry(kernel, tracked.operation, error)) {
      // A ring that is merely still away must not bring back an error that the user has dismissed.
      const isStillAway = isRingScanAbortedError(error) || (isRingDomainError(error) && error.code === 'RING_NOT_FOUND')
      if (isStillAway) scheduleSlowReconnect(kernel, terminalErrorCode)
      else enterSlowReconnect(kernel, terminalErrorCode)
    }
  }
}
