import type { WindowOpenSpec } from '#shared/ipc/windows'
import { createRandomId } from './client-id'
import type { PlatformWindows } from './platform'

interface OpenedWindow {
  readonly handle: Window
  readonly title: string
}

/** The windows that this page has opened in the browser, which tells of no others. */
export function createBrowserWindows(): PlatformWindows {
  const opened = new Map<string, OpenedWindow>()

  /** Windows that the user has closed are forgotten here. */
  function find(id: string): Window | undefined {
    for (const [key, { handle }] of opened) if (handle.closed) opened.delete(key)
    return opened.get(id)?.handle
  }

  return {
    async open({ route, title = '', size }) {
      const id = createRandomId()
      const handle = window.open(toAddress(route), '_blank', toFeatures(size))
      // Null when the browser has blocked the window.
      if (handle !== null) opened.set(id, { handle, title })
      return id
    },
    async close(id) {
      find(id)?.close()
      opened.delete(id)
    },
    async focus(id) {
      if (id === undefined) window.focus()
      else find(id)?.focus()
    },
    async navigate(id, route) {
      find(id)?.location.assign(toAddress(route))
    },
    async list() {
      find('')
      return Array.from(opened, ([id, { title }]) => ({ id, title }))
    },
  }
}

/** Only pages of our own origin. */
function toAddress(route: string): string {
  const address = new URL(route, location.origin)
  if (address.origin !== location.origin) throw new Error(`Not a route: ${route}`)
  return address.href
}

/** Without a size the browser opens a tab. */
function toFeatures(size: WindowOpenSpec['size']): string {
  return size === undefined ? '' : `popup,width=${size.width},height=${size.height}`
}
