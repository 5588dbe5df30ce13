import { requestNetworkFailed } from '#renderer/messages/request-errors'
import { toastApi } from '#renderer/ui/toast-api'
import { getDesktopBridge } from '../platform/desktop-bridge'

const TIMEOUT_MS = 5000

/** Whether a reload would bring the page back. In a browser its files are on a server, which may be out of reach. */
export async function canReloadPage(): Promise<boolean> {
  if (getDesktopBridge() !== null) return true
  try {
    const { ok } = await fetch(location.href, {
      method: 'HEAD',
      cache: 'no-store',
      signal: AbortSignal.timeout(TIMEOUT_MS),
    })
    return ok
  } catch {
    return false
  }
}

/** For a failure that only a reload can mend. */
export async function reloadPage(): Promise<void> {
  if (await canReloadPage()) location.reload()
  else toastApi.error(requestNetworkFailed())
}
