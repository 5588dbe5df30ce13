import { endianness } from 'node:os'

export const RING_BLE_SERVICE_NAME = 'tessaLoom Ring BLE'

export interface RingTimerHandle {
  /** Does nothing once the timer has fired or was cancelled. */
  cancel(): void
}

/** All ring timing goes through this clock. */
export interface RingClock {
  /** Monotonic, for durations and deadlines. */
  nowMs(): number
  /** Since the Unix epoch, for timestamps. */
  wallNowMs(): number
  setTimeout(callback: () => void, delayMs: number): RingTimerHandle
  clearTimeout(handle: RingTimerHandle | null | undefined): void
  setInterval(callback: () => void, intervalMs: number): RingTimerHandle
  clearInterval(handle: RingTimerHandle | null | undefined): void
}

export const systemRingClock: RingClock = {
  nowMs: () => performance.now(),
  wallNowMs: () => Date.now(),
  setTimeout(callback, delayMs) {
    const timer = setTimeout(callback, delayMs)
    return { cancel: () => clearTimeout(timer) }
  },
  clearTimeout: (handle) => handle?.cancel(),
  setInterval(callback, intervalMs) {
    const timer = setInterval(callback, intervalMs)
    return { cancel: () => clearInterval(timer) }
  },
  clearInterval: (handle) => handle?.cancel(),
}

export function pcm16ToLittleEndianBuffer(samples: ArrayLike<number>): Buffer {
  const bytes = Buffer.from(Int16Array.from(samples).buffer)
  return endianness() === 'LE' ? bytes : bytes.swap16()
}
