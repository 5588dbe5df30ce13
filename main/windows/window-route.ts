import type { ContentWindowTarget } from '#shared/ipc/content-windows'
import { isRingSettingsTarget } from '#shared/ipc/ring-settings'
import { windowRouteSchema } from '#shared/ipc/windows'

/** Pages whose window may have the system's translucent material behind it. */
const GLASS_SHELL_ROUTE_PATHS = new Set(['/settings'])

const PLACEHOLDER_BASE = 'https://page.invalid'

/** The URL of a route below the pages' base URL; a route that leads anywhere else is refused. */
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
  if (!URL.canParse(route, PLACEHOLDER_BASE)) return false
  return isRingSettingsTarget(Object.fromEntries(new URL(route, PLACEHOLDER_BASE).searchParams))
}

const STATIC_AI_PAGES = new Set(['scheduled', 'skills', 'connectors'])

/** The note or chat that a route shows. Throws for an id with malformed percent-encoding. */
export function contentTargetFromRoute(route: string): ContentWindowTarget | null {
  const { pathname, searchParams } = new URL(route, PLACEHOLDER_BASE)
  const [, area, segment = ''] = /^\/(boards|ai)\/([^/]+)$/.exec(pathname) ?? []
  if (area === 'boards') return { kind: 'note', id: decodeURIComponent(segment) }
  if (area === 'ai') return STATIC_AI_PAGES.has(segment) ? null : { kind: 'chat', id: decodeURIComponent(segment) }
  const selected = pathname === '/boards' ? searchParams.get('selected') : null
  // The router writes a search value as JSON when it could be mistaken for a number.
  return selected ? { kind: 'note', id: selected.replace(/^"(.*)"$/, '$1') } : null
}
