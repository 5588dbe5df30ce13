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
