import release from '../identity/release.json'

export const MAX_CONNECTED_RINGS = 3
export const MAX_VOICE_INPUT_RING_FIRMWARE_BYTES = 32 * 1024 * 1024
export const MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT = 30

/** With the customer filter on, scans report only rings that were made for these customers. */
export const RING_ALLOWED_CUSTOMER_IDS: readonly number[] = [release.ringCustomerId]
