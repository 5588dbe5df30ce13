import { type ApiErrorCopy, businessCodeOfHttpError, toApiErrorCopy } from '#renderer/foundation/errors/api-error-copy'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { IpcRequestError, isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import * as m from '#renderer/messages/sign-in'
import { toastApi } from '#renderer/ui/toast-api'
import { API_CODE } from '#shared/backend-api/codes'
import { readApiEnvelope } from '#shared/backend-api/envelope'

/** Failures of the system-browser flow that the user can act on. */
const KNOWN_FAILURES: readonly (readonly [RegExp, () => string])[] = [
  [/timed out/i, m.signInBrowserTimedOut],
  [/open system browser/i, m.signInBrowserNotOpened],
]

/** Cancelled by the user or by a newer attempt: show nothing. */
export function isQuietSignInError(error: unknown): boolean {
  return isAbortError(error) || isCancelledOperation(error)
}

/** The backend's own description if it has one; null when nothing should be shown. */
export function describeSignInError(error: unknown, fallback: () => string = m.signInFailed): ApiErrorCopy | null {
  if (isQuietSignInError(error)) return null
  if (error instanceof ApiBusinessError) {
    if (error.desc) return { message: error.desc, code: error.code }
    if (error.code === API_CODE.signInCodeWrong) return { message: fallback(), code: error.code }
  }
  if (error instanceof HttpError) {
    const desc = readApiEnvelope(error.body)?.desc
    const copy = desc ? { message: desc, code: businessCodeOfHttpError(error) } : toApiErrorCopy(error, fallback)
    // Without a business code the status is all that support can go by.
    return copy === null || copy.code !== undefined ? copy : { message: `${copy.message} (HTTP ${error.status})` }
  }
  return toApiErrorCopy(error, fallback)
}

export function showSignInError(error: unknown, fallback?: () => string): void {
  const copy = describeSignInError(error, fallback)
  if (copy !== null) toastApi.error(copy.message)
}

/** For a sign-in that began at a provider, whose name the message then has. */
export function showProviderSignInError(error: unknown, provider: string): void {
  const known = error instanceof IpcRequestError && KNOWN_FAILURES.find(([pattern]) => pattern.test(error.message))
  if (known) toastApi.error(known[1]())
  else showSignInError(error, () => m.signInProviderFailed({ provider }))
}
