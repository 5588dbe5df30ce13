// Turns scanned devices and ring views into what the dialog offers and what a link connects to.
import {
  hasMatchingRingIdentity,
  normalizeRingMacAddress,
  type RingIdentity,
  resolveRingIdentity,
} from '#shared/ring-domain/ring-identity'
import { DEFAULT_VOICE_INPUT_RING_NAME, unwrapCoreBluetoothScanName } from '#shared/ring-domain/ring-name'
import type { RingScanCandidate, RingView } from '#shared/ring-domain/ring-snapshot'
import type { RingLinkCandidate } from '../link/link-state'
import type { RingDiscoveredDevice } from '../worker/ble-protocol'

export function toScanCandidate(device: RingDiscoveredDevice): RingScanCandidate {
  return {
    id: resolveRingIdentity(device),
    bluetoothId: device.id,
    macAddress: normalizeRingMacAddress(device.macAddress),
    name: device.name.trim() || DEFAULT_VOICE_INPUT_RING_NAME,
    rssi: device.rssi,
    firmwareVersion: null,
    protocolVersion: device.protocolVersion,
  }
}

export function findDeviceOf(ring: RingIdentity, devices: readonly RingDiscoveredDevice[]) {
  return devices.find((device) => hasMatchingRingIdentity(ring, toScanCandidate(device)))
}

/** A ring that advertises the default name, or none, keeps the one that the user gave it. */
export function resolveAuthoritativeRingName(rememberedName: string, discoveredName: string): string {
  const name = unwrapCoreBluetoothScanName(discoveredName, { cachedName: rememberedName })
  if (name !== '' && name !== DEFAULT_VOICE_INPUT_RING_NAME) return name
  return rememberedName.trim() || DEFAULT_VOICE_INPUT_RING_NAME
}

/** With `device`, what a scan has just shown replaces what the view knew. */
export function toLinkCandidateFromView(view: RingView, device?: RingDiscoveredDevice): RingLinkCandidate {
  return {
    bluetoothId: device?.id ?? view.bluetoothId ?? view.id,
    macAddress: normalizeRingMacAddress(device?.macAddress) ?? view.macAddress,
    name: resolveAuthoritativeRingName(view.name, device?.name ?? ''),
    rssi: device?.rssi ?? null,
    protocolVersion: device?.protocolVersion ?? view.protocolVersion,
  }
}
