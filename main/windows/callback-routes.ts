import { APP_PROTOCOL, APP_PROTOCOL_HOST } from '#shared/identity/app-protocol'
import { WEB_APPLICATION_HOST, WEB_SITE_HOST } from '#shared/identity/hosts'

const APP_ORIGIN = `${APP_PROTOCOL}://${APP_PROTOCOL_HOST}`

/** The callback URLs of a WeChat sign-in, by origin. */
const WECHAT_RETURN_PATHS: Readonly<Record<string, readonly string[]>> = {
  [APP_ORIGIN]: ['/auth/wechatWebLoginRedirect', '/auth/wechat-bridge/site'],
  [`https://${WEB_APPLICATION_HOST}`]: [
    '/auth/wechat-bridge/site',
    '/auth/wechat-login-redirect',
    '/auth/wechat-login-redirect-test',
  ],
  [`https://${WEB_SITE_HOST}`]: ['/auth/wechatWebLoginRedirect'],
}

const originOf = (url: URL) => `${url.protocol}//${url.host}`
const pathOf = (url: URL) => url.pathname.replace(/\/+$/, '') || '/'
const queryOf = (url: URL, key: string) => url.searchParams.get(key)?.trim() || null

function resolveWeChatRoute(url: URL): string | null {
  const code = queryOf(url, 'code')
  if (code === null || !WECHAT_RETURN_PATHS[originOf(url)]?.includes(pathOf(url))) return null
  const state = queryOf(url, 'state')
  const query = new URLSearchParams(state === null ? { code } : { code, state })
  return `/auth/wechatWebLoginRedirect?${query}`
}

const readStatus = (url: URL) => {
  const status = queryOf(url, 'status')
  return status === 'success' || status === 'fail' ? status : null
}

function resolveMcpResultRoute(url: URL): string | null {
  const status = readStatus(url)
  if (status === null || originOf(url) !== APP_ORIGIN || pathOf(url) !== '/mcp/result') return null
  const target = queryOf(url, 'target')
  if (target === 'calendar' || target === 'calendar_account') return `/calendar?mcpResult=${status}`
  return target === null || target === 'connectors' ? `/ai/connectors?mcpResult=${status}` : null
}

function resolveCustomMcpResultRoute(url: URL): string | null {
  const status = readStatus(url)
  if (status === null || originOf(url) !== APP_ORIGIN || pathOf(url) !== '/custom-mcp/result') return null
  return `/ai/connectors?customMcpAuth=${status}`
}

/** The route for an external URL: the callback of a sign-in or of connecting a service, else null. */
export function resolveOAuthCallbackRoute(address: string): string | null {
  if (!URL.canParse(address)) return null
  const url = new URL(address)
  return resolveWeChatRoute(url) ?? resolveMcpResultRoute(url) ?? resolveCustomMcpResultRoute(url)
}

/** The last argument of a command line that means a route. */
export function resolveOAuthCallbackRouteFromArgv(argv: readonly string[]): string | null {
  for (const argument of argv.toReversed()) {
    const route = resolveOAuthCallbackRoute(argument)
    if (route !== null) return route
  }
  return null
}
