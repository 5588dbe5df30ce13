import { type ApiErrorCopy, businessCodeOfHttpError, toApiErrorCopy } from '#renderer/foundation/errors/api-error-copy'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { IpcRequestError, isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import * as m from '#renderer/messages/sign-in'
import { toastApi } from '#renderer/ui/toast-api'
import { API_CODE } from '#shared/backend-api/codes'
import { readApiEnvelope } from '#shared/backend-api/envelope'

/** The failures of the way through the system browser that a user can do something about. */
const KNOWN_FAILURES: readonly (readonly [RegExp, () => string])[] = [
  [/timed out/i, m.signInBrowserTimedOut],
  [/open system browser/i, m.signInBrowserNotOpened],
]

/** The user, or a newer attempt, ended it: nothing is to be said. */
export function isQuietSignInError(error: unknown): boolean {
  return isAbortError(error) || isCancelledOperation(error)
}

/** The backend's own words where it has any; null when nothing is to be said. */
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
