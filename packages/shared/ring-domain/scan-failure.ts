import { isRingDomainError, type RingErrorCode, readFailureMessage } from './ring-errors'

const RADIO_BLOCKERS = ['powered_off', 'unauthorized', 'unsupported'] as const

/** Why Bluetooth cannot be used. */
export type RingRadioBlocker = (typeof RADIO_BLOCKERS)[number]
export type RingScanFailure = RingRadioBlocker | 'scan_failed'

const SCAN_ERROR_CODES: Readonly<Record<RingScanFailure, RingErrorCode>> = {
  powered_off: 'RING_BLUETOOTH_OFF',
  unauthorized: 'RING_BLUETOOTH_UNAUTHORIZED',
  unsupported: 'RING_BLUETOOTH_UNSUPPORTED',
  scan_failed: 'RING_SCAN_FAILED',
}

export function toRingScanErrorCode(failure: RingScanFailure): RingErrorCode {
  return SCAN_ERROR_CODES[failure]
}

/** Returns null for every failure that is not about the radio itself, such as a lost ring or a time-out. */
export function classifyRingRadioBlocker(failure: unknown): RingRadioBlocker | null {
  if (isRingDomainError(failure)) {
    const blocker = RADIO_BLOCKERS.find((candidate) => SCAN_ERROR_CODES[candidate] === failure.code)
    if (blocker !== undefined) return blocker
  }
  const message = readFailureMessage(failure)
  if (message.includes('Permission denied')) return 'unauthorized'
  if (/poweredoff|bluetooth is off/i.test(message)) return 'powered_off'
  return /bluetooth is (?:unsupported|not supported)|no bluetooth adapter/i.test(message) ? 'unsupported' : null
}

export function classifyRingScanFailure(failure: unknown): RingScanFailure {
  return classifyRingRadioBlocker(failure) ?? 'scan_failed'
}
