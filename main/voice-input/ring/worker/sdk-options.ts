import type { RingClientOptions } from '@tessaloom/ring-sdk'
import type { Os } from '#main/lib/host-platform'
import { RING_ALLOWED_CUSTOMER_IDS } from '#shared/ring-domain/ring-limits'

export const RING_BLE_CONNECT_TIMEOUT_MS = 20_000

const RING_BLE_CONNECT_MAX_ATTEMPTS = 1
const RING_BLE_DARWIN_DISCOVER_DELAY_MS = 0
const RING_BLE_NON_DARWIN_DISCOVER_DELAY_MS = 2000
const RING_BLE_AUDIO_MAX_BUFFERED_PACKETS = 8

export function createDefaultBleWorkerClientOptions(os: Os, logger?: RingClientOptions['logger']): RingClientOptions {
  return {
    connectMaxAttempts: RING_BLE_CONNECT_MAX_ATTEMPTS,
    connectTimeoutMs: RING_BLE_CONNECT_TIMEOUT_MS,
    discoverDelayMs: os === 'mac' ? RING_BLE_DARWIN_DISCOVER_DELAY_MS : RING_BLE_NON_DARWIN_DISCOVER_DELAY_MS,
    audioMaxBuffered: RING_BLE_AUDIO_MAX_BUFFERED_PACKETS,
    ...(logger && { logger }),
  }
}

export function ringCustomerIdFilter(environmentValue: string | undefined) {
  return { enabled: environmentValue === '1', allowedCustomerIds: [...RING_ALLOWED_CUSTOMER_IDS] }
}
