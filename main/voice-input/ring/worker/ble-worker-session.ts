/*
 * Answers the core's requests by handing each to the part that keeps the matching state: connects
 * in flight, owned clients or firmware updates. A message is checked, executed and answered under
 * its own id, while scan finds, progress and ring events go out through the same `post`. The
 * connect and update parts share one `owned` object, so a ring's client has a single keeper
 * whichever of them is at work.
 */
import { parseRingAdvMac, parseRingAdvStatus, type RingClientOptions, type RingDeviceReport } from '@tessaloom/ring-sdk'
import { createSerialQueue } from '#shared/async/serial-queue'
import { unwrapCoreBluetoothScanName } from '#shared/ring-domain/ring-name'
import {
  hasWorkerRequestId,
  isRingBleWorkerRequest,
  type RingDiscoveredDevice,
  type RingWorkerEvent,
  type RingWorkerMessage,
  type RingWorkerRequest,
  type RingWorkerResult,
  serializeWorkerError,
} from './ble-protocol'
import { createConnectSlots } from './connect-slots'
import { dispatchDeviceCommand, toVoidResult } from './device-commands'
import type { FlashMarks } from './flash-marks'
import { createNoConnectionError, createOwnedClients } from './owned-clients'
import type { SdkDeviceManager, SdkOtaClient } from './sdk-ports'
import { createUpdateSlots } from './update-slots'

export interface RingBleWorkerSessionOptions {
  readonly manager: SdkDeviceManager
  readonly clientOptions: RingClientOptions
  readonly flashMarks: FlashMarks
  createOtaClient(): SdkOtaClient
  post(message: RingWorkerMessage): void
}

export interface RingBleWorkerSession {
  /** Requests run side by side, and each gets exactly one reply. */
  handleParentPortMessage(event: { readonly data: unknown }): void
  disconnectAll(): Promise<void>
  /** Disconnects the other rings at once, and resolves when every flash has ended. */
  finishFlashes(): Promise<void>
}

/**
 * The SDK may leave out the address and protocol version, and the protocol wants null for that. A
 * version given directly wins over the one parsed from the advertisement.
 */
function toNativeDiscoveredDevice(report: RingDeviceReport): RingDiscoveredDevice {
  const { manufacturerData, communicationProtocolVersion } = report
  return {
    ...report,
    name: unwrapCoreBluetoothScanName(report.name),
    macAddress: parseRingAdvMac(manufacturerData) ?? null,
    protocolVersion: communicationProtocolVersion ?? parseRingAdvStatus(manufacturerData)?.protocolVersion ?? null,
  }
}

export function createRingBleWorkerSession(options: RingBleWorkerSessionOptions): RingBleWorkerSession {
  const { manager, clientOptions, flashMarks, createOtaClient, post } = options
  const postEvent = (payload: RingWorkerEvent) => post({ type: 'event', payload })
  const owned = createOwnedClients(manager, postEvent)
  const connects = createConnectSlots({ manager, clientOptions, owned, postEvent })
  const updates = createUpdateSlots({ flashMarks, owned, createOtaClient, post })
  // Scan and stopScan share this queue, so that a stop does not overtake the scan it is meant for.
  const controlScan = createSerialQueue()

  // Devices and scan errors leave as messages without an id. The promise decides only the reply to
  // the scan request.
  function scan(): Promise<void> {
    return manager.scan(
      (report) => post({ type: 'discover', device: toNativeDiscoveredDevice(report) }),
      (error) => post({ type: 'scanError', error: serializeWorkerError(error) }),
    )
  }

  // An update is asked first because it has taken the ring over from the owned clients. After that
  // come a connect in flight, an owned client and a release under way, and only a ring with none
  // of these is an error.
  async function disconnect(deviceId: string): Promise<void> {
    if (updates.has(deviceId)) return updates.cancel(deviceId)
    // Read before the cancel, since the slot is gone once the connect has ended.
    const wasConnecting = connects.has(deviceId)
    if (wasConnecting) await connects.cancel(deviceId)
    if (owned.get(deviceId) !== undefined) return owned.evict(deviceId)
    // Stopping the connect was all there was to do, so the request succeeds.
    if (wasConnecting) return
    if (!owned.releases.has(deviceId)) throw createNoConnectionError(deviceId)
    return owned.release(deviceId)
  }

  // Connects are cancelled first, so that none of them attaches a client after the eviction. The
  // last step waits for releases that had begun earlier.
  async function disconnectConnected(): Promise<void> {
    await connects.cancelAll()
    await owned.evictAll()
    await Promise.all(owned.releases.values())
  }

  async function execute(request: RingWorkerRequest): Promise<RingWorkerResult> {
    switch (request.method) {
      case 'ping':
        return { kind: 'void' }
      case 'scan':
        return toVoidResult(controlScan(scan))
      case 'stopScan':
        return toVoidResult(controlScan(() => manager.stopScan()))
      case 'connect':
        // Throws while the ring is being updated. Inside this async function that becomes a
        // rejection, and so an error reply.
        updates.assertIdle(request.deviceId)
        return toVoidResult(connects.connect(request))
      case 'disconnect':
        return toVoidResult(disconnect(request.deviceId))
      case 'updateFirmware':
        return toVoidResult(updates.flash(request))
      // The remaining methods need a connected ring, and `requireActive` throws when there is
      // none.
      default:
        return dispatchDeviceCommand(owned.requireActive(request.deviceId), request)
    }
  }

  // Failures become an error reply with the same id, which is why the caller can drop the promise.
  async function handleRequest(request: RingWorkerRequest): Promise<void> {
    try {
      post({ type: 'result', id: request.id, result: await execute(request) })
    } catch (error) {
      post({ type: 'error', id: request.id, error: serializeWorkerError(error) })
    }
  }

  return {
    handleParentPortMessage({ data }) {
      if (isRingBleWorkerRequest(data)) {
        void handleRequest(data)
      } else if (hasWorkerRequestId(data)) {
        const error = { message: 'Invalid Ring BLE worker request.', code: 'ERR_RING_INVALID_ARGUMENT' } as const
        post({ type: 'error', id: data.id, error })
      }
    },
    async disconnectAll() {
      // Cancels running flashes, whereas `finishFlashes` lets them run to their end.
      await Promise.all([updates.cancelAll(), disconnectConnected()])
    },
    async finishFlashes() {
      await Promise.all([updates.whenSettled(), disconnectConnected()])
    },
  }
}
