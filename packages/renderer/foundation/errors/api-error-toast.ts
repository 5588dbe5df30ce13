import { toastApi } from '#renderer/ui/toast-api'
import { toApiErrorCopy } from './api-error-copy'

/** Shows why a backend call failed. A cancelled call shows nothing. */
export function showApiErrorToast(error: unknown, fallback?: () => string): void {
  const copy = toApiErrorCopy(error, fallback)
  if (copy !== null) toastApi.error(copy.message)
}

/** The same words as a text, for a failure that is shown in place. */
export function errorUserText(error: unknown, fallback: () => string): string {
  return toApiErrorCopy(error, fallback)?.message ?? fallback()
}
