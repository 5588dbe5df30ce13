import { abortable } from '#shared/async/abortable'
import { createDeferred } from '#shared/async/deferred'
import { classifyRingRadioBlocker, type RingRadioBlocker } from '#shared/ring-domain/scan-failure'
import type { RingClock } from '../ports'
import { isConnectableRing, type RingDiscoveredDevice } from '../worker/ble-protocol'
import type { RingRadioPriority } from './radio-lock'
import type { RingBlePort } from './ring-ble-port'
import { RING_REQUEST_TIMEOUT_MS, withTimeLimit } from './time-limit'

export interface RingScanWindowOptions {
  readonly durationMs?: number
  /** "foreground" by default. */
  readonly priority?: RingRadioPriority
  readonly signal?: AbortSignal
  /** Which devices count; by default rings, but not their chargers. */
  isConnectable?(device: RingDiscoveredDevice): boolean
  /** Ends the window early. */
  isComplete?(devices: readonly RingDiscoveredDevice[]): boolean
}

export type RingRadioProbeOutcome = 'available' | 'inconclusive' | RingRadioBlocker

/** Whoever calls the functions of this file holds the radio lock, and calls `stopPortScan` before letting go of it. */
export interface Scanner {
  readonly port: Pick<RingBlePort, 'scan' | 'stopScan'>
  readonly clock: RingClock
}

export async function stopPortScan({ port, clock }: Scanner): Promise<void> {
  // The next scan replaces one that could not be stopped.
  await withTimeLimit(port.stopScan(), { clock, limitMs: RING_REQUEST_TIMEOUT_MS }).catch(() => {})
}

async function startPortScan(scanner: Scanner, signal: AbortSignal, ...listeners: Parameters<RingBlePort['scan']>) {
  await stopPortScan(scanner)
  signal.throwIfAborted()
  await withTimeLimit(scanner.port.scan(...listeners), {
    clock: scanner.clock,
    limitMs: RING_REQUEST_TIMEOUT_MS,
    signal,
  })
}

/** Returns each device once, the strongest signal first. */
export async function waitScanWindow(
  scanner: Scanner,
  options: RingScanWindowOptions & { readonly durationMs: number; readonly signal: AbortSignal },
): Promise<RingDiscoveredDevice[]> {
  const { signal, isConnectable = isConnectableRing } = options
  const devices = new Map<string, RingDiscoveredDevice>()
  const listDevices = () => [...devices.values()].filter(isConnectable).sort((a, b) => b.rssi - a.rssi)
  const windowEnd = createDeferred()
  const failures: Error[] = []

  function endIfComplete(): void {
    if (options.isComplete?.(listDevices())) windowEnd.resolve()
  }

  function onDevice(device: RingDiscoveredDevice): void {
    if (signal.aborted) return
    devices.set(device.id, device)
    endIfComplete()
  }

  await startPortScan(scanner, signal, onDevice, (error) => {
    failures.push(error)
    windowEnd.resolve()
  })
  endIfComplete()
  const timer = scanner.clock.setTimeout(windowEnd.resolve, options.durationMs)
  await abortable(windowEnd.promise, signal).finally(() => timer.cancel())
  if (failures.length > 0) throw failures.at(-1)
  return listDevices()
}

/** Starts a scan only to see whether the radio accepts it. */
export async function probeRadio(scanner: Scanner, signal: AbortSignal): Promise<RingRadioProbeOutcome> {
  const failures: unknown[] = []
  const remember = (error: unknown) => void failures.push(error)
  await startPortScan(scanner, signal, () => {}, remember).catch(remember)
  return failures.map(classifyRingRadioBlocker).find(Boolean) ?? (failures.length > 0 ? 'inconclusive' : 'available')
}
