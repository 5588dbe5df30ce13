const MAC_ADDRESS = /^[0-9A-F]{2}([:-]?)[0-9A-F]{2}(?:\1[0-9A-F]{2}){4}$/

/** Returns the form "AA:BB:CC:DD:EE:FF", which every comparison, store key and ring id uses. */
export function normalizeRingMacAddress(text: string | null | undefined): string | null {
  const address = text?.trim().toUpperCase() ?? ''
  if (!MAC_ADDRESS.test(address)) return null
  return address.replace(/[:-]/g, '').replace(/..(?!$)/g, '$&:')
}

/** A ring is known by its MAC address, or by the system's Bluetooth id as long as it has shown none. */
export function resolveRingIdentity(device: { readonly id: string; readonly macAddress?: string | null }): string {
  return normalizeRingMacAddress(device.macAddress) ?? device.id
}

/** All that a ring may be known by. */
export interface RingIdentity {
  readonly id: string
  readonly bluetoothId?: string | null
  readonly macAddress?: string | null
  /** The id that it had before its MAC address became known. */
  readonly legacyId?: string | null
}

function isSameText(left: string | null | undefined, right: string | null | undefined): boolean {
  return Boolean(left?.trim()) && left?.trim() === right?.trim()
}

export function readRingMacAddress({ id, macAddress }: RingIdentity): string | null {
  return normalizeRingMacAddress(macAddress) ?? normalizeRingMacAddress(id)
}

/** When both MAC addresses are known, they outrank the Bluetooth ids, which the system may reassign. */
export function hasMatchingRingIdentity(left: RingIdentity, right: RingIdentity): boolean {
  if (isSameText(left.id, right.id) || isSameText(left.id, right.legacyId) || isSameText(left.legacyId, right.id)) {
    return true
  }
  const [leftMac, rightMac] = [readRingMacAddress(left), readRingMacAddress(right)]
  if (leftMac !== null && rightMac !== null) return leftMac === rightMac
  return (
    isSameText(left.bluetoothId, right.id) ||
    isSameText(left.bluetoothId, right.bluetoothId) ||
    isSameText(left.id, right.bluetoothId)
  )
}
