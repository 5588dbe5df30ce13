import type { RecordingTakeCallbacks } from '../ports/recording-services'
import { extractVoiceBusinessCode, isTransportNetworkFailure } from '../speech/transcription-failure'

/** How a take ended without its text. */
export interface TakeFailure {
  readonly code: string
  readonly message: string
  readonly businessCode?: number | null
  readonly cause?: unknown
}

export function toTakeFailure(code: string, cause: unknown, fallbackMessage: string): TakeFailure {
  const message = cause instanceof Error ? cause.message : fallbackMessage
  return { code, message, businessCode: extractVoiceBusinessCode(cause), cause }
}

/** The cause is passed on only for connection failures, where it adds to the code. */
export function reportTakeFailure(callbacks: RecordingTakeCallbacks, failure: TakeFailure): void {
  const { code, message, businessCode, cause } = failure
  if (businessCode !== undefined) callbacks.onFailure(code, message, businessCode)
  else if (isTransportNetworkFailure(cause)) callbacks.onFailure(code, message, undefined, cause)
  else callbacks.onFailure(code, message)
}
