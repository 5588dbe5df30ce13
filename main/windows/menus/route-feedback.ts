import type { BrowserWindow } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import { createDeferred } from '#shared/async/deferred'
import { isDiagnosticFeedbackEnabled } from '#shared/diagnostic-feedback/feedback-gate'
import { SIGN_IN_PAGE_HOST_SUFFIX } from '#shared/identity/hosts'
import { platformChannels } from '#shared/ipc/channels'

export interface FeedbackRoutingOptions {
  getFocusedWindow(): BrowserWindow | null
  getMainWindow(): BrowserWindow | null
  getManagedWindows(): readonly BrowserWindow[]
  /** Brings the main window to the front, or opens a new one. */
  activateMainWindow(): Promise<BrowserWindow>
}

const isGone = (window: BrowserWindow) => window.isDestroyed() || window.webContents.isDestroyed()

function isStandardInteractiveRoute(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, hostname, pathname } = new URL(url)
  if (['about:', 'data:', 'blob:'].includes(protocol) || hostname.endsWith(SIGN_IN_PAGE_HOST_SUFFIX)) return false
  return pathname === '/content-window' || pathname === '/settings' || pathname.startsWith('/settings/')
}

function canShowForm(window: BrowserWindow, options: FeedbackRoutingOptions): boolean {
  if (isGone(window) || !window.isVisible() || window.isMinimized()) return false
  if (!options.getManagedWindows().includes(window)) return false
  return window === options.getMainWindow() || isStandardInteractiveRoute(window.webContents.getURL())
}

async function waitForMainFrameReady(window: BrowserWindow): Promise<boolean> {
  if (isGone(window)) return false
  const page = window.webContents
  if (!page.isLoadingMainFrame()) return true

  const outcome = createDeferred<boolean>()
  const succeed = () => outcome.resolve(true)
  const fail = () => outcome.resolve(false)
  const failLoad = (_: unknown, _code: number, _description: string, _url: string, isMainFrame: boolean) => {
    if (isMainFrame) fail()
  }
  window.on('closed', fail)
  page.on('did-finish-load', succeed).on('render-process-gone', fail).on('did-fail-load', failLoad)
  const isReady = await outcome.promise
  window.off('closed', fail)
  page.off('did-finish-load', succeed).off('render-process-gone', fail).off('did-fail-load', failLoad)
  return isReady
}

/** Opens the feedback form in the window that the user works in, or else in the main window. */
export async function routeDiagnosticFeedbackFromMenu(options: FeedbackRoutingOptions): Promise<void> {
  if (!isDiagnosticFeedbackEnabled()) return
  const focused = options.getFocusedWindow()
  const window = focused !== null && canShowForm(focused, options) ? focused : await options.activateMainWindow()
  if (!(await waitForMainFrameReady(window))) return
  sendToWindow(window, platformChannels.diagnostics.openFeedback, { scene: 'global', entryPoint: 'macos-help-menu' })
}
