/** Where a user goes who asked for nothing else. */
export const LANDING_ROUTE = '/voice-keyboard'

// biome-ignore lint/suspicious/noControlCharactersInRegex: an address parser drops some of them, which changes the address
const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f]/

/**
 * The route that a text from outside may lead to: a path of the application, or a full address of one of its pages.
 * Everything else, such as another site or a script address, gives the landing route.
 */
export function resolveInternalRoute(value: string | undefined, page: string = location.href): string {
  if (!value || CONTROL_CHARACTERS.test(value) || !URL.canParse(value, page)) return LANDING_ROUTE
  const target = new URL(value, page)
  const { protocol, host } = new URL(page)
  // The origin of a page under the application's own scheme reads "null", like that of any stranger's.
  if (target.protocol !== protocol || target.host !== host) return LANDING_ROUTE
  // Read again as an address, a path that begins like this names another host.
  if (/^\/[/\\]/.test(target.pathname)) return LANDING_ROUTE
  return target.pathname + target.search + target.hash
}
