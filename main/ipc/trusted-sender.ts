import type { BrowserWindow, WebContents, WebFrameMain } from 'electron'

interface SenderEvent {
  readonly sender: WebContents
  readonly senderFrame: WebFrameMain | null
}

/** Decides who may talk to the core: the main frame of a window that we made, showing one of our own pages. */
export interface SenderPolicy {
  /** Trusts the window's page until the window closes. */
  register(window: BrowserWindow): void
  isTrusted(event: SenderEvent): boolean
  assert(event: SenderEvent): void
}

/** The scheme and host of a URL. `URL.origin` is "null" for custom schemes, so it cannot be used here. */
export function parseOriginKey(address: string): string | null {
  if (!URL.canParse(address)) return null
  const url = new URL(address)
  return url.host === '' ? null : `${url.protocol}//${url.host}`
}

/** Whether a URL belongs to one of our own pages. */
export function createTrustedRequesterPredicate(appOrigins: readonly string[]): (requester: string) => boolean {
  const origins = new Set(appOrigins.map(parseOriginKey))
  return (requester) => {
    const origin = parseOriginKey(requester)
    return origin !== null && origins.has(origin)
  }
}

export function createSenderPolicy({ pageOrigins }: { pageOrigins: readonly string[] }): SenderPolicy {
  const isOwnPage = createTrustedRequesterPredicate(pageOrigins)
  const pages = new Set<WebContents>()

  function isTrusted({ sender, senderFrame }: SenderEvent): boolean {
    return senderFrame !== null && pages.has(sender) && senderFrame === sender.mainFrame && isOwnPage(senderFrame.url)
  }

  return {
    register(window) {
      const page = window.webContents
      pages.add(page)
      window.once('closed', () => pages.delete(page))
    },
    isTrusted,
    assert(event) {
      if (!isTrusted(event)) throw new Error('Permission denied')
    },
  }
}
