/*
 * Patches the page's DOM prototypes, `fetch` and `XMLHttpRequest` so that each address passes
 * through `toBrowser` before the browser's original function receives it.
 */
import type { Addresses } from '../network/addresses'

/** Maps custom-scheme URLs wherever a page loads resources. */
export function mapPageAddresses({ toBrowser }: Addresses): void {
  for (const element of [HTMLMediaElement, HTMLSourceElement, HTMLImageElement, HTMLIFrameElement]) {
    const source = Object.getOwnPropertyDescriptor(element.prototype, 'src')
    // Without a setter of its own to wrap, the prototype is left as it is.
    if (source?.set === undefined) continue
    Object.defineProperty(element.prototype, 'src', {
      ...source,
      set(address) {
        source.set?.call(this, toBrowser(String(address)))
      },
    })
  }

  const setAttribute = Element.prototype.setAttribute
  Element.prototype.setAttribute = function (name, value) {
    setAttribute.call(this, name, name === 'src' || name === 'href' ? toBrowser(String(value)) : value)
  }

  const fetchAddress = window.fetch
  // A `Request` already carries its resolved URL, so it goes through unchanged.
  window.fetch = (input, init) => fetchAddress(input instanceof Request ? input : toBrowser(String(input)), init)

  const open = XMLHttpRequest.prototype.open
  // `isAsync` needs its default because it is always passed on: an explicit undefined would count
  // as false and block the page.
  XMLHttpRequest.prototype.open = function (
    method: string,
    address: string | URL,
    isAsync: boolean = true,
    user?: string | null,
    password?: string | null,
  ) {
    open.call(this, method, toBrowser(String(address)), isAsync, user, password)
  }
}
