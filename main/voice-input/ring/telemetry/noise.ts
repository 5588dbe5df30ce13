/*
 * Decides whether a failure is an expected condition, and which one. The chain of causes is
 * searched until one of them yields a reason; null means that none did.
 */
import { isRingErrorCode, type RingErrorCode } from '#shared/ring-domain/ring-errors'
import { classifyRingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { listCauses, readField } from '../cause-chain'

/** Conditions of normal life, which are not reported as faults. */
export const RING_TELEMETRY_NOISE_REASONS = [
  'powered_off',
  'unauthorized',
  'unsupported',
  'scan_empty',
  'connect_timeout',
  'battery_below_threshold',
  'bound_to_other_account',
  'cancelled',
] as const

export type RingTelemetryNoiseReason = (typeof RING_TELEMETRY_NOISE_REASONS)[number]

/** How the message begins when the core itself has ended the Bluetooth worker. */
export const INTENTIONAL_WORKER_TERMINATION_PREFIX = 'Ring BLE utility process terminated '

/**
 * A code that is absent here is not noise by itself. Two codes share `bound_to_other_account`.
 */
const NOISE_BY_ERROR_CODE: Readonly<Partial<Record<RingErrorCode, RingTelemetryNoiseReason>>> = {
  RING_BLUETOOTH_OFF: 'powered_off',
  RING_BLUETOOTH_UNAUTHORIZED: 'unauthorized',
  RING_BLUETOOTH_UNSUPPORTED: 'unsupported',
  RING_NOT_FOUND: 'scan_empty',
  RING_CONNECT_TIMEOUT: 'connect_timeout',
  RING_BATTERY_TOO_LOW: 'battery_below_threshold',
  RING_BOUND_TO_OTHER_ACCOUNT: 'bound_to_other_account',
  RING_UNBIND_OWNERSHIP: 'bound_to_other_account',
}

export function noiseReasonForErrorCode(code: unknown): RingTelemetryNoiseReason | null {
  // The final `null` covers both an unknown code and a known one without an entry.
  return (isRingErrorCode(code) && NOISE_BY_ERROR_CODE[code]) || null
}

export function classifyRingTelemetryNoise(failure: unknown): RingTelemetryNoiseReason | null {
  return listCauses(failure).map(classifySingleCauseNoise).find(Boolean) ?? null
}

function classifySingleCauseNoise(cause: unknown): RingTelemetryNoiseReason | null {
  const code = readField(cause, 'code')
  const isCancellation =
    readField(cause, 'name') === 'AbortError' ||
    code === 'ERR_RING_CANCELLED' ||
    code === 'ABORT_ERR' ||
    (cause instanceof Error && cause.message.startsWith(INTENTIONAL_WORKER_TERMINATION_PREFIX))
  // The order ranks the evidence: a cause that is itself a reason string, then its code, then
  // signs of cancellation, and the radio check last. An `AbortError` with the code
  // `RING_CONNECT_TIMEOUT` is thus a `connect_timeout` and not `cancelled`.
  return (
    RING_TELEMETRY_NOISE_REASONS.find((reason) => reason === cause) ??
    noiseReasonForErrorCode(code) ??
    (isCancellation ? 'cancelled' : classifyRingRadioBlocker(cause))
  )
}
