import { isLoopbackUrl } from '#shared/diagnostic-feedback/http-url'
import { getPlatform } from './platform'

/** Whether the backend can be reached as far as this machine knows. One on the machine itself needs no network. */
export function isOnline(): boolean {
  return navigator.onLine || isLoopbackUrl(getPlatform().env.apiBaseUrl ?? location.origin)
}
