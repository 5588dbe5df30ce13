// The connects that the user asks for. They reject with a `RingDomainError`.
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { isRingWorkerUnexpectedExitError } from '../radio/worker-errors'
import type { RingLinkCandidate, RingLinkState } from './link-state'
import { executeAtomicConnectHandshake, type HandshakeInput, toConnectError } from './ring-link-handshake'
import type { RingLinkKernel, RingLinkOperation } from './ring-link-kernel'
import { enterSlowReconnect, scanForMatchingCandidate, scheduleFastReconnectAttempt } from './ring-link-reconnect'

function buildCandidate(state: RingLinkState, override: Partial<RingLinkCandidate> = {}): RingLinkCandidate {
  return {
    bluetoothId: override.bluetoothId ?? state.bluetoothId,
    macAddress: override.macAddress ?? state.macAddress,
    name: override.name ?? state.name,
    rssi: override.rssi ?? state.rssi,
    protocolVersion: override.protocolVersion ?? state.protocolVersion,
  }
}

async function connectInForeground(kernel: RingLinkKernel, input: Omit<HandshakeInput, 'priority'>): Promise<void> {
  const handshake = await executeAtomicConnectHandshake(kernel, { ...input, priority: 'foreground' })
  if (handshake === null) throw new RingDomainError('RING_DISCONNECTED')
}

export async function connectRingExplicitly(
  kernel: RingLinkKernel,
  override?: Partial<RingLinkCandidate>,
): Promise<void> {
  const tracked = { operation: kernel.currentOperation() }
  try {
    await connectInForeground(kernel, {
      candidate: buildCandidate(kernel.getState(), override),
      isReconnect: false,
      tracked,
    })
  } catch (error) {
    throw settleForegroundConnectFailure(kernel, tracked.operation, error)
  }
}

/** Scans first, because the ring's Bluetooth id may have changed. */
export async function reconnectRingExplicitly(kernel: RingLinkKernel): Promise<void> {
  kernel.timers.clearAll()
  const operation = kernel.beginOperation({
    type: 'BEGIN_CONNECT',
    candidate: buildCandidate(kernel.getState()),
    isReconnect: true,
    maxAttempts: kernel.timing.fastReconnectMaxAttempts,
  })
  const tracked = { operation }
  try {
    const candidate = await scanForMatchingCandidate(kernel, 'foreground', operation.signal)
    if (operation.signal.aborted) throw new RingDomainError('RING_DISCONNECTED')
    if (candidate === null) throw new RingDomainError('RING_NOT_FOUND')
    await connectInForeground(kernel, { candidate, isReconnect: true, tracked })
  } catch (error) {
    throw settleForegroundConnectFailure(kernel, tracked.operation, error)
  }
}

/** A superseded connect leaves the state to its successor, and a blocked radio leaves it to the arbitrator. */
function settleForegroundConnectFailure(
  kernel: RingLinkKernel,
  operation: RingLinkOperation,
  error: unknown,
): RingDomainError {
  const failure = toConnectError(error)
  if (!operation.isCurrent() || classifyRingRadioBlocker(error) !== null) return failure
  if (isRingWorkerUnexpectedExitError(error)) scheduleFastReconnectAttempt(kernel)
  else enterSlowReconnect(kernel, failure.code)
  return failure
}
