import { BrowserWindow, type BrowserWindowConstructorOptions, Menu } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import type { SenderPolicy } from '#main/ipc/trusted-sender'
import type { HostPlatform } from '#main/lib/host-platform'
import type { MainLogger } from '#main/lib/logger'
import type { AppLocale } from '#shared/identity/app-locale'
import { platformChannels } from '#shared/ipc/channels'
import type { HistoryGesture } from '#shared/ipc/system'
import type { WindowOpenSpec } from '#shared/ipc/windows'
import { installAutoShow } from './auto-show'
import type { GlassMaterials } from './glass-material'
import { installGuestPolicy } from './guest-policy'
import { MENU_TEXTS } from './menus/menu-texts'
import { installNavigationPolicy } from './navigation-policy'
import { pagePreferences } from './page-preferences'
import { resolveTitlebarOptions, type WindowKind } from './titlebar'

const OPAQUE_BACKGROUND = '#f4f4f4'
const TRANSPARENT_BACKGROUND = '#00000000'

export interface BrowserWindowFactoryOptions {
  readonly baseUrl: string
  readonly bridgePath: string
  readonly platform: HostPlatform
  readonly appName: () => string
  readonly getLocale: () => AppLocale
  /** The development icon, where there is one. */
  readonly iconPath?: string
  readonly glass: GlassMaterials
  readonly senders: SenderPolicy
  readonly log: MainLogger
  /** Converts an external URL to one of our routes, if it maps to one. */
  resolveRoute(url: string): string | null
  onRoute(route: string): void
  openExternal(url: string): void
  onFirstShow(): void
  onShowTimeout?(windowId: number): void
  /** Watches a window's page for crashes and hangs. */
  watchWindow?(window: BrowserWindow, kind: WindowKind): void
}

interface NewWindow {
  readonly spec: WindowOpenSpec
  readonly kind: WindowKind
  /** Asks for the system's translucent material, where this run has it. */
  readonly glass?: boolean
}

export type CreateBrowserWindow = (window: NewWindow) => BrowserWindow

const HISTORY_GESTURES: Readonly<Record<string, HistoryGesture>> = { right: 'back', left: 'forward' }

function installHistoryGestures(window: BrowserWindow): void {
  window.on('swipe', (_, direction) => {
    const gesture = HISTORY_GESTURES[direction]
    if (gesture !== undefined) sendToWindow(window, platformChannels.system.historyGesture, gesture)
  })
}

/** The menu for texts, which Electron leaves to the application. A page that shows one of its own prevents it. */
function installTextMenu(window: BrowserWindow, getLocale: () => AppLocale): void {
  window.webContents.on('context-menu', (_, { isEditable, selectionText }) => {
    const enabled = selectionText !== ''
    const texts = MENU_TEXTS[getLocale()]
    if (isEditable)
      Menu.buildFromTemplate([
        { role: 'cut', label: texts.cut, enabled },
        { role: 'copy', label: texts.copy, enabled },
        { role: 'paste', label: texts.paste },
        { type: 'separator' },
        { role: 'selectAll', label: texts.selectAll },
      ]).popup({ window })
    else if (enabled) Menu.buildFromTemplate([{ role: 'copy', label: texts.copy }]).popup({ window })
  })
}

/** Makes every ordinary window of the application, with the same security, title bar, material and navigation rules. */
export function createBrowserWindowFactory(options: BrowserWindowFactoryOptions): CreateBrowserWindow {
  const { platform, glass, senders, log } = options

  function watchPage(window: BrowserWindow): void {
    senders.register(window)
    installNavigationPolicy(window.webContents, {
      ...options,
      ownPagePreferences: pagePreferences(options),
      onOwnWindow: watchPage,
    })
  }

  return ({ spec, kind, glass: wantsGlass = false }) => {
    const isGlassShell = wantsGlass && glass.isNative()
    const backdrop: BrowserWindowConstructorOptions = isGlassShell
      ? { backgroundColor: TRANSPARENT_BACKGROUND, vibrancy: 'under-window', visualEffectState: 'active' }
      : { backgroundColor: OPAQUE_BACKGROUND }

    const window = new BrowserWindow({
      width: spec.size?.width ?? 1200,
      height: spec.size?.height ?? 800,
      minWidth: spec.minSize?.width ?? 960,
      minHeight: spec.minSize?.height ?? 640,
      title: spec.title ?? options.appName(),
      ...backdrop,
      ...(options.iconPath !== undefined && platform.os !== 'mac' && { icon: options.iconPath }),
      ...resolveTitlebarOptions(kind, platform.os),
      show: false,
      webPreferences: pagePreferences({ ...options, webviewTag: spec.webviewTag === true }),
    })

    if (isGlassShell) glass.add(window)
    options.watchWindow?.(window, kind)
    installAutoShow(window, spec.showStrategy ?? 'ready-to-show', { ...options, log })
    watchPage(window)
    installHistoryGestures(window)
    installTextMenu(window, options.getLocale)
    installGuestPolicy(window.webContents, options.openExternal)
    return window
  }
}
