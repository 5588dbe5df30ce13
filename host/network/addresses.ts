// Chromium does not know the application's custom schemes. In the browser, their URLs are mapped as
//   <scheme>://app/path    ->  http://localhost/path, in packaged runs: a page's storage needs a stable origin
//   <scheme>://host/path   ->  http://host.<scheme>.<key>.localhost/path
// and are translated back wherever the application sees them. Shared by core and preload runtime.
import type { AddressConfig } from '../ipc/page-messages'

const PAGE_HOST = 'app'
const PAGE_ORIGIN = 'http://localhost'

export interface Addresses {
  toBrowser(address: string): string
  toApplication(address: string): string
}

export function createAddresses({ pageScheme, schemes, key }: AddressConfig): Addresses {
  const pagePrefix = `${pageScheme}://${PAGE_HOST}`
  const keyed = new RegExp(`^http://([^/]+)\\.([a-z][a-z0-9+-]*)\\.${key}\\.localhost(?=[/?#]|$)`)

  return {
    toBrowser(address) {
      const [whole, scheme, host] = /^([a-z][a-z0-9+.-]*):\/\/([^/?#]*)/i.exec(address) ?? []
      if (whole === undefined || scheme === undefined || !schemes.includes(scheme.toLowerCase())) return address
      const rest = address.slice(whole.length)
      const isPage = scheme.toLowerCase() === pageScheme && host === PAGE_HOST
      return `${isPage ? PAGE_ORIGIN : `http://${host}.${scheme}.${key}.localhost`}${rest}`
    },
    toApplication(address) {
      const isPage = address.startsWith(PAGE_ORIGIN) && /^([/?#]|$)/.test(address.slice(PAGE_ORIGIN.length))
      if (pageScheme !== undefined && isPage) return pagePrefix + address.slice(PAGE_ORIGIN.length)
      return address.replace(keyed, '$2://$1')
    },
  }
}
