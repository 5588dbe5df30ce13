import { isMcpOAuthResultMessage } from './mcp-oauth-channel'
import {
  clearPopupFlowMarker,
  closeOAuthPopup,
  focusOAuthPopup,
  openOAuthPopup,
  readPopupFlowMarker,
} from './open-oauth-popup'

/** Where the user authorises a connection. */
export type OAuthBrowserHandle =
  | { readonly kind: 'popup'; readonly window: Window; readonly flowId: string | null }
  /** The browser refused the popup. */
  | { readonly kind: 'blocked' }
  /** The system browser. The status is absent until it has answered. */
  | { readonly kind: 'external'; readonly status?: 'opened' | 'failed' }

/** A hint can come from anybody, so it only leads to a question to the backend. */
export type OAuthBrowserSignal = 'reliable-success' | 'reliable-failure' | 'hint'

export interface DisposeOptions {
  readonly clearLease?: boolean
  /** For the next flow, which reuses the window. */
  readonly keepPopup?: boolean
}

/** How a flow shows the provider's page. Operations that mean nothing for a kind of handle do nothing. */
export interface OAuthBrowser {
  /** Must run while the click is handled, or the browser blocks the popup. */
  openBrowser(): OAuthBrowserHandle
  /** Returns the handle in its new state. */
  navigate(handle: OAuthBrowserHandle, url: string): Promise<OAuthBrowserHandle>
  /** Shows the page again. */
  reopen(handle: OAuthBrowserHandle, url: string): Promise<OAuthBrowserHandle>
  dispose(handle: OAuthBrowserHandle, options?: DisposeOptions): void
  listen(handle: OAuthBrowserHandle, onSignal: (signal: OAuthBrowserSignal) => void): () => void
  watchClosed(handle: OAuthBrowserHandle, onClosed: () => void): () => void
}

const CLOSED_CHECK_MS = 500

const nothing = () => {}

/** One line in the middle of the popup, until the provider's address is known. */
function writePopupWaitingText(popup: Window, text: string): void {
  try {
    const { body } = popup.document
    body.textContent = text
    Object.assign(body.style, {
      margin: '0',
      height: '100vh',
      display: 'grid',
      placeItems: 'center',
      background: '#fff',
      color: '#666',
      font: '14px system-ui, sans-serif',
    })
  } catch {
    // A popup that is open already shows a provider's page.
  }
}

export function createPopupOAuthBrowser(waitingText: () => string): OAuthBrowser {
  return {
    openBrowser() {
      const popup = openOAuthPopup()
      if (popup === null) return { kind: 'blocked' }
      writePopupWaitingText(popup, waitingText())
      return { kind: 'popup', window: popup, flowId: readPopupFlowMarker(popup)?.id ?? null }
    },

    async navigate(handle, url) {
      if (handle.kind !== 'popup') return handle
      if (handle.window.closed) throw new Error('OAuth popup was closed before navigation')
      handle.window.location.href = url
      return handle
    },

    async reopen(handle) {
      if (handle.kind === 'popup') focusOAuthPopup(handle.window)
      return handle
    },

    dispose(handle, { clearLease, keepPopup } = {}) {
      if (handle.kind !== 'popup') return
      if (clearLease) clearPopupFlowMarker(handle.window)
      if (!keepPopup) closeOAuthPopup(handle.window)
    },

    listen(handle, onSignal) {
      if (handle.kind !== 'popup') return nothing
      const { window: popup, flowId } = handle
      function onMessage({ source, data }: MessageEvent): void {
        if (source !== popup || !isMcpOAuthResultMessage(data)) return
        const { status, popupFlowId } = data.result
        if (flowId === null || flowId !== popupFlowId) onSignal('hint')
        else onSignal(status === 'success' ? 'reliable-success' : 'reliable-failure')
      }
      window.addEventListener('message', onMessage)
      return () => window.removeEventListener('message', onMessage)
    },

    watchClosed(handle, onClosed) {
      if (handle.kind !== 'popup') return nothing
      const timer = setInterval(() => {
        if (!handle.window.closed) return
        clearInterval(timer)
        onClosed()
      }, CLOSED_CHECK_MS)
      return () => clearInterval(timer)
    },
  }
}

export function createExternalOAuthBrowser(openExternal: (url: string) => Promise<void>): OAuthBrowser {
  async function open(_: OAuthBrowserHandle, url: string): Promise<OAuthBrowserHandle> {
    try {
      await openExternal(url)
      return { kind: 'external', status: 'opened' }
    } catch {
      // The flow's banner says so, and offers to try again.
      return { kind: 'external', status: 'failed' }
    }
  }
  return {
    openBrowser: () => ({ kind: 'external' }),
    navigate: open,
    reopen: open,
    dispose: nothing,
    listen: () => nothing,
    watchClosed: () => nothing,
  }
}
