/*
 * Tells a lost connection, a timeout and an unavailable server apart from errors that have another
 * cause.
 */
import { isAbortError, isTimeoutError } from '#renderer/foundation/errors/classify-request-error'
import { HttpError } from '#renderer/foundation/http/request-errors'

const UNAVAILABLE = [502, 503, 504]

/** Null for an error that says nothing about the connection. */
export function describeTransientFailure(error: unknown): { readonly kind: string; readonly status?: number } | null {
  if (error instanceof HttpError) {
    // A 503 gives its status back, while a 500 or a 404 gives null.
    return UNAVAILABLE.includes(error.status) ? { kind: 'http-5xx', status: error.status } : null
  }
  if (isTimeoutError(error)) return { kind: 'timeout' }
  return error instanceof TypeError && !isAbortError(error) ? { kind: 'network' } : null
}
