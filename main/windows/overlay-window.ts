import type { BrowserWindow, BrowserWindowConstructorOptions, WebContents } from 'electron'
import { installWindowWatchdogs } from '#main/diagnostics/watchdogs'
import type { DesktopReporter } from '#main/lib/reporter'

/** On macOS an overlay is a panel: a click on it leaves the user's own program in front. Elsewhere these are left out. */
export const MACOS_OVERLAY_OPTIONS = {
  type: 'panel',
  hiddenInMissionControl: true,
  acceptFirstMouse: true,
  roundedCorners: false,
} as const satisfies BrowserWindowConstructorOptions

/** Shows an overlay on every workspace, over full-screen programs too, and keeps the application in the Dock. */
export const CROSS_SPACE_OVERLAY_OPTIONS = { visibleOnFullScreen: true, skipTransformProcessType: true } as const

/** Returns keyboard focus to the program underneath. */
export function releaseOverlayFocus(window: BrowserWindow): void {
  if (!window.isFocused()) return
  window.hide()
  window.showInactive()
}

/** An overlay shows its one page for as long as it lives. */
export function confineOverlayPage(page: WebContents): void {
  page.setWindowOpenHandler(() => ({ action: 'deny' }))
  page.on('will-navigate', (event) => event.preventDefault())
  page.on('will-redirect', (event) => event.preventDefault())
}

/** Makes an overlay that clicks pass through, though its page sees the pointer move. */
export function hardenOverlay(window: BrowserWindow, label: string, reporter: DesktopReporter): void {
  window.setIgnoreMouseEvents(true, { forward: true })
  confineOverlayPage(window.webContents)
  installWindowWatchdogs(window, label, reporter)
}
