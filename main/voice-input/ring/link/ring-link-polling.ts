import { RingDomainError, readFailureMessage } from '#shared/ring-domain/ring-errors'
import { isRingWorkerUnexpectedExitError } from '../radio/worker-errors'
import { normalizeBatteryFromStatus } from './battery-reading'
import type { OnlinePhase } from './link-state'
import type { RingLinkKernel } from './ring-link-kernel'
import { isPhaseOf } from './transition-steps'

/** Nothing is asked of a ring while it streams, so that its audio has the connection to itself. */
function isStreamingQuietActive({ getState, clock }: RingLinkKernel): boolean {
  const { sessionActive, phase } = getState()
  return sessionActive || (phase.kind === 'online' && clock.nowMs() < phase.streamingUntilMs)
}

export function stopOnlineTimers({ timers }: RingLinkKernel): void {
  timers.clear('keepAlive')
  timers.clear('rssi')
  timers.clear('deferredRefresh')
}

export function startOnlineLoops(kernel: RingLinkKernel): void {
  const { phase } = kernel.getState()
  stopOnlineTimers(kernel)
  if (phase.kind !== 'online') return
  startLoop(kernel, 'keepAlive', kernel.timing.keepAliveIntervalMs, sendKeepAlive)
  if (phase.rssiSupported) startLoop(kernel, 'rssi', kernel.timing.rssiSampleIntervalMs, sampleRssi)
  armDeferredRefreshTimer(kernel)
}

/** Skips the ticks that fall into a stream, or that come while the last request is still open. */
function startLoop(
  kernel: RingLinkKernel,
  timerId: 'keepAlive' | 'rssi',
  intervalMs: number,
  poll: (kernel: RingLinkKernel, phase: OnlinePhase) => Promise<void>,
): void {
  let isPolling = false

  function tick(): void {
    const { phase } = kernel.getState()
    kernel.timers.set(timerId, intervalMs, tick)
    if (isPolling || phase.kind !== 'online' || isStreamingQuietActive(kernel)) return
    isPolling = true
    void poll(kernel, phase).finally(() => {
      isPolling = false
    })
  }

  if (intervalMs > 0) kernel.timers.set(timerId, intervalMs, tick)
}

/** Whether a failed read is already dealt with: the worker crashed, the link has moved on, or Bluetooth is blocked. */
async function isHandledElsewhere(kernel: RingLinkKernel, opId: number, error: unknown): Promise<boolean> {
  if (isRingWorkerUnexpectedExitError(error) || !isPhaseOf(kernel.getState().phase, 'online', opId)) return true
  return (await kernel.arbitrator.probeRadioBlocker(error)) !== null
}

/** A failure only lowers the link's quality. Reconnecting starts with the worker's "disconnected" event. */
async function sendKeepAlive(kernel: RingLinkKernel, { opId, handshake }: OnlinePhase): Promise<void> {
  const startedAtMs = kernel.clock.nowMs()
  const [read] = await Promise.allSettled([
    kernel.awaitReply(kernel.port.getBatteryStatus(handshake.connectedBluetoothId)),
  ])
  if (read.status === 'rejected' && (await isHandledElsewhere(kernel, opId, read.reason))) return
  const nowMs = kernel.clock.nowMs()
  const battery = read.status === 'fulfilled' ? normalizeBatteryFromStatus(read.value) : null
  const sample = { ok: battery !== null, latencyMs: nowMs - startedAtMs }
  kernel.dispatch({ type: 'RECORD_KEEPALIVE_RESULT', opId, sample, nowMs, battery })
}

async function sampleRssi(kernel: RingLinkKernel, { opId, handshake }: OnlinePhase): Promise<void> {
  const [read] = await Promise.allSettled([kernel.awaitReply(kernel.port.readRssi(handshake.connectedBluetoothId))])
  if (!isPhaseOf(kernel.getState().phase, 'online', opId)) return
  if (read.status === 'fulfilled') {
    kernel.dispatch({ type: 'RECORD_RSSI_SAMPLE', opId, rssi: read.value, supported: true })
  } else if (/does not support live rssi/i.test(readFailureMessage(read.reason))) {
    kernel.timers.clear('rssi')
    kernel.dispatch({ type: 'RECORD_RSSI_SAMPLE', opId, rssi: null, supported: false })
  }
}

/** Reads the wanted details side by side. One that could not be read is null, and its error is in `failures`. */
export async function readDeviceDetails(
  { port, awaitReply }: RingLinkKernel,
  bluetoothId: string,
  wanted: { readonly battery: boolean; readonly firmwareVersion: boolean },
) {
  const reads = await Promise.allSettled([
    wanted.battery ? awaitReply(port.getBatteryStatus(bluetoothId)).then(normalizeBatteryFromStatus) : null,
    wanted.firmwareVersion ? awaitReply(port.getVersion(bluetoothId)) : null,
  ])
  const [battery, version] = reads
  return {
    battery: battery.status === 'fulfilled' ? battery.value : null,
    firmwareVersion: (version.status === 'fulfilled' && version.value?.trim()) || null,
    failures: reads.flatMap((read): unknown[] => (read.status === 'rejected' ? [read.reason] : [])),
  }
}

/** During a stream it returns at once, and the refresh runs when the stream has ended. */
export async function refreshOnlineDeviceInformation(
  kernel: RingLinkKernel,
  forceFirmwareCheck = false,
): Promise<void> {
  const { phase, firmwareVersion: previousVersion } = kernel.getState()
  if (phase.kind !== 'online') return
  if (isStreamingQuietActive(kernel)) {
    kernel.dispatch({ type: 'DEFER_DEVICE_REFRESH', forceFirmwareCheck })
    armDeferredRefreshTimer(kernel)
    return
  }

  const { opId, handshake } = phase
  const wanted = { battery: true, firmwareVersion: true }
  const { battery, firmwareVersion, failures } = await readDeviceDetails(kernel, handshake.connectedBluetoothId, wanted)
  if (failures.length > 0 && (await isHandledElsewhere(kernel, opId, failures[0]))) return
  if (!isPhaseOf(kernel.getState().phase, 'online', opId)) return
  kernel.dispatch({ type: 'APPLY_REFRESHED_DEVICE_DETAILS', opId, battery, firmwareVersion })
  const hasVersionChanged = firmwareVersion !== null && firmwareVersion !== previousVersion
  await kernel.options.onDeviceInfoRefreshed?.(kernel.getState().id, forceFirmwareCheck || hasVersionChanged)
}

export function armDeferredRefreshTimer(kernel: RingLinkKernel): void {
  const { phase } = kernel.getState()
  kernel.timers.clear('deferredRefresh')
  if (phase.kind !== 'online' || phase.deferredRefreshForce === null) return
  const delayMs = Math.max(kernel.timing.streamingQuietWindowMs, phase.streamingUntilMs - kernel.clock.nowMs())
  kernel.timers.set('deferredRefresh', delayMs, () => {
    if (isStreamingQuietActive(kernel)) armDeferredRefreshTimer(kernel)
    else runDeferredRefresh(kernel)
  })
}

function runDeferredRefresh(kernel: RingLinkKernel): void {
  const { phase } = kernel.getState()
  if (phase.kind !== 'online') return
  kernel.dispatch({ type: 'CONSUME_DEFERRED_REFRESH' })
  void refreshOnlineDeviceInformation(kernel, phase.deferredRefreshForce ?? false)
}

/** Polling pauses while the ring erases its file system. */
export async function formatOnlineRingFs(kernel: RingLinkKernel): Promise<void> {
  const { phase } = kernel.getState()
  if (phase.kind !== 'online') throw new RingDomainError('RING_WIPE_FAILED')
  stopOnlineTimers(kernel)
  try {
    const limitMs = kernel.timing.formatTimeoutMs
    await kernel.awaitReply(kernel.port.formatFs(phase.handshake.connectedBluetoothId), { limitMs })
  } catch (cause) {
    throw new RingDomainError('RING_WIPE_FAILED', { cause })
  } finally {
    startOnlineLoops(kernel)
  }
}
