import type { WebContents, WebPreferences } from 'electron'
import { createPopupOpener, isWebUrl } from './foreign-popups'

/** In memory only, and apart from the session of our own pages with its storage and its scheme. */
const GUEST_PARTITION = 'guest'

const GUEST_PREFERENCES = {
  partition: GUEST_PARTITION,
  contextIsolation: true,
  sandbox: true,
  webSecurity: true,
  nodeIntegration: false,
  nodeIntegrationInSubFrames: false,
  nodeIntegrationInWorker: false,
  webviewTag: false,
  allowRunningInsecureContent: false,
  // A page that asks again and again would hold up the whole application.
  disableDialogs: true,
  experimentalFeatures: false,
  plugins: false,
  enableBlinkFeatures: '',
  disableBlinkFeatures: '',
} satisfies WebPreferences

/** Confines the guest views of a page, which show other people's documents, whatever the page asks for. */
export function installGuestPolicy(page: WebContents, openExternal: (url: string) => void): void {
  page.on('will-attach-webview', (event, preferences, params) => {
    delete preferences.preload
    Object.assign(preferences, GUEST_PREFERENCES)
    params.partition = GUEST_PARTITION
    if (!isWebUrl(params.src)) event.preventDefault()
  })

  page.on('did-attach-webview', (_, guest) => {
    function guard(event: { preventDefault(): void; url: string }): void {
      if (!isWebUrl(event.url)) event.preventDefault()
    }
    guest.on('will-navigate', guard)
    guest.on('will-redirect', guard)
    const openPopup = createPopupOpener(openExternal)
    guest.setWindowOpenHandler(({ url }) => {
      openPopup(url)
      return { action: 'deny' }
    })
    // A session without handlers grants everything.
    guest.session.setPermissionRequestHandler((_guest, _permission, answer) => answer(false))
    guest.session.setPermissionCheckHandler(() => false)
  })
}
