const LOOPBACK_HOSTS: ReadonlySet<string> = new Set(['localhost', '127.0.0.1', '[::1]'])

/** The trimmed URL if it is http or https, else null. */
export function toHttpUrl(text: string): string | null {
  const address = text.trim()
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol) ? address : null
}

/** Whether the URL leads to this machine. */
export function isLoopbackUrl(address: string): boolean {
  return URL.canParse(address) && LOOPBACK_HOSTS.has(new URL(address).hostname)
}

/** As `toHttpUrl`, but without encryption only this machine is accepted. */
export function isSafeHttpUrl(text: string): string | null {
  const address = toHttpUrl(text)
  if (address === null) return null
  return new URL(address).protocol === 'https:' || isLoopbackUrl(address) ? address : null
}
