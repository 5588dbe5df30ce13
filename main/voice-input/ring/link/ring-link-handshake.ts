import {
  isRingDomainError,
  RingDomainError,
  type RingErrorCode,
  readFailureMessage,
} from '#shared/ring-domain/ring-errors'
import { classifyRingRadioBlocker, toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import type { RingRadioPriority } from '../radio/radio-lock'
import { isRingWorkerUnexpectedExitError } from '../radio/worker-errors'
import type { RingSystemInfo } from '../worker/ble-protocol'
import { hasUsableBattery, normalizeBatteryFromSystemControl } from './battery-reading'
import type { RingLinkCandidate, RingLinkHandshake } from './link-state'
import type { RingLinkKernel, RingLinkOperation } from './ring-link-kernel'
import { readDeviceDetails, startOnlineLoops } from './ring-link-polling'

const RING_GESTURE_TOUCH_MODE = 4
const RING_GESTURE_MOTION_MODE = 0

/** The operation that a flow is responsible for. A handshake replaces it with its own. */
export interface TrackedOperation {
  operation: RingLinkOperation
}

export interface HandshakeInput {
  readonly candidate: RingLinkCandidate
  readonly priority: RingRadioPriority
  readonly isReconnect: boolean
  readonly attempt?: number
  readonly terminalErrorCode?: RingErrorCode
  readonly tracked: TrackedOperation
}

function classifyConnectErrorCode(error: unknown, wasGattConnected: boolean): RingErrorCode {
  if (isRingWorkerUnexpectedExitError(error)) return 'RING_DISCONNECTED'
  const blocker = classifyRingRadioBlocker(error)
  if (blocker !== null) return toRingScanErrorCode(blocker)
  return wasGattConnected ? 'RING_INITIALIZATION_FAILED' : 'RING_CONNECT_TIMEOUT'
}

export function toConnectError(error: unknown, { wasGattConnected = false } = {}): RingDomainError {
  if (isRingDomainError(error)) return error
  const code = classifyConnectErrorCode(error, wasGattConnected)
  return new RingDomainError(code, { message: readFailureMessage(error), cause: error })
}

/**
 * The only way for a link to come online. It returns null when a newer operation has superseded it. After a failure the
 * caller decides the next phase.
 */
export async function executeAtomicConnectHandshake(
  kernel: RingLinkKernel,
  { candidate, priority, tracked, ...cycle }: HandshakeInput,
): Promise<RingLinkHandshake | null> {
  const bluetoothId = candidate.bluetoothId ?? kernel.getState().bluetoothId
  if (!bluetoothId) throw new RingDomainError('RING_NOT_FOUND')
  kernel.timers.clearAll()
  const operation = kernel.beginOperation({
    type: 'BEGIN_CONNECT',
    candidate: { ...candidate, bluetoothId },
    maxAttempts: kernel.timing.fastReconnectMaxAttempts,
    ...cycle,
  })
  tracked.operation = operation

  const info = await kernel.arbitrator
    .withRadioLock({ priority, signal: operation.signal }, (signal) =>
      performGattHandshakeSequence(kernel, { ...operation, signal }, bluetoothId),
    )
    .catch((error: unknown) => {
      if (operation.isCurrent()) throw error
      return null
    })
  const { phase } = kernel.getState()
  if (info === null || !operation.isCurrent() || phase.kind !== 'online') return null

  // A ring that answers proves that Bluetooth works.
  kernel.arbitrator.clearRadioBlocker()
  startOnlineLoops(kernel)
  const handshake = await enrichPostConnectDetailsNonFatal(kernel, operation, phase.handshake, info)
  if (!operation.isCurrent()) return null
  kernel.recordBreadcrumb(cycle.isReconnect ? 'ring_reconnected' : 'ring_connected')
  await kernel.options.onReady?.(kernel.getView(), handshake)
  if (operation.isCurrent()) kernel.observers.ready.notify(kernel.getView(), handshake)
  return handshake
}

/** Runs under the radio lock. Every wait is limited, as a silent ring would otherwise hold up all the others. */
async function performGattHandshakeSequence(
  kernel: RingLinkKernel,
  { opId, signal, isCurrent }: RingLinkOperation,
  bluetoothId: string,
): Promise<RingSystemInfo | null> {
  const { port, timing, awaitReply } = kernel
  let wasGattConnected = false
  let hasDropped = false
  // The link itself follows a drop only once it is online.
  const stopWatching = port.on('stateChange', (deviceId, state) => {
    if (deviceId === bluetoothId) hasDropped = state === 'disconnected'
  })
  try {
    await awaitReply(port.connect(bluetoothId), { signal, limitMs: timing.connectTimeoutMs })
    signal.throwIfAborted()
    wasGattConnected = true
    const initialized = port.initializeGestureRecording(bluetoothId, RING_GESTURE_TOUCH_MODE, RING_GESTURE_MOTION_MODE)
    const info = await awaitReply(initialized, { signal })
    signal.throwIfAborted()
    if (hasDropped) throw new RingDomainError('RING_DISCONNECTED')
    kernel.dispatch({
      type: 'COMPLETE_HANDSHAKE',
      opId,
      connectedBluetoothId: bluetoothId,
      firmwareVersion: info.firmwareVersion.trim(),
      hardwareVersion: info.hardwareVersion.trim() || null,
      battery: normalizeBatteryFromSystemControl(info),
    })
    return info
  } catch (error) {
    // Also before the connection is up: the worker may still be making it.
    await kernel.closeConnection(bluetoothId)
    if (signal.aborted || !isCurrent()) return null
    const blocker = classifyRingRadioBlocker(error)
    if (blocker !== null) kernel.arbitrator.notifyRadioBlocker(blocker)
    throw toConnectError(error, { wasGattConnected })
  } finally {
    stopWatching()
  }
}

/** Reads the battery and the firmware version if the handshake lacked them. */
async function enrichPostConnectDetailsNonFatal(
  kernel: RingLinkKernel,
  { opId }: RingLinkOperation,
  handshake: RingLinkHandshake,
  info: RingSystemInfo,
): Promise<RingLinkHandshake> {
  const wanted = { battery: !hasUsableBattery(info), firmwareVersion: handshake.firmwareVersion === '' }
  const { battery, firmwareVersion } = await readDeviceDetails(kernel, handshake.connectedBluetoothId, wanted)
  if (battery === null && firmwareVersion === null) return handshake
  kernel.dispatch({ type: 'APPLY_REFRESHED_DEVICE_DETAILS', opId, battery, firmwareVersion })
  return { ...handshake, firmwareVersion: firmwareVersion ?? handshake.firmwareVersion }
}
