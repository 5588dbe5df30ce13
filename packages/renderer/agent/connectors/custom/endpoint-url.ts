import { isSafeHttpUrl } from '#shared/diagnostic-feedback/http-url'

export type EndpointCheck =
  | { readonly ok: true; readonly hint?: 'path' }
  | { readonly ok: false; readonly reason: 'invalid' | 'scheme' | 'fragment' }

/** Whether the agent may be sent to an address. The hint does not forbid it. */
export function validateMcpEndpointUrl(text: string): EndpointCheck {
  const address = text.trim()
  if (!URL.canParse(address)) return { ok: false, reason: 'invalid' }
  // Without encryption, only a server on this machine may get what the user trusts the agent with.
  if (isSafeHttpUrl(address) === null) return { ok: false, reason: 'scheme' }
  const { hash, pathname } = new URL(address)
  if (hash.length > 1) return { ok: false, reason: 'fragment' }
  return /\/mcp\/*$/.test(pathname) ? { ok: true } : { ok: true, hint: 'path' }
}
