/*
 * Runs connects so that a newer request for a device cancels and replaces the older one. Each
 * connect registers a slot, waits for its predecessor and for running releases, and then reuses
 * the connected client or opens a new one. Cancelling only sets a flag and starts a release, so
 * the connect itself checks the flag after its waits and ends with an error.
 */
import type { RingClientOptions } from '@tessaloom/ring-sdk'
import { createDeferred, type Deferred } from '#shared/async/deferred'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import type { RingWorkerEvent, RingWorkerRequestOf } from './ble-protocol'
import type { OwnedClients } from './owned-clients'
import type { SdkDeviceManager } from './sdk-ports'

interface ConnectSlot {
  readonly deviceId: string
  /**
   * Resolved even when the connect fails, so those who wait for it never receive its error.
   */
  readonly settled: Deferred<void>
  /**
   * Tells a cancel whether the manager has been called, and so whether there is something to
   * release.
   */
  phase: 'preparing' | 'connecting'
  isCancelled: boolean
}

/** The connects in flight. For each device the latest one wins. */
export interface ConnectSlots {
  connect(request: RingWorkerRequestOf<'connect'>): Promise<void>
  has(deviceId: string): boolean
  /** Resolves when the connect has ended. */
  cancel(deviceId: string): Promise<void>
  cancelAll(): Promise<unknown>
}

export interface ConnectSlotsOptions {
  readonly manager: SdkDeviceManager
  readonly clientOptions: RingClientOptions
  readonly owned: OwnedClients
  postEvent(event: RingWorkerEvent): void
}

function createCancelledError({ deviceId }: ConnectSlot): RingSdkError {
  return new RingSdkError('ERR_RING_CANCELLED', `Connection to ${deviceId} was cancelled before completion.`)
}

export function createConnectSlots({ manager, clientOptions, owned, postEvent }: ConnectSlotsOptions): ConnectSlots {
  const inFlight = new Map<string, ConnectSlot>()

  async function cancelSlot(slot: ConnectSlot | undefined): Promise<void> {
    if (slot === undefined) return
    slot.isCancelled = true
    const released = slot.phase === 'connecting' ? owned.release(slot.deviceId) : owned.releases.get(slot.deviceId)
    await Promise.all([released, slot.settled.promise])
  }

  /** Returns whether the device is connected already. */
  async function prepare(slot: ConnectSlot): Promise<boolean> {
    const { deviceId } = slot
    // The radio must not connect one ring while it still releases another.
    if (owned.releases.size > 0) await Promise.all(owned.releases.values())
    // The cancel may have come during the wait above.
    if (slot.isCancelled) throw createCancelledError(slot)
    const client = owned.get(deviceId)
    if (client?.getState() === 'connected') return true
    // A client that is no longer connected has to go before a new one is opened.
    if (client !== undefined) await owned.evict(deviceId)
    return false
  }

  async function open(slot: ConnectSlot, options: RingClientOptions): Promise<void> {
    const { deviceId } = slot
    if (slot.isCancelled) throw createCancelledError(slot)
    // Set right before the call with no wait between, so a cancel from here on releases the
    // device.
    slot.phase = 'connecting'
    const client = await manager.connectDevice(deviceId, options)
    // The client may have dropped by now, so the state is checked as well as the flag.
    if (!slot.isCancelled && client.getState() === 'connected') return owned.attach(deviceId, client)

    // A newer connect takes the device over, unless it has been cancelled too.
    const successor = inFlight.get(deviceId)
    // With a newer live connect in the map, a release would take the ring away from it. After a
    // plain disconnect the successor is this slot itself, so the release goes ahead.
    const isTakenOver = successor !== slot && (owned.get(deviceId) !== undefined || successor?.isCancelled === false)
    if (!isTakenOver) await owned.release(deviceId)
    throw createCancelledError(slot)
  }

  async function connect({ deviceId, hidWidth, hidHeight }: RingWorkerRequestOf<'connect'>): Promise<void> {
    const previous = inFlight.get(deviceId)
    const slot: ConnectSlot = { deviceId, settled: createDeferred(), phase: 'preparing', isCancelled: false }
    // Registered before the first wait, so a third connect finds and cancels this one and not the
    // first.
    inFlight.set(deviceId, slot)
    try {
      if (previous !== undefined) await cancelSlot(previous)
      if (await prepare(slot)) postEvent({ event: 'stateChange', deviceId, state: 'connected' })
      else await open(slot, { ...clientOptions, hidWidth, hidHeight })
    } finally {
      // A newer connect may have replaced the entry, and that one must stay.
      if (inFlight.get(deviceId) === slot) inFlight.delete(deviceId)
      slot.settled.resolve()
    }
  }

  return {
    connect,
    has: (deviceId) => inFlight.has(deviceId),
    cancel: (deviceId) => cancelSlot(inFlight.get(deviceId)),
    // Works on a copy, because slots remove themselves from the map as they end.
    cancelAll: () => Promise.all([...inFlight.values()].map(cancelSlot)),
  }
}
