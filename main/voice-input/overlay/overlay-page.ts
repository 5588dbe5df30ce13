import type { BrowserWindow, BrowserWindowConstructorOptions, Event, Input } from 'electron'
import type { HostPlatform, Os } from '#main/lib/host-platform'
import { MACOS_OVERLAY_OPTIONS } from '#main/windows/overlay-window'
import { pagePreferences } from '#main/windows/page-preferences'
import type { SurfaceName } from './overlay-surface'

/** Chromium's code for a page load that was aborted by another one. */
const LOAD_ABORTED = -3

const WINDOWS = {
  hud: { route: '/voice-input-hud', size: { width: 680, height: 152 }, focusable: false },
  popup: { route: '/voice-input-popup', size: { width: 360, height: 360 }, focusable: true },
} as const satisfies Record<SurfaceName, unknown>

// What the page leaves free must show the programs behind it.
const TRANSPARENT_PAGE_CSS = 'html, body { background: transparent !important }'

export function overlayWindowOptions(
  name: SurfaceName,
  options: { readonly bridgePath: string; readonly platform: HostPlatform },
): BrowserWindowConstructorOptions {
  const { size, focusable } = WINDOWS[name]
  return {
    ...size,
    ...(options.platform.os === 'mac' && MACOS_OVERLAY_OPTIONS),
    frame: false,
    transparent: true,
    backgroundColor: '#00000000',
    hasShadow: false,
    show: false,
    resizable: false,
    movable: false,
    fullscreenable: false,
    skipTaskbar: true,
    alwaysOnTop: true,
    focusable,
    // A hidden page has to draw the next presentation before its window is shown.
    webPreferences: { ...pagePreferences(options), backgroundThrottling: false },
  }
}

export async function loadOverlayPage(window: BrowserWindow, name: SurfaceName, baseUrl: string): Promise<void> {
  await window.loadURL(new URL(WINDOWS[name].route, baseUrl).href)
  if (!window.isDestroyed()) await window.webContents.insertCSS(TRANSPARENT_PAGE_CSS)
}

/** Reports when the window or its page is gone, or the page could not be loaded. */
export function watchOverlayLoss(window: BrowserWindow, onLost: () => void): void {
  window.on('closed', onLost)
  window.webContents.on('render-process-gone', (_, { reason }) => {
    if (reason !== 'clean-exit') onLost()
  })
  window.webContents.on('did-fail-load', (_, errorCode, __, ___, isMainFrame) => {
    if (isMainFrame && errorCode !== LOAD_ABORTED) onLost()
  })
}

/** The popup has no menu bar of its own, so that copying and selecting its text is up to the window. */
export function installSelectionShortcuts(
  { webContents }: BrowserWindow,
  options: { readonly os: Os; isActive(): boolean; showCopyMenu(): void },
): void {
  function handleKey(event: Event, { type, key, meta, control, alt, shift }: Input): void {
    const hasPrimaryModifier = options.os === 'mac' ? meta && !control : control && !meta
    if (type !== 'keyDown' || !hasPrimaryModifier || alt || shift || !options.isActive()) return
    const letter = key.toLowerCase()
    if (letter !== 'c' && letter !== 'a') return
    event.preventDefault()
    if (letter === 'c') webContents.copy()
    else webContents.selectAll()
  }
  webContents.on('before-input-event', handleKey)
  webContents.on('context-menu', (_, { selectionText }) => {
    if (selectionText !== '' && options.isActive()) options.showCopyMenu()
  })
}
