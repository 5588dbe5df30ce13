import path from 'node:path'
import type { MainLogger } from '#main/lib/logger'
import { createDisposables } from '#shared/state/disposables'
import type { VoiceInputAudioSource } from '../ports/recording-services'
import { createRingDeviceGateway } from './account/device-gateway'
import { createRingDeviceStore } from './account/device-store'
import type { RingCaptureEngineOptions } from './capture/capture-context'
import { createRingCaptureEngine } from './capture/capture-engine'
import { loadRingAudioGlue } from './capture/glue-loader'
import { createRingFirmwareCache } from './firmware/firmware-cache'
import { createRingFirmwareService, type FirmwarePick } from './firmware/firmware-service'
import { createRingPowerSaveGuard, type PowerSaveBlockerPort } from './firmware/power-save-guard'
import { createRingFleetCoordinator, type RingFleetCoordinator } from './fleet/fleet-coordinator'
import type { RingFleetOptions } from './fleet/fleet-kernel'
import { systemRingClock as clock } from './ports'
import { createRingRadioArbitrator } from './radio/radio-arbitrator'
import { RING_REQUEST_TIMEOUT_MS, withTimeLimit } from './radio/time-limit'
import { createRingUtilityClient } from './radio/utility-client'
import type { RingWorkerHost } from './radio/worker-host'

type FleetOption = 'reporter' | 'initialRevision' | 'timings' | 'getActiveUserId' | 'onActiveUserChange' | 'resolveAuth'

export interface RingRuntimeOptions
  extends Pick<RingFleetOptions, FleetOption>,
    Pick<RingCaptureEngineOptions, 'host' | 'audioDump' | 'createM4aEncoder'> {
  readonly workerHost: RingWorkerHost
  readonly userDataDir: string
  readonly powerMonitor: Pick<NodeJS.EventEmitter, 'on' | 'off'>
  readonly powerSaveBlocker: PowerSaveBlockerPort
  readonly fetch: typeof fetch
  readonly log: MainLogger
  pickLocalFirmwareZip(): Promise<FirmwarePick>
}

/** Everything about the ring, from its Bluetooth worker to the audio source of the voice session. */
export interface RingRuntime extends Pick<RingFleetCoordinator, 'executeRingCommand' | 'getSnapshot' | 'subscribe'> {
  readonly source: VoiceInputAudioSource
  /** Resolves when the remembered rings have been looked for. */
  start(): Promise<void>
  /** Uses the radio once, which makes the system ask for the Bluetooth permission. */
  probeBluetoothPermission(): Promise<void>
  /** Whether firmware is being written to a ring. It may stay true after `destroy` was called. */
  isFlashing(): boolean
  /** The worker ends last, and only once every flash has settled. Every call returns the same promise. */
  destroy(): Promise<void>
}

export function createRingRuntime(options: RingRuntimeOptions): RingRuntime {
  const { reporter, userDataDir, powerMonitor } = options
  const services = { clock, reporter, fetch: options.fetch }
  const port = createRingUtilityClient({ host: options.workerHost, clock, reporter })
  const powerSaveGuard = createRingPowerSaveGuard(options.powerSaveBlocker)
  const arbitrator = createRingRadioArbitrator({
    ...services,
    port,
    onBatchTransition: (batch) => coordinator.runAtomicBatch(batch),
  })
  const capture = createRingCaptureEngine({
    ...options,
    clock,
    loadGlue: loadRingAudioGlue,
    stopRingStream,
    onCapturingRingChange: (ringId) => coordinator.notifyCaptureSessionActive(ringId),
  })
  const coordinator: RingFleetCoordinator = createRingFleetCoordinator({
    ...options,
    clock,
    port,
    arbitrator,
    powerSaveGuard,
    captureSink: capture,
    gateway: createRingDeviceGateway(services),
    store: createRingDeviceStore(options),
    firmwareService: createRingFirmwareService({
      ...options,
      clock,
      cache: createRingFirmwareCache({ ...services, cacheDirectory: path.join(userDataDir, 'ring-firmware') }),
      isRecordingActive: (ringId) => capture.isRecordingActive() && capture.getPrimaryRingId() === ringId,
    }),
  })
  let destruction: Promise<void> | null = null

  async function stopRingStream(ringId: string): Promise<void> {
    const bluetoothId = coordinator.getSnapshot().rings.find(({ id }) => id === ringId)?.bluetoothId
    if (!bluetoothId) throw new Error('Ring is no longer connected.')
    await withTimeLimit(port.pauseRecording(bluetoothId), { clock, limitMs: RING_REQUEST_TIMEOUT_MS })
  }

  function listen(event: 'suspend' | 'resume', listener: () => void) {
    powerMonitor.on(event, listener)
    return () => void powerMonitor.off(event, listener)
  }

  const powerHooks = createDisposables(
    listen('suspend', () => void coordinator.onSystemSuspend()),
    listen('resume', coordinator.onSystemResume),
  )

  async function tearDown(): Promise<void> {
    powerHooks.dispose()
    try {
      await Promise.all([capture.destroy(), coordinator.destroy()])
    } finally {
      arbitrator.destroy()
      powerSaveGuard.dispose()
      port.destroy()
    }
  }

  return {
    source: capture.source,
    executeRingCommand: coordinator.executeRingCommand,
    getSnapshot: coordinator.getSnapshot,
    subscribe: coordinator.subscribe,
    async start() {
      await capture.ensureGlueLoaded()
      await coordinator.start()
    },
    async probeBluetoothPermission() {
      await arbitrator.verifyRadioAvailable()
    },
    isFlashing: port.isUpdatingFirmware,
    destroy() {
      destruction ??= tearDown()
      return destruction
    },
  }
}
