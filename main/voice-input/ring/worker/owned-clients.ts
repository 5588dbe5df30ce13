import type { RingConnectionEvents } from '@tessaloom/ring-sdk'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import type { Off } from '#shared/state/disposables'
import { type RingWorkerEvent, serializeWorkerError, stripAudioDiscontinuityRaw } from './ble-protocol'
import type { SdkConnection, SdkDeviceManager } from './sdk-ports'

/** The worker's connected rings: it forwards their events and gives their connections back to the SDK. */
export interface OwnedClients {
  get(deviceId: string): SdkConnection | undefined
  attach(deviceId: string, client: SdkConnection): void
  /** Throws unless the ring is connected, and evicts a client that has silently lost its connection. */
  requireActive(deviceId: string): SdkConnection
  /** Sends the connection's one "disconnected" event and resolves when the SDK has released it. */
  evict(deviceId: string): Promise<void>
  evictAll(): Promise<unknown>
  /** Starts or joins the device's release. It never rejects. */
  release(deviceId: string): Promise<void>
  readonly releases: ReadonlyMap<string, Promise<void>>
}

export function createNoConnectionError(deviceId: string): RingSdkError {
  return new RingSdkError('ERR_RING_STATE_CONFLICT', `Ring BLE worker has no active connection for ${deviceId}.`)
}

export function createOwnedClients(
  manager: SdkDeviceManager,
  postEvent: (event: RingWorkerEvent) => void,
): OwnedClients {
  const entries = new Map<string, { readonly client: SdkConnection; readonly detach: Off }>()
  const releases = new Map<string, Promise<void>>()

  function release(deviceId: string): Promise<void> {
    const pending = releases.get(deviceId)
    if (pending !== undefined) return pending
    const forget = () => void releases.delete(deviceId)
    // A connection that cannot be released is gone already.
    const released = manager.disconnectDevice(deviceId).then(forget, forget)
    releases.set(deviceId, released)
    return released
  }

  function evict(deviceId: string): Promise<void> {
    entries.get(deviceId)?.detach()
    if (entries.delete(deviceId)) postEvent({ event: 'stateChange', deviceId, state: 'disconnected' })
    return release(deviceId)
  }

  function forwardEvents(deviceId: string, client: SdkConnection): Off {
    const on: { [Name in keyof RingConnectionEvents]: (...args: RingConnectionEvents[Name]) => void } = {
      key: (keyCode, raw) => postEvent({ event: 'key', deviceId, keyCode, raw: raw ?? new Uint8Array() }),
      response: (parsed) => postEvent({ event: 'response', deviceId, parsed }),
      audio: (pcm, channels) => postEvent({ event: 'audio', deviceId, pcm, channels }),
      audioDiscontinuity: (notice) =>
        postEvent({ event: 'audioDiscontinuity', deviceId, notice: stripAudioDiscontinuityRaw(notice) }),
      stateChange(state) {
        if (state === 'disconnected') void evict(deviceId)
        else postEvent({ event: 'stateChange', deviceId, state })
      },
      error: (error) => postEvent({ event: 'error', deviceId, error: serializeWorkerError(error) }),
    }
    const emitter: NodeJS.EventEmitter = client
    for (const [name, listener] of Object.entries(on)) emitter.on(name, listener)
    return () => {
      for (const [name, listener] of Object.entries(on)) emitter.off(name, listener)
    }
  }

  return {
    get: (deviceId) => entries.get(deviceId)?.client,
    attach(deviceId, client) {
      entries.get(deviceId)?.detach()
      entries.set(deviceId, { client, detach: forwardEvents(deviceId, client) })
      postEvent({ event: 'stateChange', deviceId, state: client.getState() })
    },
    requireActive(deviceId) {
      const client = entries.get(deviceId)?.client
      if (client?.getState() === 'connected') return client
      if (client !== undefined) void evict(deviceId)
      throw createNoConnectionError(deviceId)
    },
    evict,
    evictAll: () => Promise.all([...entries.keys()].map(evict)),
    release,
    releases,
  }
}
