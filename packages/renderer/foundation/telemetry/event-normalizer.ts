import type { Event } from '@sentry/browser'
import { sanitizeDiagnosticNavigationUrl } from '#shared/diagnostic-feedback/navigation-url'

/** The part of the page's router that tells where the page is, and which route an address belongs to. */
export interface RouteSource {
  readonly state: { readonly matches: readonly { readonly routeId: string }[] }
  getMatchedRoutes(pathname: string): readonly [readonly { readonly id: string }[], ...unknown[]]
}

// Faults whose texts or stacks vary from one case to the next would otherwise count as many.
const FINGERPRINT_RULES: readonly { pattern: RegExp; fingerprint: readonly string[] }[] = [
  {
    pattern: /Minified React error #185\b|Maximum update depth exceeded/i,
    fingerprint: ['react', 'error-185', 'max-update-depth'],
  },
  {
    pattern: /Called contentMatchAt on a node with invalid content/i,
    fingerprint: ['editor', 'prosemirror', 'content-match-at'],
  },
  { pattern: /No cell with offset \d+ found/i, fingerprint: ['editor', 'prosemirror', 'table-cell-offset'] },
]

const isDefaultFingerprint = (fingerprint: readonly string[] = []) =>
  fingerprint.length === 0 || (fingerprint.length === 1 && fingerprint[0] === '{{ default }}')

/** The deepest route that is a page of its own. */
const findPageRouteId = (routeIds: readonly string[]) => routeIds.findLast((id) => id !== '__root__' && id !== '/')

/** Names a page that the router has yet to open. */
export function namePageOfPath(router: RouteSource, pathname: string): string {
  const [routes] = router.getMatchedRoutes(pathname)
  return findPageRouteId(routes.map(({ id }) => id)) ?? sanitizeDiagnosticNavigationUrl(pathname)
}

/** Groups known faults of the libraries, and names the page on which an error happened. */
export function normalizeErrorEvent<ErrorEvent extends Event>(event: ErrorEvent, router: RouteSource): ErrorEvent {
  if (event.type !== undefined) return event
  if (isDefaultFingerprint(event.fingerprint)) {
    const texts = [event.message, ...(event.exception?.values ?? []).map(({ value }) => value)]
    const rule = FINGERPRINT_RULES.find(({ pattern }) => texts.some((text) => text !== undefined && pattern.test(text)))
    if (rule !== undefined) event.fingerprint = [...rule.fingerprint]
  }
  // The client names a page by its path, with the ids of what the user has open.
  const { transaction = '/' } = event
  if (transaction.startsWith('/')) {
    const routeId = findPageRouteId(router.state.matches.map((match) => match.routeId))
    event.transaction = routeId ?? sanitizeDiagnosticNavigationUrl(transaction)
  }
  return event
}
