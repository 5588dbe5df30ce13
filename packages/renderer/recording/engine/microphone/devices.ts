import { listAudioInputDevices } from '#renderer/foundation/browser/microphone'
import { categorizeAudioDeviceLabel } from '#shared/diagnostic-feedback/audio-device-category'
import { fnv1a32 } from '#shared/recording-domain/storage/meta-keys'
import type { ReportedDevice } from '../faults/fault-origin'
import type { MicrophoneDevice } from '../session/session-state'

/** These ids stand for whichever device the system prefers. */
export function isAliasDeviceId(deviceId: string | null | undefined): boolean {
  return deviceId === 'default' || deviceId === 'communications'
}

/** A closed laptop keeps listing its built-in microphone, which then delivers silence. */
export async function listMicrophones(isLidClosed: () => Promise<boolean>): Promise<MicrophoneDevice[]> {
  const devices = await listAudioInputDevices()
  const isBuiltIn = ({ label }: { label: string }) => categorizeAudioDeviceLabel(label) === 'built-in'
  const isCovered = devices.some(isBuiltIn) && (await isLidClosed())
  return devices.map((device) => ({
    ...device,
    isDefault: device.deviceId === 'default',
    ...(isCovered && isBuiltIn(device) && { unavailableReason: 'lid-closed' }),
  }))
}

/**
 * The device to ask for; null leaves the choice to the system. A chosen device that is not connected falls back to
 * the automatic choice, which avoids a default device that cannot hear.
 */
export function resolveMicrophoneDevice(devices: readonly MicrophoneDevice[], chosenId: string | null): string | null {
  const chosen = devices.find(({ deviceId }) => deviceId === chosenId)
  if (chosen && !chosen.isDefault) return chosen.deviceId
  // Before access is granted the list has no ids, and says nothing about the chosen device.
  if (devices.every(({ deviceId }) => deviceId === '')) return null
  if (!devices.some(({ isDefault, unavailableReason }) => isDefault && unavailableReason)) return null
  const substitute = devices.find(
    ({ deviceId, label, unavailableReason }) =>
      !isAliasDeviceId(deviceId) &&
      !unavailableReason &&
      !['virtual', 'phone'].includes(categorizeAudioDeviceLabel(label)),
  )
  return substitute?.deviceId ?? null
}

/** Whether the device with this id, or the default device for null, lies under a closed lid. */
export function isMicrophoneLidClosed(devices: readonly MicrophoneDevice[], deviceId: string | null): boolean {
  return devices.find((device) => device.deviceId === (deviceId ?? 'default'))?.unavailableReason === 'lid-closed'
}

export function hashDeviceId(deviceId: string | null): string | null {
  return deviceId === null ? null : fnv1a32(deviceId)
}

/** What a report may say about a device. */
export function describeDevice({ deviceId, label }: { deviceId: string | null; label: string }): ReportedDevice {
  return { kind: categorizeAudioDeviceLabel(label), idHash: hashDeviceId(deviceId) }
}
