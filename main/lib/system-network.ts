import http from 'node:http'
import https from 'node:https'
import { Agent } from 'agent-base'

/** As Electron's `session.resolveProxy` answers: "DIRECT", or a list such as "PROXY office:3128; DIRECT". */
type ResolveProxy = (url: string) => Promise<string>

let resolveProxy: ResolveProxy = async () => 'DIRECT'

/** The core's own requests go the way of the pages' from now on. */
export function followSystemProxy(resolve: ResolveProxy): void {
  resolveProxy = resolve
}

/** The address of the proxy to use for a URL, or null for a direct connection. */
async function findProxy(url: string): Promise<string | null> {
  const answer = await resolveProxy(url).catch(() => 'DIRECT')
  for (const entry of answer.split(';')) {
    const [kind, host] = entry.trim().split(/\s+/)
    if (kind === 'DIRECT') return null
    // Proxies of another kind are passed over.
    if (host !== undefined && (kind === 'PROXY' || kind === 'HTTPS')) {
      return `${kind === 'PROXY' ? 'http' : 'https'}://${host}`
    }
  }
  return null
}

const proxyDispatchers = new Map<string, Promise<object>>()

// Loaded only where there is a proxy, since few users have one.
async function loadDispatcher(proxy: string): Promise<object> {
  const { ProxyAgent } = await import('undici')
  return new ProxyAgent(proxy)
}

/** `fetch` for the core. Node's own ignores the system's proxy. */
export const systemFetch: typeof fetch = async (input, init) => {
  const url = input instanceof Request ? input.url : String(input)
  const proxy = await findProxy(url)
  if (proxy === null) return fetch(input, init)
  const dispatcher = proxyDispatchers.get(proxy) ?? loadDispatcher(proxy)
  proxyDispatchers.set(proxy, dispatcher)
  return fetch(input, { ...init, dispatcher: await dispatcher } as RequestInit)
}

class SystemAgent extends Agent {
  override async connect(request: http.ClientRequest, { secureEndpoint }: { readonly secureEndpoint: boolean }) {
    const scheme = secureEndpoint ? 'https' : 'http'
    const proxy = await findProxy(`${scheme}://${request.getHeader('host')}/`)
    if (proxy === null) return secureEndpoint ? https.globalAgent : http.globalAgent
    const { HttpsProxyAgent } = await import('https-proxy-agent')
    return new HttpsProxyAgent(proxy)
  }
}

/** The same for `http.request` and websockets. */
export const systemAgent = new SystemAgent()
