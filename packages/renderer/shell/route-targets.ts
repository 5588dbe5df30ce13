export const AI_SUBPAGE_PATHS = ['/ai/scheduled', '/ai/skills', '/ai/connectors'] as const

/** Whether the path is one of the fixed pages below /ai, and so not a chat. */
export function isAiSubpagePath(pathname: string): boolean {
  return AI_SUBPAGE_PATHS.some((path) => path === pathname)
}

/** Whether the path is `base` or lies below it. */
export function isPathWithin(pathname: string, base: string): boolean {
  return pathname === base || pathname.startsWith(`${base}/`)
}

export type RouteSearch = Readonly<Record<string, unknown>>

/** The router parses "?deleted=1" into the number before it gets here. */
export function isFlagSet(value: unknown): boolean {
  return value === true || value === 'true' || value === '1' || value === 1
}

/** The trimmed text, or undefined for blank text and anything else. */
export function trimmedText(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined
}

/** The note that a route shows, on its own page or beside the list. */
export function noteIdFromRoute(pathname: string, search: RouteSearch): string | undefined {
  if (pathname === '/boards' || pathname === '/boards/') return trimmedText(search.selected)
  const segment = /^\/boards\/([^/]+)$/.exec(pathname)?.[1]
  try {
    return segment && decodeURIComponent(segment)
  } catch {
    // A broken escape names no note.
    return undefined
  }
}

export function sessionIdFromRoute(pathname: string): string | undefined {
  if (!pathname.startsWith('/ai/') || isAiSubpagePath(pathname)) return undefined
  return trimmedText(pathname.slice('/ai/'.length))
}
