/*
 * Turns method calls on rings into requests to a single worker process, and the worker's messages
 * into results and listener calls. The worker is started by the first request that needs it; a
 * channel carries one run of it, and when that run ends the shared state is reset so that the next
 * request opens a new one. Connected rings, running updates and scan listeners are tracked here,
 * because they decide who is told about a lost worker and when it may be killed.
 */
import { assertNever } from '#shared/state/assert-never'
import type { RingClock } from '../ports'
import { createSubscriptionSlot, type SubscriptionSlot } from '../subscription-slot'
import type { RingReporter } from '../telemetry/ring-reporter'
import {
  deserializeWorkerError,
  type RingDiscoveredDevice,
  type RingOtaProgress,
  type RingWorkerEvent,
  type RingWorkerResult,
} from '../worker/ble-protocol'
import type { RingBlePort, RingPortEvents } from './ring-ble-port'
import { openWorkerChannel, type WorkerCall, type WorkerChannel, type WorkerNotice } from './worker-channel'
import { formatExitCodeKey, RingWorkerUnexpectedExitError } from './worker-errors'
import type { RingWorkerHost } from './worker-host'

export interface RingUtilityClientOptions {
  readonly host: RingWorkerHost
  readonly clock: RingClock
  readonly reporter: RingReporter
}

type ResultKind = RingWorkerResult['kind']
type ResultOf<Kind> = Extract<RingWorkerResult, { kind: Kind }>
/**
 * One slot for each port event, so an event added to RingPortEvents does not compile until it has
 * a slot.
 */
type PortListeners = { readonly [Name in keyof RingPortEvents]: SubscriptionSlot<RingPortEvents[Name]> }

interface ScanListeners {
  onDevice(device: RingDiscoveredDevice): void
  onError?(error: Error): void
}

/**
 * Narrows the result for the caller. A reply of another kind fails that one request and leaves the
 * worker running.
 */
function assertKind<Kind extends ResultKind>(result: RingWorkerResult, kind: Kind): asserts result is ResultOf<Kind> {
  if (result.kind === kind) return
  if (kind === 'void') throw new Error(`Unexpected BLE worker response kind: ${result.kind}`)
  throw new Error(`Expected ${kind} payload, got ${result.kind}`)
}

function notifyListeners(listeners: PortListeners, event: RingWorkerEvent): void {
  const { deviceId } = event
  switch (event.event) {
    case 'stateChange':
      listeners.stateChange.notify(deviceId, event.state)
      break
    case 'key':
      listeners.key.notify(deviceId, event.keyCode, Buffer.from(event.raw))
      break
    case 'audio':
      listeners.audio.notify(deviceId, event.pcm, event.channels)
      break
    case 'audioDiscontinuity':
      listeners.audioDiscontinuity.notify(deviceId, event.notice)
      break
    case 'response':
      listeners.response.notify(deviceId, event.parsed)
      break
    case 'error':
      listeners.deviceError.notify(deviceId, deserializeWorkerError(event.error))
      break
    default:
      // Fails to compile when a new kind of event has no case above.
      assertNever(event)
  }
}

/** One client and one worker serve all rings. */
export function createRingUtilityClient({ host, clock, reporter }: RingUtilityClientOptions): RingBlePort {
  const listeners: PortListeners = {
    stateChange: createSubscriptionSlot(),
    key: createSubscriptionSlot(),
    audio: createSubscriptionSlot(),
    audioDiscontinuity: createSubscriptionSlot(),
    response: createSubscriptionSlot(),
    deviceError: createSubscriptionSlot(),
    workerUnexpectedExit: createSubscriptionSlot(),
  }
  /** The rings for which the worker may hold a connection. */
  const managedDeviceIds = new Set<string>()
  // While this set is not empty, a hanging worker is not killed, and a ring in it ignores
  // `disconnect`.
  const updatingDeviceIds = new Set<string>()
  /** Updates that the worker failed to cancel. */
  const stuckDeviceIds = new Set<string>()
  // Null while no worker runs; the next `ask` then opens one.
  let channel: WorkerChannel | null = null
  // Compared by identity, so that a late reply to an older scan cannot remove the listeners of a
  // newer one.
  let scanListeners: ScanListeners | null = null
  // The number of the current run, or of the next one while none is running.
  let generation = 1
  // Goes on counting across restarts, and the channel's pings take their ids from it too.
  let nextRequestId = 1
  let isDestroyed = false

  function routeNotice(notice: WorkerNotice): void {
    if (notice.type === 'discover') scanListeners?.onDevice(notice.device)
    else if (notice.type === 'scanError') scanListeners?.onError?.(deserializeWorkerError(notice.error))
    else if (notice.type === 'log') host.onWorkerLog(notice)
    else routeEvent(notice.payload)
  }

  function routeEvent(event: RingWorkerEvent): void {
    // The set is updated before the listeners run, so a listener that restarts the worker finds it
    // current.
    if (event.event === 'stateChange' && event.state === 'connected') managedDeviceIds.add(event.deviceId)
    if (event.event === 'stateChange' && event.state === 'disconnected') managedDeviceIds.delete(event.deviceId)
    notifyListeners(listeners, event)
  }

  // Runs synchronously when a run ends, after its requests were rejected but before their callers
  // continue. The state is reset before anyone is notified, so a listener that makes a new request
  // gets a new worker with the next generation.
  function settleWorkerEnd(error: Error): void {
    // Copied first, because the set is cleared below and the listeners still need the ids.
    const droppedDeviceIds = [...managedDeviceIds]
    const scan = scanListeners
    channel = null
    scanListeners = null
    generation += 1
    managedDeviceIds.clear()
    scan?.onError?.(error)
    // An intended end stops here: `restartWorker` notifies the owners itself, and `destroy` tells
    // them nothing.
    if (!(error instanceof RingWorkerUnexpectedExitError)) return

    const { exitCode, exitedGeneration } = error
    reporter.reportFault({
      kind: 'worker_unexpected_exit',
      key: formatExitCodeKey(exitCode),
      cause: error,
      context: { exitCode },
      dedupKey: `worker_gen_${exitedGeneration}`,
    })
    for (const deviceId of droppedDeviceIds) listeners.stateChange.notify(deviceId, 'disconnected')
    listeners.workerUnexpectedExit.notify({ exitedGeneration, nextGeneration: generation, exitCode, droppedDeviceIds })
  }

  // Nothing is awaited before the call reaches the channel, so requests are posted in the order in
  // which the methods were called.
  async function ask<Kind extends ResultKind>(
    kind: Kind,
    call: WorkerCall,
    onProgress?: (progress: RingOtaProgress) => void,
  ): Promise<ResultOf<Kind>> {
    if (isDestroyed) throw new Error('Ring BLE utility process was destroyed.')
    channel ??= openWorkerChannel({
      host,
      clock,
      generation,
      takeRequestId: () => nextRequestId++,
      onNotice: routeNotice,
      // Asked anew each time a hang is detected, so a kill held back by an update can still happen
      // at a later ping.
      canKill: () => updatingDeviceIds.size === 0,
      onEnd: settleWorkerEnd,
    })
    const result = await channel.call(call, onProgress)
    assertKind(result, kind)
    return result
  }

  async function order(call: WorkerCall, onProgress?: (progress: RingOtaProgress) => void): Promise<void> {
    await ask('void', call, onProgress)
  }

  function restartWorker(): void {
    if (isDestroyed) return
    // `terminate` clears the set through `settleWorkerEnd`, so the ids have to be copied before
    // it.
    const droppedDeviceIds = [...managedDeviceIds]
    // With two stuck updates, the first to be rejected would otherwise find the other still listed
    // and restart the new worker as well.
    stuckDeviceIds.clear()
    // The generation moves on even without a worker, so a restart is visible in it either way.
    if (channel === null) generation += 1
    else channel.terminate()
    for (const deviceId of droppedDeviceIds) listeners.stateChange.notify(deviceId, 'disconnected')
    reporter.recordBreadcrumb({ event: 'worker_restarted' })
  }

  // Restarts only when every running update is stuck. With a stuck and b flashing it waits; b's
  // end calls it again, and then it restarts.
  function restartIfStuck(): void {
    const isFlashing = [...updatingDeviceIds].some((deviceId) => !stuckDeviceIds.has(deviceId))
    if (stuckDeviceIds.size > 0 && !isFlashing) restartWorker()
  }

  // The ring is forgotten before the worker answers, so a crash in between does not report it as
  // dropped.
  async function release(deviceId: string): Promise<void> {
    managedDeviceIds.delete(deviceId)
    if (channel !== null) await order({ method: 'disconnect', deviceId })
  }

  /** A scan that has started meanwhile keeps its listeners. */
  function endScan(scan: ScanListeners | null): void {
    if (scanListeners === scan) scanListeners = null
  }

  return {
    async scan(onDevice, onError) {
      const scan = { onDevice, onError }
      scanListeners = scan
      // A scan that could not start must not leave its listeners behind.
      await order({ method: 'scan' }).catch((error: unknown) => {
        endScan(scan)
        throw error
      })
    },
    async stopScan() {
      // Remembered before the request, since another scan may start while the worker is stopping
      // this one. The listeners go even if the stop fails.
      const scan = scanListeners
      if (channel !== null) await order({ method: 'stopScan' }).finally(() => endScan(scan))
    },
    async connect(deviceId) {
      try {
        const pixels = host.getHidScreenPixels()
        // Added before the request, so that a crash during the connection attempt also reports
        // this ring as disconnected.
        managedDeviceIds.add(deviceId)
        await order({ method: 'connect', deviceId, ...pixels })
      } catch (error) {
        managedDeviceIds.delete(deviceId)
        throw error
      }
    },
    async disconnect(deviceId) {
      // During an update this resolves without doing anything; `cancelFirmwareUpdate` calls
      // `release` directly and so gets past the check.
      if (!updatingDeviceIds.has(deviceId)) await release(deviceId)
    },
    async initializeGestureRecording(deviceId, touch, gesture, system) {
      // The key is left out when `system` is undefined, while a value such as 0 is still sent.
      const modes = { touch, gesture, ...(system !== undefined && { system }) }
      return (await ask('systemControl', { method: 'initializeGestureRecording', deviceId, ...modes })).info
    },
    syncTime: (deviceId, timestampMs) => order({ method: 'syncTime', deviceId, timestampMs }),
    getBatteryStatus: async (deviceId) => (await ask('batteryStatus', { method: 'getBatteryStatus', deviceId })).status,
    getVersion: async (deviceId) => (await ask('version', { method: 'getVersion', deviceId })).version,
    getHardwareVersion: async (deviceId) => (await ask('version', { method: 'getHardwareVersion', deviceId })).version,
    systemControl: async (deviceId) => (await ask('systemControl', { method: 'systemControl', deviceId })).info,
    getBtName: async (deviceId) => (await ask('btName', { method: 'getBtName', deviceId })).name,
    setBtName: (deviceId, name) => order({ method: 'setBtName', deviceId, name }),
    readRssi: async (deviceId) => (await ask('rssi', { method: 'readRssi', deviceId })).rssi,
    formatFs: (deviceId) => order({ method: 'formatFs', deviceId }),
    pauseRecording: (deviceId) => order({ method: 'pauseRecording', deviceId }),
    updateFirmware(deviceId, firmware, onProgress, otaOptions) {
      const update = { otaScheme: 'NORDIC', deviceId, firmware, ...(otaOptions && { otaOptions }) } as const
      // Registered before the request, so the worker is protected from the start of the update.
      updatingDeviceIds.add(deviceId)
      return order({ method: 'updateFirmware', ...update }, onProgress).finally(() => {
        updatingDeviceIds.delete(deviceId)
        stuckDeviceIds.delete(deviceId)
        // Both sets must have lost this ring first, or it would still count as flashing or stuck.
        restartIfStuck()
      })
    },
    cancelFirmwareUpdate: release,
    // Does not settle the update itself. Its promise is rejected when the worker is terminated, at
    // once if no other ring is flashing.
    abandonFirmwareUpdate(deviceId) {
      if (!updatingDeviceIds.has(deviceId)) return
      stuckDeviceIds.add(deviceId)
      restartIfStuck()
    },
    isUpdatingFirmware: () => updatingDeviceIds.size > 0,
    on: (event, listener) => listeners[event].subscribe(listener),
    off: (event, listener) => listeners[event].unsubscribe(listener),
    getGeneration: () => generation,
    restartWorker,
    isDestroyed: () => isDestroyed,
    destroy() {
      // Set before the worker ends, so a scan listener that reacts to the end with a new request
      // gets an error instead of a new worker.
      isDestroyed = true
      channel?.terminate()
      for (const slot of Object.values(listeners)) slot.clear()
    },
  }
}
