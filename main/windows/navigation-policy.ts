import type { BrowserWindow, HandlerDetails, WebContents, WebPreferences, WindowOpenHandlerResponse } from 'electron'
import { parseOriginKey } from '#main/ipc/trusted-sender'
import { SIGN_IN_PAGE_HOST_SUFFIX } from '#shared/identity/hosts'
import { createPopupOpener } from './foreign-popups'

export interface NavigationPolicyOptions {
  /** Where the application's own pages are. */
  readonly baseUrl: string
  /** How they run. A window that a page opens does not take its bridge script from there. */
  readonly ownPagePreferences: WebPreferences
  /** Resolves URLs that map to a route of the application, such as a sign-in callback. */
  resolveRoute(url: string): string | null
  onRoute(route: string): void
  /** Opens a URL with the system, subject to the policy for external URLs. */
  openExternal(url: string): void
  /** Called for a window that one of our pages opened on another of our pages. */
  onOwnWindow(window: BrowserWindow): void
}

const SIGN_IN_PAGE_PATH = '/__/auth/'

function isSignInPage(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, hostname, pathname } = new URL(url)
  return protocol === 'https:' && hostname.endsWith(SIGN_IN_PAGE_HOST_SUFFIX) && pathname.startsWith(SIGN_IN_PAGE_PATH)
}

/** A window that shows somebody else's page has no bridge. */
const WITHOUT_BRIDGE: WindowOpenHandlerResponse = {
  action: 'allow',
  overrideBrowserWindowOptions: {
    webPreferences: { preload: undefined, contextIsolation: true, nodeIntegration: false, sandbox: true },
  },
}

/** Keeps the window on the application's own pages; everything else goes to the system's browser or nowhere. */
export function installNavigationPolicy(page: WebContents, options: NavigationPolicyOptions): void {
  const ownOrigin = parseOriginKey(options.baseUrl)
  const isOwnPage = (url: string) => parseOriginKey(url) === ownOrigin
  const openForeignPopup = createPopupOpener(options.openExternal)

  function leaveWindow(url: string): void {
    const route = options.resolveRoute(url)
    if (route !== null) options.onRoute(route)
    else options.openExternal(url)
  }

  function guard(event: { preventDefault(): void; url: string; isMainFrame: boolean }): void {
    if (!event.isMainFrame || event.url === '') return
    if (options.resolveRoute(event.url) === null && isOwnPage(event.url)) return
    event.preventDefault()
    leaveWindow(event.url)
  }

  function decideWindow({ url }: HandlerDetails): WindowOpenHandlerResponse {
    // The request does not say which frame made it, and an embedded document must not reach a window or route of ours.
    if (page.mainFrame.frames.some(({ origin }) => !isOwnPage(origin))) {
      if (!isOwnPage(url)) openForeignPopup(url)
      return { action: 'deny' }
    }
    if (options.resolveRoute(url) === null) {
      if (isOwnPage(url)) {
        return { action: 'allow', overrideBrowserWindowOptions: { webPreferences: options.ownPagePreferences } }
      }
      if (url === 'about:blank' || isSignInPage(url)) return WITHOUT_BRIDGE
    }
    leaveWindow(url)
    return { action: 'deny' }
  }

  page.on('will-navigate', guard)
  page.on('will-redirect', guard)
  page.setWindowOpenHandler(decideWindow)
  page.on('did-create-window', (window, { url }) => {
    if (isOwnPage(url)) options.onOwnWindow(window)
    // A sign-in continues to its provider's pages in the same window; a blank window must not bypass the policy.
    else if (isSignInPage(url)) window.webContents.setWindowOpenHandler(decideWindow)
    else installNavigationPolicy(window.webContents, options)
  })
}
