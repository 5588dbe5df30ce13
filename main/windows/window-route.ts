import { windowRouteSchema } from '#shared/ipc/windows'

/** Pages whose window may have the system's translucent material behind it. */
const GLASS_SHELL_ROUTE_PATHS = new Set(['/settings'])

const PLACEHOLDER_BASE = 'https://page.invalid'

/** The address of a route below the pages' base address; a route that leads anywhere else is refused. */
export function resolveRouteUrl(baseUrl: string, route: string): string {
  const path = route.startsWith('/') ? route : `/${route}`
  const base = new URL(baseUrl)
  const url = new URL(path, base)
  if (!windowRouteSchema.safeParse(path).success || url.protocol !== base.protocol || url.host !== base.host) {
    throw new Error('Invalid window route: must be a same-origin SPA path')
  }
  return url.href
}

function routePath(route: string): string {
  return URL.canParse(route, PLACEHOLDER_BASE) ? new URL(route, PLACEHOLDER_BASE).pathname : route
}

export function isGlassShellRoute(route: string): boolean {
  return GLASS_SHELL_ROUTE_PATHS.has(routePath(route))
}

export function isSettingsRoute(route: string): boolean {
  return routePath(route) === '/settings'
}

/** The section that a settings route or address names, if any. */
export function settingsSectionOf(address: string): string | null {
  return URL.canParse(address, PLACEHOLDER_BASE)
    ? new URL(address, PLACEHOLDER_BASE).searchParams.get('section') || null
    : null
}

/** The one settings route that is shown again even when its section is already on screen: it points at the ring. */
export function isRingSettingsRoute(route: string): boolean {
  const query = URL.canParse(route, PLACEHOLDER_BASE) ? new URL(route, PLACEHOLDER_BASE).searchParams : null
  return query?.get('section') === 'voice-keyboard' && query.get('highlight') === 'ring'
}
