/** The backend's websocket is beside its API: an API path ending in "/api" ends in "/websocket" instead. */
export function buildSocketUrl(apiBaseUrl: string, query: Record<string, string>): string {
  const url = new URL(apiBaseUrl)
  const path = url.pathname.replace(/\/+$/, '')
  url.protocol = url.protocol.replace(/^http/, 'ws')
  url.pathname = path.endsWith('/api') ? path.replace(/api$/, 'websocket') : '/websocket'
  url.search = new URLSearchParams(query).toString()
  url.hash = ''
  return url.href
}

export const ACCESS_TOKEN_PROTOCOL_PREFIX = 'x-access-token_'

/** The one subprotocol to offer: the token travels nowhere else on a websocket. */
export function buildAccessTokenProtocol(accessToken: string): string {
  return ACCESS_TOKEN_PROTOCOL_PREFIX + accessToken
}
