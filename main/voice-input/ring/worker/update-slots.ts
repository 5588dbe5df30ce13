import type { OtaProgress } from '@tessaloom/ring-sdk'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import type { RingWorkerMessage, RingWorkerRequestOf } from './ble-protocol'
import type { FlashMarks } from './flash-marks'
import type { OwnedClients } from './owned-clients'
import type { SdkOtaClient } from './sdk-ports'

type UpdateRequest = RingWorkerRequestOf<'updateFirmware'>

interface UpdateSlot {
  readonly settled: Deferred<void>
  client: SdkOtaClient | null
  isCancelled: boolean
}

/** The firmware updates in flight, at most one for each device. */
export interface UpdateSlots {
  /** Afterwards the device is not connected. */
  flash(request: UpdateRequest): Promise<void>
  has(deviceId: string): boolean
  assertIdle(deviceId: string): void
  /** Resolves when the update has ended. */
  cancel(deviceId: string): Promise<void>
  cancelAll(): Promise<unknown>
  whenSettled(): Promise<unknown>
}

export interface UpdateSlotsOptions {
  readonly flashMarks: FlashMarks
  readonly owned: OwnedClients
  createOtaClient(): SdkOtaClient
  post(message: RingWorkerMessage): void
}

async function closeQuietly(client: SdkOtaClient | null): Promise<void> {
  // The update's own outcome is what the core needs to know.
  await client?.close().catch(() => {})
}

export function createUpdateSlots({ flashMarks, owned, createOtaClient, post }: UpdateSlotsOptions): UpdateSlots {
  const inFlight = new Map<string, UpdateSlot>()

  function assertIdle(deviceId: string): void {
    if (!inFlight.has(deviceId) && !flashMarks.isSetByOther(deviceId)) return
    const message = `Ring BLE worker firmware update is already in progress for ${deviceId}.`
    throw new RingSdkError('ERR_RING_STATE_CONFLICT', message)
  }

  async function transfer(slot: UpdateSlot, { id, otaScheme, firmware, deviceId, otaOptions }: UpdateRequest) {
    const client = createOtaClient()
    const report = (progress: OtaProgress) => {
      if (!slot.isCancelled) post({ type: 'progress', id, progress: { ...progress } })
    }
    slot.client = client
    client.on('otaProgress', report)
    try {
      await client.startOta(otaScheme, new Uint8Array(firmware), deviceId, otaOptions)
    } finally {
      client.off('otaProgress', report)
      slot.client = null
      await closeQuietly(client)
    }
  }

  async function flash(request: UpdateRequest): Promise<void> {
    const { deviceId } = request
    assertIdle(deviceId)
    owned.requireActive(deviceId)
    const slot: UpdateSlot = { settled: createDeferred(), client: null, isCancelled: false }
    inFlight.set(deviceId, slot)
    const clearMark = flashMarks.set(deviceId)
    try {
      // The update client makes its own connections to the ring and its bootloader.
      await owned.evict(deviceId)
      if (slot.isCancelled)
        throw new RingSdkError('ERR_RING_CANCELLED', `Firmware update for ${deviceId} was cancelled.`)
      await transfer(slot, request)
    } finally {
      clearMark()
      inFlight.delete(deviceId)
      slot.settled.resolve()
    }
  }

  async function cancel(deviceId: string): Promise<void> {
    const slot = inFlight.get(deviceId)
    if (slot === undefined) return
    slot.isCancelled = true
    await Promise.all([closeQuietly(slot.client), slot.settled.promise])
  }

  return {
    flash,
    has: (deviceId) => inFlight.has(deviceId),
    assertIdle,
    cancel,
    cancelAll: () => Promise.all([...inFlight.keys()].map(cancel)),
    whenSettled: () => Promise.all([...inFlight.values()].map(({ settled }) => settled.promise)),
  }
}
