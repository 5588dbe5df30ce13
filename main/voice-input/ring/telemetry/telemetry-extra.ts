/*
 * Gathers the facts that a telemetry report carries about a fault. `buildSanitizedExtra` takes
 * them from the caller's context first and, for the error codes and the DFU failure reason, falls
 * back on the cause. The result type is derived from that function, so a field added there shows
 * up in the type without a second declaration.
 */
import { isRingDomainError, isRingErrorCode, isRingSdkErrorCode } from '#shared/ring-domain/ring-errors'
import { extractRingSdkErrorCode, listCauses, listErrorCodes } from '../cause-chain'
import { classifyRingDfuFailureReason, normalizeRingDfuPhase, RING_DFU_FAILURE_REASONS } from './dfu-failures'

/**
 * A stage that is not listed here is reported as null, so a new one has to be added first.
 */
export const RING_TELEMETRY_STAGES = [
  'scan',
  'preflight',
  'connect',
  'handshake',
  'keepalive',
  'reconnect',
  'rename',
  'bind',
  'unbind',
  'wipe',
  'firmware_check',
  'dfu_download',
  'dfu_flash',
  'dfu_reconnect',
  'store_read',
  'store_write',
  'capture',
] as const

type TextFact = 'ringIdHash' | 'errorCode' | 'sdkErrorCode' | 'source' | 'stage' | 'dfuPhase' | 'dfuFailureReason'
type NumberFact = 'httpStatus' | 'exitCode' | 'attempt' | 'percent' | 'elapsedMs'

export type RingTelemetryContext = Readonly<
  Partial<Record<TextFact, string | null> & Record<NumberFact, number | null>>
>
/** For sinks: what each report carries. */
export type RingTelemetryExtra = ReturnType<typeof buildSanitizedExtra>

const oneOf = (allowed: readonly string[], value: unknown) => allowed.find((entry) => entry === value) ?? null
/**
 * Zero is kept, 99.9 becomes 99, and NaN or an infinity becomes null.
 */
const wholeNumber = (value: number | null | undefined) =>
  value != null && Number.isFinite(value) ? Math.trunc(value) : null
/**
 * `ECONNRESET` counts. `ERR_RING_CANCELLED` fits the pattern too, but it belongs in
 * `sdkErrorCode`.
 */
const isErrnoCode = (code: string) => /^E[A-Z0-9_]{1,24}$/.test(code) && !isRingSdkErrorCode(code)

/** Everything that a report says about its circumstances. No free text gets through; an invalid value becomes null. */
export function buildSanitizedExtra(context: RingTelemetryContext = {}, cause?: unknown) {
  // A code in the context hides the one in the cause, even when the check below then turns it into
  // null.
  const errorCode = context.errorCode ?? listCauses(cause).find(isRingDomainError)?.code
  const sdkErrorCode = context.sdkErrorCode ?? extractRingSdkErrorCode(cause)
  return {
    ringIdHash: context.ringIdHash?.match(/^[0-9a-f]{8}$/)?.[0] ?? null,
    errorCode: isRingErrorCode(errorCode) ? errorCode : null,
    sdkErrorCode: isRingSdkErrorCode(sdkErrorCode) ? sdkErrorCode : null,
    errnoCode: listErrorCodes(cause).find(isErrnoCode) ?? null,
    httpStatus: wholeNumber(context.httpStatus),
    exitCode: wholeNumber(context.exitCode),
    attempt: wholeNumber(context.attempt),
    percent: wholeNumber(context.percent),
    elapsedMs: wholeNumber(context.elapsedMs),
    source: oneOf(['cloud', 'local'], context.source),
    stage: oneOf(RING_TELEMETRY_STAGES, context.stage),
    dfuPhase: normalizeRingDfuPhase(context.dfuPhase),
    dfuFailureReason: oneOf(RING_DFU_FAILURE_REASONS, context.dfuFailureReason ?? classifyRingDfuFailureReason(cause)),
  }
}
