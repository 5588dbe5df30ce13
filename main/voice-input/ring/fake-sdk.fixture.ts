import { EventEmitter } from 'node:events'
import type { RingConnectionEvents } from '@tessaloom/ring-sdk'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import { RING_ALLOWED_CUSTOMER_IDS } from '#shared/ring-domain/ring-limits'
import type { RingClientState } from './worker/ble-protocol'
import type { FlashMarks } from './worker/flash-marks'
import type { SdkConnection, SdkDeviceManager } from './worker/sdk-ports'

export const NO_FLASH_MARKS: FlashMarks = { set: () => () => {}, isSetByOther: () => false }
export const never = () => new Promise<never>(() => {})
export const refuse = (error: Error) => () => Promise.reject(error)

/** The protocol version, an accepted customer id and the address. */
function advertise(macAddress: string): Buffer {
  const head = Buffer.from([2, 0, 0, 0, 0])
  head.writeUInt32BE(Number(RING_ALLOWED_CUSTOMER_IDS[0]), 1)
  return Buffer.concat([head, Buffer.from(macAddress.replaceAll(':', ''), 'hex')])
}

export type FakeRing = ReturnType<typeof createFakeRing>

/** A ring that answers at once. A test replaces its `replies` to make it behave otherwise. */
export function createFakeRing(id: string, name: string, macAddress?: string) {
  const readInfo = async () => ({ firmwareVersion: '1.0', hardwareVersion: 'R1', battery: 80, charging: 0 })
  const replies: Omit<SdkConnection, keyof EventEmitter | 'getState'> = {
    initializeGestureRecording: readInfo,
    systemControl: readInfo,
    getBatteryStatus: async () => ({ chargingState: 'notCharging', percent: 79 }),
    getVersion: async () => '1.0',
    getBtName: async (): Promise<string> => ring.name,
    setBtName: async (newName) => {
      ring.name = newName
    },
    readRssi: async () => -61,
    formatFs: async () => {},
    pauseRecording: async () => {},
  }
  const ring = {
    id,
    name,
    manufacturerData: macAddress === undefined ? undefined : advertise(macAddress),
    replies,
    isNear: true,
    rssi: -50,
    state: 'idle' as RingClientState,
    events: new EventEmitter<RingConnectionEvents>(),
    requests: [] as string[],
    beforeConnect: async () => {},
    drop() {
      ring.state = 'disconnected'
      ring.events.emit('stateChange', 'disconnected')
    },
  }
  return ring
}

function openConnection(ring: FakeRing): SdkConnection {
  const record =
    (name: string) =>
    (...args: unknown[]) => {
      ring.requests.push(name)
      return Reflect.get(ring.replies, name)(...args)
    }
  const recorded: FakeRing['replies'] = {
    ...ring.replies,
    ...Object.fromEntries(Object.keys(ring.replies).map((name) => [name, record(name)])),
  }
  ring.state = 'connected'
  ring.events = new EventEmitter()
  return Object.assign(ring.events, recorded, { getState: () => ring.state })
}

/** An SDK without sockets, for tests in fake time. As on a real radio, a connected ring does not advertise. */
export function createFakeSdk(rings: readonly FakeRing[]) {
  const radio = { failure: null as Error | null, scanTimesMs: [] as number[], releasedIds: [] as string[] }
  const cancelConnect = new Map<string, () => void>()

  const manager: SdkDeviceManager = {
    async scan(onDevice) {
      radio.scanTimesMs.push(performance.now())
      if (radio.failure) throw radio.failure
      for (const { id, name, rssi, manufacturerData } of rings.filter(
        (ring) => ring.isNear && ring.state !== 'connected',
      )) {
        onDevice({ id, name, rssi, manufacturerData, isRing: true, isCharger: false })
      }
    },
    stopScan: async () => {},
    async connectDevice(deviceId) {
      const ring = rings.find(({ id, isNear }) => id === deviceId && isNear)
      if (radio.failure) throw radio.failure
      if (ring === undefined) throw new RingSdkError('ERR_RING_TIMEOUT', 'Timed out waiting for the ring.')
      await new Promise((resolve, reject) => {
        cancelConnect.set(deviceId, () => reject(new RingSdkError('ERR_RING_CANCELLED', 'Connection closed.')))
        ring.beforeConnect().then(resolve, reject)
      })
      return openConnection(ring)
    },
    async disconnectDevice(deviceId) {
      radio.releasedIds.push(deviceId)
      cancelConnect.get(deviceId)?.()
      for (const ring of rings) if (ring.id === deviceId) ring.state = 'disconnected'
    },
  }

  /** Ends everything that the SDK's process holds or is about to hold. */
  function crash(): void {
    for (const cancel of cancelConnect.values()) cancel()
    for (const ring of rings) ring.state = 'disconnected'
  }
  return { manager, radio, crash }
}
