const ALLOWED_APP_PROTOCOLS = new Set(['tessaloom:', 'tessaloom-global:'])
const ALLOWED_DEV_HOSTNAMES = new Set(['localhost', '127.0.0.1', '[::1]'])

function parse(address: string): URL | null {
  try {
    return new URL(address)
  } catch {
    return null
  }
}

/**
 * Whether a page at the candidate origin may hold a port into the recording vault. Both texts must be the same bare
 * origin, of a packaged page of either edition or of a development page on this machine.
 */
export function isTrustedVaultPortOrigin(candidateOrigin: string, expectedOrigin: string): boolean {
  if (candidateOrigin === '' || candidateOrigin !== expectedOrigin) return false
  const url = parse(candidateOrigin)
  if (url === null || `${url.protocol}//${url.host}` !== candidateOrigin) return false
  if (ALLOWED_APP_PROTOCOLS.has(url.protocol)) return url.host === 'app'
  return (url.protocol === 'http:' || url.protocol === 'https:') && ALLOWED_DEV_HOSTNAMES.has(url.hostname)
}

/** The bare origin of a page's URL, or nothing where it has none to trust. */
export function normalizeVaultOrigin(rawUrl: string): string | undefined {
  const url = parse(rawUrl)
  if (url === null || url.host === '' || url.username !== '' || url.password !== '') return undefined
  return `${url.protocol}//${url.host}`
}
