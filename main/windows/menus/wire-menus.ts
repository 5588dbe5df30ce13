import { readFileSync } from 'node:fs'
import path from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { app, BrowserWindow, Menu, nativeImage, Tray } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import type { Core } from '#main/lib/core'
import type { Os } from '#main/lib/host-platform'
import type { AppLocaleStore } from '#main/preferences/choose-locale'
import type { VoiceInput } from '#main/voice-input/wire-voice-input'
import { isDiagnosticFeedbackEnabled } from '#shared/diagnostic-feedback/feedback-gate'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { platformChannels } from '#shared/ipc/channels'
import { RING_SETTINGS_ROUTE } from '#shared/ipc/ring-settings'
import type { AppMenuLabels, TrayAction, TrayMenuLabels } from '#shared/ipc/tray'
import type { Windows } from '../wire-windows'
import { buildApplicationMenuTemplate, DEFAULT_APP_MENU_LABELS, VOICE_INPUT_ITEM_IDS } from './application-menu'
import { routeDiagnosticFeedbackFromMenu } from './route-feedback'
import { createTrayMenu, DEFAULT_TRAY_LABELS, type TrayMenu } from './tray-menu'

const TRAY_ICON_SIZE: Readonly<Record<Os, number>> = { mac: 16, win: 16, linux: 22 }
const TRAY_PICTURE_SIZE = 64

export interface MenusOptions {
  readonly windows: Windows
  readonly locale: AppLocaleStore
  readonly voiceInput: VoiceInput
}

/** Installs the menu bar of macOS, and returns the function that changes its labels. */
function wireApplicationMenu({ platform, log }: Core, options: MenusOptions): (labels: AppMenuLabels) => void {
  const { windows, locale, voiceInput } = options
  const available = { result: false, chat: false }
  let labels = DEFAULT_APP_MENU_LABELS

  function openFeedback(): void {
    routeDiagnosticFeedbackFromMenu({
      getFocusedWindow: () => BrowserWindow.getFocusedWindow(),
      getMainWindow: windows.manager.getMain,
      getManagedWindows: windows.manager.getAll,
      activateMainWindow: windows.activateMainWindow,
    }).catch((error: unknown) => {
      const errorName = error instanceof Error ? error.name : 'UnknownError'
      log.warn('desktop', 'Failed to route Help diagnostic feedback', { errorName })
    })
  }

  function refresh(): void {
    if (platform.os !== 'mac') return
    const { displayName, locale: language } = locale.getSnapshot()
    const template = buildApplicationMenuTemplate({
      appName: displayName,
      locale: language,
      labels,
      available,
      allowDevTools: !platform.isPackaged || releaseMetadata.flavor === 'canary',
      isFeedbackEnabled: isDiagnosticFeedbackEnabled(),
      onOpenSettings: windows.openSettingsWindow,
      onFocusVoiceInputResult: () => voiceInput.getSystem()?.focusResult(),
      onOpenVoiceInputChat: () => voiceInput.getSystem()?.openVoiceInputChat(),
      onOpenDiagnosticFeedback: openFeedback,
    })
    Menu.setApplicationMenu(Menu.buildFromTemplate(template))
  }

  refresh()
  locale.subscribe(refresh)
  voiceInput.onAvailabilityChanged((surface, isAvailable) => {
    available[surface] = isAvailable
    const item = Menu.getApplicationMenu()?.getMenuItemById(VOICE_INPUT_ITEM_IDS[surface])
    if (item) item.enabled = isAvailable
  })
  return (next) => {
    if (isDeepStrictEqual(next, labels)) return
    labels = next
    refresh()
  }
}

function createTray(
  { platform, assetsPath, log }: Core,
  options: MenusOptions,
  initialLabels: TrayMenuLabels,
): TrayMenu {
  const { windows, locale } = options
  // The icon keeps all pixels of its picture, for displays that show more than one to a point.
  const scaleFactor = TRAY_PICTURE_SIZE / TRAY_ICON_SIZE[platform.os]
  const icon = nativeImage.createFromBuffer(readFileSync(path.join(assetsPath, 'tray.png')), { scaleFactor })
  icon.setTemplateImage(platform.os === 'mac')
  const tray = new Tray(icon)
  tray.setToolTip(locale.getSnapshot().displayName)
  locale.subscribe(({ displayName }) => tray.setToolTip(displayName))

  function navigate(action: TrayAction): void {
    windows.activateMainWindow().then(
      (window) => sendToWindow(window, platformChannels.tray.navigate, action),
      (error: unknown) => log.error('desktop', 'Main window could not be created', { error: String(error) }),
    )
  }

  return createTrayMenu({
    platform,
    initialLabels,
    showMenu: (template) => tray.setContextMenu(Menu.buildFromTemplate(template)),
    onActivateMain: windows.showMainWindow,
    onNavigate: navigate,
    onOpenVoiceInputSettings: () => windows.openSettingsWindow(RING_SETTINGS_ROUTE),
    onConnectRing: options.voiceInput.connectRing,
    onQuit: () => app.quit(),
  })
}

/** The application menu and the tray. The main page sends their labels in the user's language. */
export function wireMenus(core: Core, options: MenusOptions): void {
  const setAppMenuLabels = wireApplicationMenu(core, options)
  let labels = DEFAULT_TRAY_LABELS
  let tray: TrayMenu | null = null

  core.ipc.createIpcHandler(platformChannels.tray.setLabels, (next) => {
    if (isDeepStrictEqual(next, labels)) return
    labels = next
    tray?.setLabels(next)
    if (next.appMenu !== undefined) setAppMenuLabels(next.appMenu)
  })
  options.voiceInput.onRingSnapshot((snapshot) => tray?.setRingStatus(snapshot))
  core.afterFirstFrame('tray', () => {
    tray = createTray(core, options, labels)
  })
}
