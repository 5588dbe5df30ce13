/*
 * Ends a connection in three ways: at the user's wish, because the radio is blocked, or for good.
 * In each, the Bluetooth id of the connection is read first, then the timers are cleared and a new
 * operation begins, and after that the connection is closed. Interrupting a capture is a separate
 * step that does not touch the connection.
 */
import { RingDomainError } from '#shared/ring-domain/ring-errors'
import { DEFAULT_VOICE_INPUT_RING_NAME } from '#shared/ring-domain/ring-name'
import { type RingRadioBlocker, toRingScanErrorCode } from '#shared/ring-domain/scan-failure'
import { resolveActiveGattBluetoothId } from './link-state'
import type { RingLinkKernel } from './ring-link-kernel'

export function interruptCapture(kernel: RingLinkKernel): void {
  if (!kernel.getState().sessionActive) return
  // Cleared before the callback, so a second call finds no capture and does not tell the owner
  // twice.
  kernel.dispatch({ type: 'SET_SESSION_ACTIVE', active: false })
  kernel.options.onActiveCaptureInterrupted?.('RING_DISCONNECTED')
}

export async function disconnectManually(kernel: RingLinkKernel, { resetDeviceName = false } = {}): Promise<void> {
  const state = kernel.getState()
  if (state.phase.kind === 'updating_firmware') throw new RingDomainError('RING_BUSY')
  const bluetoothId = resolveActiveGattBluetoothId(state)
  const hasOwnName = !['', DEFAULT_VOICE_INPUT_RING_NAME].includes(state.name.trim())
  kernel.timers.clearAll()
  const { opId, isCurrent } = kernel.beginOperation({ type: 'BEGIN_MANUAL_DISCONNECT' })
  if (bluetoothId !== null) {
    // Judged by the state read at the start, because the disconnect has begun by now and the link
    // no longer counts as online. A ring that already has the default name is not written to.
    if (resetDeviceName && hasOwnName && state.phase.kind === 'online')
      await resetBluetoothNameBestEffort(kernel, bluetoothId)
    // A connect that began during the name reset has taken the connection over.
    if (isCurrent() || kernel.getState().manuallyDisconnected) await kernel.closeConnection(bluetoothId)
  }
  kernel.dispatch({ type: 'COMPLETE_MANUAL_DISCONNECT', opId })
}

async function resetBluetoothNameBestEffort({ port, timing, awaitReply }: RingLinkKernel, bluetoothId: string) {
  const written = port.setBtName(bluetoothId, DEFAULT_VOICE_INPUT_RING_NAME)
  // The ring is given up whether it takes the name or not.
  await awaitReply(written, { limitMs: timing.unbindNameResetTimeoutMs }).catch(() => {})
}

export function abortForRadioBlocker(kernel: RingLinkKernel, blocker: RingRadioBlocker): void {
  const state = kernel.getState()
  if (state.phase.kind === 'destroyed') return
  const bluetoothId = resolveActiveGattBluetoothId(state)
  kernel.timers.clearAll()
  // The reason names the blocker, so that the abort can be told from others.
  kernel.abortActiveOperation(new RingDomainError(toRingScanErrorCode(blocker)))
  kernel.beginOperation({ type: 'RADIO_BLOCKED', blocker })
  if (bluetoothId !== null) void kernel.closeConnection(bluetoothId)
  if (state.sessionActive) kernel.options.onActiveCaptureInterrupted?.('RING_DISCONNECTED')
}

/** The owner's `onViewChange` still gets the last view; the observers do not. */
export function destroyLink(kernel: RingLinkKernel): void {
  const state = kernel.getState()
  if (state.phase.kind === 'destroyed') return
  const bluetoothId = resolveActiveGattBluetoothId(state)
  kernel.timers.clearAll()
  // Comes before DESTROY, whose change of state would otherwise still reach the observers.
  for (const slot of Object.values(kernel.observers)) slot.clear()
  kernel.beginOperation({ type: 'DESTROY' })
  if (bluetoothId !== null) void kernel.closeConnection(bluetoothId)
}
