import type { DevToolsSession } from '../browser/devtools'
import { runtime } from '../browser/runtime'
import { nativeTheme } from '../desktop/native-theme'
import { OVERLAY_BACKDROP } from '../windows/overlay'
import { preloadScript } from './preload-script'
import type { WebPreferences } from './web-contents'

export interface PageSetup {
  secret: string
  preferences: WebPreferences
  userAgent: string
  isTransparent: boolean
}

/**
 * Prepares a page that waits for its first document. All of it outlives the page's later documents, but only once the
 * page has answered: a navigation before that would leave it behind.
 */
export async function setUpPage(page: DevToolsSession, setup: PageSetup): Promise<void> {
  const followTheme = () => {
    const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light'
    return page.send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] })
  }
  // A page that is gone has no colours.
  const changeTheme = () => void followTheme().catch(() => {})
  nativeTheme.on('updated', changeTheme)
  page.onEnd(() => nativeTheme.off('updated', changeTheme))

  const backdrop = runtime().display === undefined ? { r: 0, g: 0, b: 0, a: 0 } : OVERLAY_BACKDROP
  await Promise.all([
    page.send('Page.enable'),
    page.send('Page.setLifecycleEventsEnabled', { enabled: true }),
    // Only with this the binding outlives a change of the page's process.
    page.send('Runtime.enable'),
    // Nobody reads the stacks, and keeping one for every error has the browser parse the page's scripts a second time.
    page.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
    page.send('Runtime.addBinding', { name: 'hostReportUnload' }),
    page.send('Page.addScriptToEvaluateOnNewDocument', { source: preloadScript(setup.secret, setup.preferences) }),
    page.send('Emulation.setUserAgentOverride', { userAgent: setup.userAgent }),
    followTheme(),
    setup.isTransparent && page.send('Emulation.setDefaultBackgroundColorOverride', { color: backdrop }),
    page.send('Runtime.runIfWaitingForDebugger'),
  ])
}
