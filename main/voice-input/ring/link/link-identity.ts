import { normalizeRingMacAddress, resolveRingIdentity } from '#shared/ring-domain/ring-identity'
import { DEFAULT_VOICE_INPUT_RING_NAME, unwrapCoreBluetoothScanName } from '#shared/ring-domain/ring-name'
import type { RingDiscoveredDevice } from '../worker/ble-protocol'
import type { RingLinkCandidate, RingLinkState } from './link-state'

/** MAC addresses decide when both are known, because the system's Bluetooth id of a ring can change. */
export function matchesRingIdentity(
  device: Pick<RingDiscoveredDevice, 'id' | 'macAddress'>,
  target: Pick<RingLinkState, 'id' | 'bluetoothId' | 'macAddress'>,
): boolean {
  const deviceMac = normalizeRingMacAddress(device.macAddress)
  const targetMac = normalizeRingMacAddress(target.macAddress) ?? normalizeRingMacAddress(target.id)
  if (deviceMac !== null && targetMac !== null) return deviceMac === targetMac
  return target.bluetoothId === device.id || resolveRingIdentity(device) === target.id
}

export function discoveredToCandidate(device: RingDiscoveredDevice): RingLinkCandidate {
  const { id, name, rssi, protocolVersion } = device
  return { bluetoothId: id, macAddress: normalizeRingMacAddress(device.macAddress), name, rssi, protocolVersion }
}

export function mergeCandidateFields(state: RingLinkState, candidate: RingLinkCandidate): RingLinkState {
  const bluetoothId = candidate.bluetoothId ?? state.bluetoothId
  const macAddress = candidate.macAddress ?? state.macAddress
  return {
    ...state,
    id: resolveRingIdentity({ id: bluetoothId ?? state.id, macAddress }),
    bluetoothId,
    macAddress,
    name: resolveMergedRingName(state, candidate.name),
    rssi: candidate.rssi ?? state.rssi,
    protocolVersion: candidate.protocolVersion ?? state.protocolVersion,
  }
}

/** A ring that advertises the default name does not overwrite one that the user gave it. */
export function resolveMergedRingName(state: RingLinkState, scannedName: string): string {
  const { phase } = state
  const expectedName = phase.kind === 'renaming' ? phase.requestedName : state.pendingRenameName
  const name = unwrapCoreBluetoothScanName(scannedName, { cachedName: state.name, expectedName })
  const isUnexpectedDefault =
    name === DEFAULT_VOICE_INPUT_RING_NAME && phase.kind !== 'renaming' && expectedName !== name
  return name === '' || (isUnexpectedDefault && state.name.trim() !== '') ? state.name : name
}
