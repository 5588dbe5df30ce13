import { platformChannels } from '#shared/ipc/channels'
import type { DeepLinkNavigateReceipt, DeepLinkStatus } from '#shared/ipc/deep-link'
import type { DeepLinkListener, Off } from '#shared/ipc/desktop-bridge'

interface DeepLink {
  readonly route: string
  /** Set when the core waits for the outcome. */
  readonly requestId?: string
}

export interface DeepLinkChannel {
  onPush(listener: (route: string, requestId?: string) => void): void
  sendReceipt(channel: string, receipt: DeepLinkNavigateReceipt): void
}

/** Delivers routes from the core to the page's single listener, and keeps the newest until there is one. */
export function createDeepLinks({ onPush, sendReceipt }: DeepLinkChannel): (listener: DeepLinkListener) => Off {
  let currentListener: DeepLinkListener | null = null
  let held: DeepLink | null = null

  const settle = (requestId: string, status: DeepLinkStatus) =>
    sendReceipt(platformChannels.deepLink.navigateResult, { requestId, kind: 'settled', status })

  async function dispatchDeepLink(listener: DeepLinkListener, { route, requestId }: DeepLink): Promise<void> {
    if (requestId !== undefined) {
      sendReceipt(platformChannels.deepLink.navigateResult, { requestId, kind: 'received' })
    }
    let status: DeepLinkStatus
    try {
      status = (await listener(route)) ?? 'navigated'
    } catch {
      // The page reports its own failures; the core only needs to know that the route did not open.
      status = 'failed'
    }
    if (requestId !== undefined) settle(requestId, status)
  }

  onPush((route, requestId) => {
    const link: DeepLink = requestId === undefined ? { route } : { route, requestId }
    if (currentListener !== null) {
      void dispatchDeepLink(currentListener, link)
      return
    }
    if (held?.requestId !== undefined) settle(held.requestId, 'cancelled')
    held = link
  })

  return (listener) => {
    currentListener = listener
    if (held !== null) {
      const link = held
      held = null
      void dispatchDeepLink(listener, link)
    }
    return () => {
      if (currentListener === listener) currentListener = null
    }
  }
}
