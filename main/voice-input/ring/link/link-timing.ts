import { RING_DEFAULT_SCAN_DURATION_MS } from '../radio/radio-arbitrator'
import { RING_REQUEST_TIMEOUT_MS } from '../radio/time-limit'
import { RING_BLE_CONNECT_TIMEOUT_MS } from '../worker/sdk-options'

export const DEFAULT_RING_LINK_TIMING = {
  scanDurationMs: RING_DEFAULT_SCAN_DURATION_MS,
  fastReconnectMaxAttempts: 5,
  fastReconnectBaseDelayMs: 1000,
  fastReconnectMaxDelayMs: 15_000,
  /** 0 turns the slow attempts off. */
  slowReconnectIntervalMs: 30_000,
  /** 0 turns the keep-alive off. */
  keepAliveIntervalMs: 2000,
  /** 0 turns the signal readings off. */
  rssiSampleIntervalMs: 15_000,
  /** How long polling pauses after a key or an audio packet. */
  streamingQuietWindowMs: 1500,
  /** How long after writing a name the ring may take to drop the connection. */
  renameDisconnectTimeoutMs: 4000,
  /** The part of that time before the ring is first asked for its name. */
  renameDisconnectGraceMs: 1500,
  renameLivenessProbeTimeoutMs: 2000,
  unbindNameResetTimeoutMs: 2500,
  dfuStallTimeoutMs: 120_000,
  requestTimeoutMs: RING_REQUEST_TIMEOUT_MS,
  /** Longer than the worker's own limit, so it ends only a connect that the worker never answers. */
  connectTimeoutMs: RING_BLE_CONNECT_TIMEOUT_MS + RING_REQUEST_TIMEOUT_MS,
  formatTimeoutMs: 60_000,
}

export type RingLinkTiming = Readonly<typeof DEFAULT_RING_LINK_TIMING>

export function resolveLinkTimingConfig(timings: Partial<RingLinkTiming> = {}): RingLinkTiming {
  const given = Object.entries(timings).filter(([, value]) => value !== undefined)
  return { ...DEFAULT_RING_LINK_TIMING, ...Object.fromEntries(given) }
}

export function computeFastReconnectDelayMs(attempt: number, baseDelayMs: number, maxDelayMs: number): number {
  return Math.min(baseDelayMs * 2 ** Math.max(0, attempt - 1), maxDelayMs)
}
