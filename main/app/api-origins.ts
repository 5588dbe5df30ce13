import type { Session, WebFrameMain } from 'electron'
import { createTrustedRequesterPredicate } from '#main/ipc/trusted-sender'
import { CDN_EXACT_HOSTS, MYCLOUD_APEX_HOST } from '#shared/identity/hosts'

const HTTP_TWINS: Readonly<Record<string, string>> = { 'ws:': 'http:', 'wss:': 'https:' }

/** Normalises an origin so that a websocket and HTTP requests to the same server match. */
function normalizeOrigin(address: string): string | null {
  if (!URL.canParse(address)) return null
  const { protocol, host } = new URL(address)
  return `${HTTP_TWINS[protocol] ?? protocol}//${host}`
}

/** Whether a URL is on one of the company's servers, which do not allow our pages' origin. */
export function createCorsBypassPredicate(apiBaseUrls: readonly string[]): (target: string) => boolean {
  const apiOrigins = new Set(apiBaseUrls.map(normalizeOrigin))
  return (target) => {
    const origin = normalizeOrigin(target)
    if (origin === null) return false
    if (apiOrigins.has(origin)) return true
    const { host } = new URL(target)
    return CDN_EXACT_HOSTS.includes(host) || host === MYCLOUD_APEX_HOST || host.endsWith(`.${MYCLOUD_APEX_HOST}`)
  }
}

/**
 * Keeps requests that go elsewhere from waiting for the core. Each scheme is spelled out: Chromium refuses a pattern
 * with a port after "*://", and "*" does not match websockets.
 */
function createTargetFilter(apiBaseUrls: readonly string[]): { urls: string[] } {
  const apiHosts = apiBaseUrls.filter((address) => URL.canParse(address)).map((address) => new URL(address).host)
  const hosts = new Set([...apiHosts, ...CDN_EXACT_HOSTS, MYCLOUD_APEX_HOST, `*.${MYCLOUD_APEX_HOST}`])
  return { urls: [...hosts].flatMap((host) => ['http', 'https', 'ws', 'wss'].map((scheme) => `${scheme}://${host}/*`)) }
}

export interface ApiCorsRewriteOptions {
  readonly session: Pick<Session, 'webRequest'>
  readonly appOrigins: readonly string[]
  readonly apiBaseUrls: readonly string[]
}

const READABLE_BY_ALL = {
  'access-control-allow-origin': ['*'],
  'access-control-allow-headers': ['*'],
  'access-control-allow-methods': ['*'],
}

/** Lets our own pages, and no others, read responses from the company's servers. */
export function installApiCorsRewrite({ session, appOrigins, apiBaseUrls }: ApiCorsRewriteOptions): void {
  const isTrustedRequester = createTrustedRequesterPredicate(appOrigins)
  const isTarget = createCorsBypassPredicate(apiBaseUrls)
  const filter = createTargetFilter(apiBaseUrls)
  // The frame decides, not its window: one of our pages may embed a foreign one.
  const applies = ({ url, frame }: { url: string; frame?: WebFrameMain | null }) =>
    frame != null && !frame.isDestroyed() && isTrustedRequester(frame.url) && isTarget(url)

  session.webRequest.onBeforeSendHeaders(filter, (details, callback) => {
    if (!applies(details)) {
      callback({})
      return
    }
    const { Origin: _, ...requestHeaders } = details.requestHeaders
    callback({ requestHeaders })
  })

  session.webRequest.onHeadersReceived(filter, (details, callback) => {
    if (details.responseHeaders === undefined || !applies(details)) {
      callback({})
      return
    }
    const others = Object.entries(details.responseHeaders).filter(([name]) => !(name.toLowerCase() in READABLE_BY_ALL))
    callback({ responseHeaders: { ...Object.fromEntries(others), ...READABLE_BY_ALL } })
  })
}
