/** Where a user goes who asked for nothing else. */
export const LANDING_ROUTE = '/ai'

// biome-ignore lint/suspicious/noControlCharactersInRegex: an address parser drops some of them, which changes the address
const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f]/

/**
 * Resolves untrusted text to a route: a path of the application, or a full URL of one of its pages. Anything else, such
 * as another site or a script URL, gives the landing route.
 */
export function resolveInternalRoute(value: string | undefined, page: string = location.href): string {
  if (!value || CONTROL_CHARACTERS.test(value) || !URL.canParse(value, page)) return LANDING_ROUTE
  const target = new URL(value, page)
  const { protocol, host } = new URL(page)
  // The origin of a page on our own scheme is "null", like that of any opaque origin.
  if (target.protocol !== protocol || target.host !== host) return LANDING_ROUTE
  // Parsed again as a URL, a path that starts like this names another host.
  if (/^\/[/\\]/.test(target.pathname)) return LANDING_ROUTE
  return target.pathname + target.search + target.hash
}
