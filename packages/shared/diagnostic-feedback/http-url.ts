const LOOPBACK_HOSTS: ReadonlySet<string> = new Set(['localhost', '127.0.0.1', '[::1]'])

/** The trimmed URL if it is http or https, else null. */
export function toHttpUrl(text: string): string | null {
  const address = text.trim()
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol) ? address : null
}

/** As `toHttpUrl`, but without encryption only this machine is accepted. */
export function isSafeHttpUrl(text: string): string | null {
  const address = toHttpUrl(text)
  if (address === null) return null
  const { protocol, hostname } = new URL(address)
  return protocol === 'https:' || LOOPBACK_HOSTS.has(hostname) ? address : null
}
