import type { Addresses } from '../network/addresses'
import type { WindowRequest } from '../page/window-requests'

export interface Navigator {
  /** Whether the core lets the page open this window. */
  mayOpen(request: WindowRequest): boolean
  /** The page navigates to a URL that the browser cannot handle, such as "mailto:". */
  leave(url: string): void
}

/** Asks the core before a window opens, by script or by link, and keeps foreign schemes from the browser. */
export function askBeforeOpening({ toBrowser, toApplication }: Addresses, navigator: Navigator): void {
  const openWindow = window.open

  function open(url: string | URL = '', frameName = '', features = ''): Window | null {
    const address = url === '' ? 'about:blank' : new URL(toBrowser(String(url)), document.baseURI).href
    const disposition = features === '' ? 'foreground-tab' : 'new-window'
    const request = { url: toApplication(address), frameName, features, disposition } as const
    return navigator.mayOpen(request) ? openWindow.call(window, address, frameName, features) : null
  }
  window.open = open

  window.addEventListener('click', (event) => followLink(event))
  window.addEventListener('auxclick', (event) => followLink(event))

  function followLink(event: MouseEvent): void {
    const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement && target.href !== '')
    if (event.defaultPrevented || !(link instanceof HTMLAnchorElement) || event.button > 1) return
    const address = toBrowser(link.href)
    if (!/^(https?|blob|data|file|about|javascript):/.test(address)) {
      event.preventDefault()
      navigator.leave(link.href)
    } else if (link.target === '_blank' || event.button === 1 || event.ctrlKey || event.metaKey) {
      event.preventDefault()
      open(link.href, '', link.relList.contains('opener') ? '' : 'noopener')
    }
  }
}
