/**
 * Reduces an address to a route pattern by masking the parts that look like ids. Query and
 * fragment are cut off first. A web address then keeps its origin, a file address becomes one
 * fixed text, and everything else is handled as a bare path.
 */
const ID = ':id'
const AI_PAGES: ReadonlySet<string> = new Set(['skills', 'connectors', 'scheduled'])

/** Whether a part of a route looks like an id or a name instead of a page. */
function isDynamicSegment(segment: string): boolean {
  if (segment.startsWith('[REDACTED')) return false
  const isWord = /^[a-z][a-z0-9._-]{0,31}$/i.test(segment)
  const isHexadecimal = /^[0-9a-f-]{12,}$/i.test(segment)
  const mixesLettersAndDigits = /[a-z]/i.test(segment) && /\d/.test(segment)
  // One sign is enough: "deadbeefcafe" is a valid word without digits, yet its 12 hexadecimal
  // characters make it an id.
  return !isWord || isHexadecimal || mixesLettersAndDigits || segment.length > 24
}

const maskSegments = (segments: readonly string[]) =>
  segments.map((segment) => (isDynamicSegment(segment) ? ID : segment))

function normalizePath(path: string, keepRelative: boolean): string {
  const segments = path.split('/').filter((segment) => segment !== '')
  const [first, second = '', ...rest] = segments
  // An empty address stays empty, while "/" and a web address without a path give "/".
  if (first === undefined) return keepRelative && !path.startsWith('/') ? path : '/'
  if (segments.length >= 2) {
    // The part behind `boards` is masked whatever it looks like: "/boards/memo" gives
    // "/boards/:id".
    if (first === 'boards') return `/${['boards', ID, ...maskSegments(rest)].join('/')}`
    if (first === 'ai') return `/${['ai', AI_PAGES.has(second) ? second : ID, ...maskSegments(rest)].join('/')}`
    if (first === 'note' && second === 'share' && rest.length > 0) return `/note/share/${ID}`
  }
  const isRedactedName = segments.length === 1 && first.startsWith('[REDACTED')
  // A lone placeholder is no route, so it gets no leading slash.
  if (keepRelative && isRedactedName && !path.startsWith('/')) return path
  return `/${maskSegments(segments).join('/')}`
}

/** Converts an application URL to its route pattern, without ids or names. */
export function sanitizeDiagnosticNavigationUrl(url: string): string {
  const address = (url.split(/[#?]/, 1)[0] ?? '').trim()
  if (/^file:\/\//i.test(address)) return 'file:///[REDACTED_PATH]'
  if (!/^https?:\/\//i.test(address) || !URL.canParse(address)) return normalizePath(address, true)
  const { origin, pathname } = new URL(address)
  return origin + normalizePath(pathname, false)
}
