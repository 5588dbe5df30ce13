import type { ServerResponse } from 'node:http'

/**
 * The web page that signs in with an identity provider and passes the token to the application. In development it
 * returns at once.
 */
export function serveDesktopOAuth(response: ServerResponse, { searchParams }: URL): void {
  const provider = searchParams.get('provider') ?? ''
  const port = Number(searchParams.get('port'))
  if (!Number.isInteger(port) || port < 1 || port > 65_535) {
    response.writeHead(400).end('No port to return to')
    return
  }
  const target = new URL(`http://127.0.0.1:${port}/done`)
  target.searchParams.set('state', searchParams.get('state') ?? '')
  target.hash = `tok=${encodeURIComponent(`development-${provider}`)}`
  response.writeHead(302, { location: target.href }).end()
}
