/** A URL filter of `webRequest`, parsed and matched by Chromium's rules. */
export interface UrlPattern {
  readonly scheme: string
  /** "*" for any host. A leading "*." also matches subdomains. */
  readonly host: string
  /** "*" for any port. */
  readonly port: string
  readonly path: RegExp
}

const DEFAULT_PORTS: Record<string, string> = { http: '80', https: '443', ws: '80', wss: '443', ftp: '21' }
const ANY_SCHEME = '<all>'

/** Throws for a pattern that Chromium rejects, as Electron does. */
export function parseUrlPattern(text: string): UrlPattern {
  if (text === '<all_urls>') return { scheme: ANY_SCHEME, host: '*', port: '*', path: /^/ }
  const invalid = (reason: string) => new TypeError(`Invalid url pattern ${text}: ${reason}`)

  const [, scheme, authority = '', path] = /^([^:/]+):\/\/([^/]*)(\/.*)?$/.exec(text) ?? []
  if (scheme === undefined) throw invalid('Missing scheme separator.')
  if (authority === '' && scheme !== 'file') throw invalid('Host can not be empty.')
  if (path === undefined) throw invalid('Empty path.')
  const [, host = '', port = '*'] = /^(\[.*\]|[^:]*)(?::(.*))?$/.exec(authority) ?? []
  // Only a scheme with a default port may name one, and "*" has none.
  const isValidPort = port === '*' || (scheme in DEFAULT_PORTS && /^\d+$/.test(port) && Number(port) < 65_536)
  if (!isValidPort) throw invalid('Invalid port.')
  if (host !== '*' && host.replace(/^\*\./, '').includes('*')) throw invalid('Invalid host wildcard.')

  const escaped = path.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*')
  return { scheme, host: host.toLowerCase(), port, path: new RegExp(`^${escaped}$`) }
}

export function matchesUrl(pattern: UrlPattern, address: string): boolean {
  if (!URL.canParse(address)) return false
  const url = new URL(address)
  const scheme = url.protocol.slice(0, -1)
  const schemes = pattern.scheme === '*' ? ['http', 'https'] : [pattern.scheme]
  return (
    (pattern.scheme === ANY_SCHEME || schemes.includes(scheme)) &&
    matchesHost(pattern.host, url.hostname) &&
    (pattern.port === '*' || pattern.port === (url.port || DEFAULT_PORTS[scheme])) &&
    pattern.path.test((url.pathname || '/') + url.search)
  )
}

function matchesHost(pattern: string, host: string): boolean {
  if (pattern.startsWith('*.')) return host === pattern.slice(2) || host.endsWith(pattern.slice(1))
  return pattern === '*' || pattern === host
}

/** A DevTools glob that covers at least the pattern's URLs, so that other requests need not wait for the core. */
export function toBrowserGlob({ scheme, host, port }: UrlPattern): string {
  if (scheme === ANY_SCHEME || host === '*') return '*'
  const hostGlob = host.replace('*.', '*')
  const portGlob = port === '*' || port === DEFAULT_PORTS[scheme] ? '' : `:${port}/`
  return `${scheme}://${hostGlob}${portGlob}*`
}
