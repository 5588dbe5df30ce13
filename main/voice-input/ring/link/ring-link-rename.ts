/*
 * Gives the connected ring a new name and finds out whether it took it. The name is validated and
 * turned into one or two writes, which run one after the other. After a write the connection is
 * observed: the ring may confirm the name in place, or drop, and then it is scanned for, connected
 * again and checked. A failure puts the link back online, leaves it to slow attempts, or leaves it
 * to whatever has taken over. Since a newer operation can begin during a wait, the steps ask
 * whether theirs is still current before they change the state.
 */
import { isRingDomainError, RingDomainError, type RingErrorCode } from '#shared/ring-domain/ring-errors'
import {
  DEFAULT_VOICE_INPUT_RING_NAME,
  unwrapCoreBluetoothScanName,
  validateVoiceInputRingName,
} from '#shared/ring-domain/ring-name'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { extractRingSdkErrorCode } from '../cause-chain'
import { isRingWorkerUnexpectedExitError } from '../radio/worker-errors'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'
import type { RingDiscoveredDevice } from '../worker/ble-protocol'
import { discoveredToCandidate, matchesRingIdentity } from './link-identity'
import { isInPhase } from './link-state'
import {
  isHardBtNameRejection,
  isLostConnectionError,
  isRenameAlreadyDisconnected,
  observePostRenameDisconnect,
  type RenameStep,
} from './rename-observation'
import { executeAtomicConnectHandshake, type TrackedOperation } from './ring-link-handshake'
import type { RingLinkKernel } from './ring-link-kernel'
import { startOnlineLoops } from './ring-link-polling'
import { scheduleFastReconnectAttempt, scheduleSlowReconnect } from './ring-link-reconnect'

const renameFailed = (cause?: unknown) => new RingDomainError('RING_RENAME_FAILED', { cause })

export async function executeRenameFlow(kernel: RingLinkKernel, rawName: string): Promise<void> {
  const validation = validateVoiceInputRingName(rawName)
  if (!validation.valid)
    throw new RingDomainError(validation.error === 'empty' ? 'RING_NAME_EMPTY' : 'RING_NAME_TOO_LONG')
  for (const name of planFirmwareRenameSteps(kernel.getState().name, validation.name)) await renameOnce(kernel, name)
}

/** The firmware cannot go straight to a name that is the beginning of its current one, so it gets another first. */
function planFirmwareRenameSteps(currentName: string, newName: string): string[] {
  // Going from Ring Pro to Ring takes two steps, from Ring to Ring Pro one. Equal names also give
  // one step, which renameOnce then skips.
  if (currentName === newName || !currentName.startsWith(newName)) return [newName]
  // The new name shares its first letter with the current one here. The name in between must start
  // with another letter, so that neither write goes to the beginning of the name before it. The
  // default name starts with a small c, which would not do for a current name that starts with c
  // as well.
  return [currentName.startsWith('c') ? 'Corvelle' : DEFAULT_VOICE_INPUT_RING_NAME, newName]
}

async function renameOnce(kernel: RingLinkKernel, name: string): Promise<void> {
  const { phase, sessionActive, name: currentName } = kernel.getState()
  if (sessionActive) throw new RingDomainError('RING_BUSY')
  if (phase.kind !== 'online') throw renameFailed()
  // Compared with the state as it is at this step. Nothing is written, and onRenamed is not
  // called.
  if (name === currentName) return

  // Stops the polling for the length of the rename. It has to be started again on the way out, by
  // startOnlineLoops or through a new connection.
  kernel.timers.clearAll()
  const operation = kernel.beginOperation({
    type: 'BEGIN_RENAME',
    requestedName: name,
    currentHandshake: phase.handshake,
  })
  const step: RenameStep = { ...operation, name, bluetoothId: phase.handshake.connectedBluetoothId }
  await writeBtNameForRename(kernel, step)
  const outcome = await observePostRenameDisconnect(kernel, step)
  // The connection has not been seen to drop, but it is of no more use. Closing it and dispatching
  // the disconnect turns this into the case of a ring that dropped, which is handled below.
  if (outcome === 'half_dead_link' && step.isCurrent()) {
    await kernel.closeConnection(step.bluetoothId)
    kernel.dispatch({ type: 'RENAME_OBSERVED_DISCONNECT', opId: step.opId })
  }

  if (outcome === 'aborted' || !step.isCurrent()) throw renameFailed()
  // Asked of the state, because the ring may also drop right after its answer.
  if (isRenameAlreadyDisconnected(kernel, step)) return reconnectRenamedCandidate(kernel, step)
  if (outcome === 'alive_unchanged') {
    restoreOnline(kernel, step, 'RING_RENAME_TIMEOUT')
    throw new RingDomainError('RING_RENAME_TIMEOUT')
  }
  kernel.dispatch({ type: 'COMPLETE_RENAME_IN_PLACE', opId: step.opId, name })
  startOnlineLoops(kernel)
  await announceRename(kernel, name, step.bluetoothId)
}

async function writeBtNameForRename(kernel: RingLinkKernel, step: RenameStep): Promise<void> {
  try {
    await kernel.awaitReply(kernel.port.setBtName(step.bluetoothId, step.name), { signal: step.signal })
  } catch (error) {
    // A newer operation owns the state by now, so nothing may be dispatched or planned for this
    // one.
    if (!step.isCurrent()) throw renameFailed(error)
    // Of the branches below, the one that returns means that the write may have worked, and the
    // observation decides. A clear refusal of the name stays an error even when the connection is
    // gone.
    const blocker = classifyRingRadioBlocker(error)
    const hasDropped = isRenameAlreadyDisconnected(kernel, step)
    if (blocker !== null) kernel.arbitrator.notifyRadioBlocker(blocker)
    else if (isRingWorkerUnexpectedExitError(error)) scheduleFastReconnectAttempt(kernel)
    // Some rings drop the connection to take the name, before they have answered.
    else if (!isHardBtNameRejection(error) && (hasDropped || isLostConnectionError(error))) return
    else if (hasDropped) giveUpConnection(kernel, error)
    else restoreOnline(kernel, step, 'RING_RENAME_FAILED', error)
    throw renameFailed(error)
  }
}

async function reconnectRenamedCandidate(kernel: RingLinkKernel, step: RenameStep): Promise<void> {
  const tracked: TrackedOperation = { operation: step }
  try {
    await announceRename(kernel, step.name, await reconnectAndVerifyName(kernel, step, tracked))
  } catch (error) {
    // The state is left alone for a radio blocker, and a domain error reaches the caller unchanged
    // instead of being turned into a failed rename.
    if (classifyRingRadioBlocker(error) !== null) throw isRingDomainError(error) ? error : renameFailed(error)
    // The connection is given up when nothing newer has taken over and the ring is not online. A
    // ring that came back under another name stays online, and the failure is just recorded.
    if (tracked.operation.isCurrent() && !isInPhase(kernel.getState(), 'online')) giveUpConnection(kernel, error)
    else emitRenameFailureBreadcrumb(kernel, 'RING_RENAME_FAILED', error)
    throw renameFailed(error)
  }
}

/** Returns the Bluetooth id of the new connection. A ring that reports another name stays online under that one. */
async function reconnectAndVerifyName(
  kernel: RingLinkKernel,
  step: RenameStep,
  tracked: TrackedOperation,
): Promise<string> {
  const found = await scanForRenamedCandidate(kernel, step)
  if (found === null || !step.isCurrent()) throw renameFailed()
  const { candidate, confirmedByAdvertisement } = found
  const handshake = await executeAtomicConnectHandshake(kernel, {
    candidate,
    priority: 'foreground',
    isReconnect: true,
    tracked,
  })
  if (handshake === null) throw renameFailed()

  const { connectedBluetoothId } = handshake
  // An advertisement with the new name settles it. Otherwise the ring itself is asked, since the
  // scan may have shown an outdated name.
  const name = confirmedByAdvertisement ? step.name : await readAuthoritativeBtName(kernel, connectedBluetoothId)
  // Dispatched before the comparison, so that the link learns the name the ring reports even when
  // the rename fails.
  kernel.dispatch({ type: 'APPLY_CONFIRMED_NAME', opId: tracked.operation.opId, name })
  if (name !== step.name || !tracked.operation.isCurrent()) throw renameFailed()
  return connectedBluetoothId
}

/** Returns an empty text when the name cannot be read. */
async function readAuthoritativeBtName({ port, awaitReply }: RingLinkKernel, bluetoothId: string): Promise<string> {
  return (await awaitReply(port.getBtName(bluetoothId)).catch(() => '')).trim()
}

/** The system may go on reporting the old name, so the ring is also accepted under any other. */
async function scanForRenamedCandidate(kernel: RingLinkKernel, { name, signal }: RenameStep) {
  const state = kernel.getState()
  const isOwnRing = (device: RingDiscoveredDevice) => matchesRingIdentity(device, state)
  // A scan name such as Ring Pro [New] holds both the cached and the new name, and is reduced to
  // New before the comparison.
  const isRenamed = (device: RingDiscoveredDevice) =>
    isOwnRing(device) &&
    unwrapCoreBluetoothScanName(device.name, { cachedName: state.name, expectedName: name }) === name

  const devices = await kernel.arbitrator.collectScan({
    durationMs: kernel.timing.scanDurationMs,
    priority: 'foreground',
    signal,
    // Seeing the ring under its old name does not end the scan. It goes on through its window,
    // which gives the new name time to show up.
    isComplete: (found) => found.some(isRenamed),
  })
  const renamed = devices.find(isRenamed)
  if (renamed) return { candidate: { ...discoveredToCandidate(renamed), name }, confirmedByAdvertisement: true }
  const device = devices.find(isOwnRing)
  return device ? { candidate: discoveredToCandidate(device), confirmedByAdvertisement: false } : null
}

async function announceRename(kernel: RingLinkKernel, name: string, bluetoothId: string): Promise<void> {
  const { id, macAddress } = kernel.getState()
  await kernel.options.onRenamed?.({ ringId: id, name, bluetoothId, macAddress })
  kernel.recordBreadcrumb('ring_renamed')
}

function restoreOnline(kernel: RingLinkKernel, { opId }: RenameStep, errorCode: RingErrorCode, error?: unknown): void {
  emitRenameFailureBreadcrumb(kernel, errorCode, error)
  kernel.dispatch({ type: 'RESTORE_ONLINE_AFTER_RENAME_TIMEOUT', opId, errorCode })
  startOnlineLoops(kernel)
}

function giveUpConnection(kernel: RingLinkKernel, error: unknown): void {
  emitRenameFailureBreadcrumb(kernel, 'RING_RENAME_FAILED', error)
  // Both callers have just checked that their operation is current, so the active id is theirs.
  kernel.dispatch({ type: 'FAIL_RENAME_AFTER_DISCONNECT', opId: kernel.getState().activeOpId, armSlowReconnect: true })
  scheduleSlowReconnect(kernel, 'RING_RENAME_FAILED')
}

function emitRenameFailureBreadcrumb(kernel: RingLinkKernel, errorCode: RingErrorCode, error: unknown): void {
  const ringIdHash = hashRingDeviceId(kernel.getState().id)
  const context = { ringIdHash, stage: 'rename', errorCode, sdkErrorCode: extractRingSdkErrorCode(error) }
  kernel.options.reporter.recordBreadcrumb({ event: 'ring_rename_failed', level: 'warning', context })
}
