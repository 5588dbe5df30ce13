/** Pages choose their wording by these codes. */
const RING_ERROR_CODES = [
  'RING_AUTH_REQUIRED',
  'RING_BLUETOOTH_OFF',
  'RING_BLUETOOTH_UNAUTHORIZED',
  'RING_BLUETOOTH_UNSUPPORTED',
  'RING_SCAN_FAILED',
  'RING_NOT_FOUND',
  'RING_CONNECTION_LIMIT',
  'RING_CONNECT_TIMEOUT',
  'RING_INITIALIZATION_FAILED',
  'RING_DISCONNECTED',
  'RING_BUSY',
  'RING_SELECTION_INVALID',
  'RING_BIND_STATUS_FAILED',
  'RING_BIND_FAILED',
  'RING_BOUND_TO_OTHER_ACCOUNT',
  'RING_WIPE_FAILED',
  'RING_NAME_EMPTY',
  'RING_NAME_TOO_LONG',
  'RING_RENAME_FAILED',
  'RING_RENAME_TIMEOUT',
  'RING_UNBIND_BUSY',
  'RING_UNBIND_CONTEXT',
  'RING_UNBIND_FAILED',
  'RING_UNBIND_OWNERSHIP',
  'RING_UNBIND_REJECTED',
  'RING_UNBIND_WIPE',
  'RING_FIRMWARE_CHECK_FAILED',
  'RING_FIRMWARE_DOWNLOAD_FAILED',
  'RING_FIRMWARE_INTEGRITY_FAILED',
  'RING_FIRMWARE_SCHEME_UNSUPPORTED',
  'RING_FIRMWARE_UPDATE_FAILED',
  'RING_FIRMWARE_WATCHDOG_TIMEOUT',
  'RING_BATTERY_TOO_LOW',
  'RING_INVALID_COMMAND',
  // Failures of a take. They go to the voice session and never appear in a snapshot or a command result.
  'RING_AUDIO_EMPTY',
  'RING_AUDIO_FAILED',
  'RING_AUDIO_INCOMPLETE',
  'RING_AUDIO_START_TIMEOUT',
  'RING_AUDIO_UNSUPPORTED_CHANNELS',
  'RING_GESTURE_RECORDING_FAILED',
  'RING_M4A_ENCODER_UNAVAILABLE',
  'RING_M4A_CLEANUP_FAILED',
] as const

export type RingErrorCode = (typeof RING_ERROR_CODES)[number]

/** The codes of the ring SDK's failures. No other code crosses from the Bluetooth worker to the core. */
export const RING_SDK_ERROR_CODES = [
  'ERR_RING_TIMEOUT',
  'ERR_RING_CANCELLED',
  'ERR_RING_STATE_CONFLICT',
  'ERR_RING_PROTOCOL_MISMATCH',
  'ERR_RING_DEVICE_FAILURE',
  'ERR_RING_INVALID_ARGUMENT',
  'ERR_RING_DATA_INTEGRITY',
  'ERR_RING_INTERNAL',
  'ERR_RING_TRANSPORT',
] as const

export type RingSdkErrorCode = (typeof RING_SDK_ERROR_CODES)[number]

export function isRingErrorCode(value: unknown): value is RingErrorCode {
  return RING_ERROR_CODES.some((code) => code === value)
}

export function isRingSdkErrorCode(value: unknown): value is RingSdkErrorCode {
  return RING_SDK_ERROR_CODES.some((code) => code === value)
}

export class RingDomainError extends Error {
  override readonly name = 'RingDomainError'
  readonly code: RingErrorCode

  constructor(code: RingErrorCode, { message = code, cause }: { message?: string; cause?: unknown } = {}) {
    super(message, cause === undefined ? undefined : { cause })
    this.code = code
  }
}

export function isRingDomainError(value: unknown): value is RingDomainError {
  return value instanceof RingDomainError
}

/** A failure of the radio or of a ring, as opposed to one that the user is shown. */
export class RingSdkError extends Error {
  readonly code: RingSdkErrorCode

  constructor(code: RingSdkErrorCode, message: string) {
    super(message)
    this.code = code
  }
}

/** The message of an error, or the text itself; empty for any other value. */
export function readFailureMessage(failure: unknown): string {
  if (failure instanceof Error) return failure.message
  return typeof failure === 'string' ? failure : ''
}

export function readRingErrorCode(failure: unknown, fallback: RingErrorCode): RingErrorCode {
  return isRingDomainError(failure) ? failure.code : fallback
}
