import { getProxyForUrl } from 'proxy-from-env'

/** The browser never sends these through a proxy. */
const LOCAL_HOST = /^(localhost|.*\.localhost|127(\.\d+){3}|\[::1\])$/

/** What the browser finds in the environment, in the form of a proxy script's answer. */
export function resolveSystemProxy(url: string): string {
  const proxy = LOCAL_HOST.test(new URL(url).hostname) ? '' : getProxyForUrl(url)
  if (!URL.canParse(proxy)) return 'DIRECT'
  const { protocol, host } = new URL(proxy)
  return `${protocol === 'https:' ? 'HTTPS' : 'PROXY'} ${host}`
}
