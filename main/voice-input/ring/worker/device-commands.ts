import { RingSdkError } from '#shared/ring-domain/ring-errors'
import { assertNever } from '#shared/state/assert-never'
import type { RingWorkerRequest, RingWorkerRequestOf, RingWorkerResult } from './ble-protocol'
import type { SdkConnection } from './sdk-ports'

type DeviceCommand = Exclude<
  RingWorkerRequest,
  RingWorkerRequestOf<'ping' | 'scan' | 'stopScan' | 'connect' | 'disconnect' | 'updateFirmware'>
>

export async function toVoidResult(work: Promise<void> | undefined): Promise<RingWorkerResult> {
  await work
  return { kind: 'void' }
}

export async function dispatchDeviceCommand(client: SdkConnection, command: DeviceCommand): Promise<RingWorkerResult> {
  switch (command.method) {
    case 'initializeGestureRecording': {
      const { touch, gesture, system } = command
      return { kind: 'systemControl', info: await client.initializeGestureRecording(touch, gesture, system) }
    }
    case 'syncTime':
      return toVoidResult(client.syncTime?.(command.timestampMs))
    case 'getBatteryStatus':
      return { kind: 'batteryStatus', status: await client.getBatteryStatus() }
    case 'getVersion':
      return { kind: 'version', version: await client.getVersion() }
    case 'getHardwareVersion': {
      const version = (await client.getHardwareVersion?.()) ?? (await client.systemControl()).hardwareVersion
      return { kind: 'version', version }
    }
    case 'systemControl':
      return { kind: 'systemControl', info: await client.systemControl() }
    case 'getBtName':
      if (client.getBtName) return { kind: 'btName', name: await client.getBtName() }
      throw new RingSdkError('ERR_RING_PROTOCOL_MISMATCH', 'Ring BLE client does not support getBtName.')
    case 'setBtName':
      return toVoidResult(client.setBtName(command.name))
    case 'readRssi':
      return { kind: 'rssi', rssi: await client.readRssi() }
    case 'formatFs':
      return toVoidResult(client.formatFs())
    case 'pauseRecording':
      return toVoidResult(client.pauseRecording())
    default:
      return assertNever(command)
  }
}
