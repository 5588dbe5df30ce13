/*
 * Prepares Electron's default session for the pages: API requests get their CORS rewrite, and the
 * system proxy is followed.
 */
import { session } from 'electron'
import type { Core } from '#main/lib/core'
import { followSystemProxy } from '#main/lib/system-network'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { installApiCorsRewrite } from './api-origins'

/** Sets up the browsing session that all our pages share. */
export function wirePageSession({ pageOrigins, apiBaseUrl }: Core): void {
  const { defaultSession } = session
  installApiCorsRewrite({
    session: defaultSession,
    appOrigins: pageOrigins,
    apiBaseUrls: [apiBaseUrl, releaseMetadata.devApiBaseUrl],
  })
  followSystemProxy((url) => defaultSession.resolveProxy(url))
  // Drops the Electron token with the space before it: "Chrome/1.0 Electron/2.0 Safari/3" becomes
  // "Chrome/1.0 Safari/3".
  defaultSession.setUserAgent(defaultSession.getUserAgent().replace(/\s+Electron\/\S+/, ''))
}
