import type { WebRequest } from 'electron'
import { MEDIA_URL_PREFIX } from './playback'

const VERIFIED_REQUESTER_TTL_MS = 10_000

export interface MediaRequestFilterOptions {
  readonly webRequest: Pick<WebRequest, 'onBeforeRequest'>
  isTrustedRequester(url: string): boolean
  onSecurityViolation(keys: string[]): void
}

/**
 * Cancels media requests of foreign pages, and remembers which page made the others: a page on our own scheme sends
 * no referrer. A session has only one `onBeforeRequest` listener, so a second one would replace this.
 */
export function installMediaRequestFilter(options: MediaRequestFilterOptions) {
  const { webRequest, isTrustedRequester, onSecurityViolation } = options
  const verified = new Map<string, { readonly requesterUrl: string; readonly expiresAtMs: number }>()

  function dropExpired(): void {
    for (const [url, { expiresAtMs }] of verified) if (expiresAtMs <= Date.now()) verified.delete(url)
  }

  webRequest.onBeforeRequest({ urls: [`${MEDIA_URL_PREFIX}*`] }, ({ url, webContents: page }, callback) => {
    const requesterUrl = page && !page.isDestroyed() ? page.getURL() : ''
    if (!isTrustedRequester(requesterUrl)) {
      onSecurityViolation(['media-protocol-untrusted-referer'])
      return callback({ cancel: true })
    }
    dropExpired()
    verified.set(url, { requesterUrl, expiresAtMs: Date.now() + VERIFIED_REQUESTER_TTL_MS })
    callback({})
  })

  return {
    resolveSessionRequester(requestUrl: string): string | undefined {
      dropExpired()
      return verified.get(requestUrl)?.requesterUrl
    },
    dispose(): void {
      webRequest.onBeforeRequest(null)
      verified.clear()
    },
  }
}
