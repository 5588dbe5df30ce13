// What the worker uses of the ring SDK.
import type { EventEmitter } from 'node:events'
import type {
  OtaProgress,
  RingClient,
  RingClientOptions,
  RingConnection,
  RingConnectionEvents,
  RingDeviceManager,
} from '@tessaloom/ring-sdk'

type RequiredOperation =
  | 'getState'
  | 'initializeGestureRecording'
  | 'getBatteryStatus'
  | 'getVersion'
  | 'systemControl'
  | 'setBtName'
  | 'readRssi'
  | 'formatFs'
  | 'pauseRecording'

/** The client of an older ring lacks some operations. */
export type SdkConnection = EventEmitter<RingConnectionEvents> &
  Pick<RingConnection, RequiredOperation> &
  Partial<Pick<RingConnection, 'syncTime' | 'getHardwareVersion' | 'getBtName'>>

export type SdkOtaClient = EventEmitter<{ otaProgress: [progress: OtaProgress] }> &
  Pick<RingClient, 'startOta' | 'close'>

export interface SdkDeviceManager extends Pick<RingDeviceManager, 'scan' | 'stopScan' | 'disconnectDevice'> {
  connectDevice(deviceId: string, options: RingClientOptions): Promise<SdkConnection>
}
