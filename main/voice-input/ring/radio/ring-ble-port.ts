import type { RingAudioDiscontinuity } from '#shared/ring-domain/ring-events'
import type { Off } from '#shared/state/disposables'
import type {
  RingBatteryStatus,
  RingClientState,
  RingDiscoveredDevice,
  RingOtaOptions,
  RingOtaProgress,
  RingParsedResponse,
  RingSystemInfo,
} from '../worker/ble-protocol'

export interface RingWorkerExitNotice {
  readonly exitedGeneration: number
  readonly nextGeneration: number
  readonly exitCode: number
  readonly droppedDeviceIds: readonly string[]
}

export interface RingPortEvents {
  /** Also "disconnected" for every ring of a worker that has crashed or was restarted. */
  stateChange: [deviceId: string, state: RingClientState]
  key: [deviceId: string, keyCode: number, raw: Buffer]
  audio: [deviceId: string, pcm: Int16Array, channels: number]
  audioDiscontinuity: [deviceId: string, notice: RingAudioDiscontinuity]
  response: [deviceId: string, parsed: RingParsedResponse]
  deviceError: [deviceId: string, error: Error]
  workerUnexpectedExit: [notice: RingWorkerExitNotice]
}

/**
 * The core's way to the Bluetooth worker. The first request starts the worker, except `stopScan` and `disconnect`.
 * Requests have no time limit here: callers set theirs with `withTimeLimit`.
 */
export interface RingBlePort {
  /** Only the radio arbitrator scans, as there is one pair of listeners. */
  scan(onDevice: (device: RingDiscoveredDevice) => void, onError?: (error: Error) => void): Promise<void>
  stopScan(): Promise<void>
  connect(deviceId: string): Promise<void>
  /** Also cancels a connect. A ring that is being flashed is left alone. */
  disconnect(deviceId: string): Promise<void>
  initializeGestureRecording(deviceId: string, touch: number, gesture: number, system?: number): Promise<RingSystemInfo>
  syncTime(deviceId: string, timestampMs: number): Promise<void>
  getBatteryStatus(deviceId: string): Promise<RingBatteryStatus>
  getVersion(deviceId: string): Promise<string>
  getHardwareVersion(deviceId: string): Promise<string>
  systemControl(deviceId: string): Promise<RingSystemInfo>
  getBtName(deviceId: string): Promise<string>
  setBtName(deviceId: string, name: string): Promise<void>
  readRssi(deviceId: string): Promise<number>
  formatFs(deviceId: string): Promise<void>
  pauseRecording(deviceId: string): Promise<void>
  updateFirmware(
    deviceId: string,
    firmware: Uint8Array,
    onProgress?: (progress: RingOtaProgress) => void,
    otaOptions?: RingOtaOptions,
  ): Promise<void>
  cancelFirmwareUpdate(deviceId: string): Promise<void>
  /** For an update that the worker cannot cancel. The worker is replaced once no other ring is being flashed. */
  abandonFirmwareUpdate(deviceId: string): void
  isUpdatingFirmware(): boolean
  on<Name extends keyof RingPortEvents>(event: Name, listener: (...args: RingPortEvents[Name]) => void): Off
  off<Name extends keyof RingPortEvents>(event: Name, listener: (...args: RingPortEvents[Name]) => void): void
  /** Rises each time a worker ends. */
  getGeneration(): number
  /** Kills the worker. The next request starts a new one. */
  restartWorker(): void
  isDestroyed(): boolean
  destroy(): void
}
