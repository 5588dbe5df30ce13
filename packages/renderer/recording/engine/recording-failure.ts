export type RecordingFailureCode =
  | 'mic-permission-denied'
  | 'mic-device-lost'
  | 'system-audio-unavailable'
  | 'system-audio-permission-denied'
  | 'capture-failed'
  | 'storage-unavailable'
  | 'storage-full'
  | 'persist-failed'

/** Names a crash report. All attempts of one failure share the trace. */
export interface FaultReference {
  readonly traceId: string
  readonly eventId: string
  readonly attempt: number
}

export interface RecordingFailure {
  readonly code: RecordingFailureCode
  readonly origin: string
  readonly retryable: boolean
  readonly message: string
  /** Present once the failure was reported. */
  readonly fault?: FaultReference
}

/** The exception form of a failure. */
export class CustodyError extends Error {
  override readonly name = 'CustodyError'
  readonly code: RecordingFailureCode
  readonly fault: FaultReference

  constructor(message: string, code: RecordingFailureCode, fault: FaultReference, cause?: unknown) {
    super(message, { cause })
    this.code = code
    this.fault = fault
  }
}

export function isRecordingFailure(value: unknown): value is RecordingFailure {
  return (
    typeof value === 'object' &&
    value !== null &&
    ['code', 'origin', 'retryable', 'message'].every((key) => key in value)
  )
}

/** A failure of the sources rather than of the storage: Resume continues the same recording. */
export function isResumableFailureCode(code: RecordingFailureCode | null | undefined): boolean {
  return code === 'mic-permission-denied' || code === 'mic-device-lost' || code === 'capture-failed'
}

export function isQuotaError(error: unknown): boolean {
  if (error instanceof CustodyError) return error.code === 'storage-full'
  return errorNameOf(error) === 'QuotaExceededError'
}

export function createNamedError(name: string, message: string): Error {
  return Object.assign(new Error(message), { name })
}

function readText(value: unknown, key: string): string | undefined {
  const member: unknown = typeof value === 'object' && value !== null ? Reflect.get(value, key) : undefined
  return typeof member === 'string' && member !== '' ? member : undefined
}

// Errors thrown inside the capture frame are not instances of this page's Error.
export const errorNameOf = (error: unknown, fallback = 'unknown') => readText(error, 'name') ?? fallback
export const errorMessageOf = (error: unknown) => readText(error, 'message') ?? String(error)
export const errorConstraintOf = (error: unknown) => readText(error, 'constraint')
