import path from 'node:path'
import { app, dialog } from 'electron'
import type { BackendCellId } from '#shared/backend-api/cells'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { HOSTED_ORIGIN_BY_CELL } from '#shared/identity/hosts'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { registerAppSchemes } from './app/app-protocol'
import { createBootProfile } from './app/boot-profile'
import { createFirstFrameGate } from './app/first-frame'
import { extractTransientNetworkErrorCode, installProcessErrorHandlers } from './app/process-errors'
import { registerDesktopProtocolClient } from './app/protocol-client'
import { createAppQuitGuard } from './app/quit-guard'
import { activateMainWindow, startDesktopApp } from './app/ready-sequence'
import { configureDesktopStoragePaths, resolveDesktopStoragePaths } from './app/storage-paths'
import { createVoiceInputTask } from './app/voice-input-task'
import { initMainProcessSentry, isMainProcessSentryActive } from './diagnostics/crash-reporting'
import { reportDesktopWarning } from './diagnostics/desktop-reporter'
import { initMainLogger, logMain } from './diagnostics/logger'
import { installAppProcessWatchdogs } from './diagnostics/watchdogs'
import { readOverrideFile, resolveBackendCell } from './identity/backend-cell'
import { readRunSettings } from './lib/run-settings'
import { resolveOAuthCallbackRoute, resolveOAuthCallbackRouteFromArgv } from './windows/callback-routes'
import { createDesktopNavigation } from './windows/desktop-navigation'
import { activateWindow, type WindowManager } from './windows/window-manager'
import { watchWindowState } from './windows/window-state'

const settings = readRunSettings(app.isPackaged)
const log = logMain

// The override lies among the user's files, and is read before the host knows where those are.
const { userData } = resolveDesktopStoragePaths({ appDataRoot: app.getPath('appData'), isPackaged: app.isPackaged })
const chosenCell = resolveBackendCell(
  process.argv,
  () => readOverrideFile(path.join(userData, 'backend-override.json')),
  releaseMetadata,
  desktopIdentity.releaseVisibility === 'internal',
)
const backendCell = { ...chosenCell, apiBaseUrl: settings.apiBaseUrl ?? chosenCell.apiBaseUrl }
const webOrigin =
  settings.apiBaseUrl === undefined
    ? (HOSTED_ORIGIN_BY_CELL[chosenCell.cellId as BackendCellId] ?? null)
    : new URL(settings.apiBaseUrl).origin

void initMainProcessSentry({
  platform: settings.platform,
  backendCell,
  isIgnoredFault: (error) => extractTransientNetworkErrorCode(error) !== null,
})
registerAppSchemes()
void initMainLogger({ nativeOs: settings.platform.nativeOs, setLogFolder: (folder) => app.setAppLogsPath(folder) })
installProcessErrorHandlers({ log, isSentryActive: isMainProcessSentryActive })
installAppProcessWatchdogs(app)
configureDesktopStoragePaths(app)
if (settings.platform.nativeOs === 'win') app.setAppUserModelId(desktopIdentity.windowsAppUserModelId)

let windowManager: WindowManager | null = null
let isQuitting = false
const voiceInput = createVoiceInputTask(log)

const navigation = createDesktopNavigation({
  showAndFocus: activateWindow,
  showError() {
    const message = 'Unable to Open Content'
    const box = { type: 'error', message, detail: 'Please try opening this content again.' } as const
    // An error box without a window would hold the core up until the user has read it.
    const window = windowManager?.getMain() ?? null
    void (window === null ? dialog.showMessageBox(box) : dialog.showMessageBox(window, box))
  },
  reportFailure: () =>
    reportDesktopWarning('Failed to open desktop content', { kind: 'window', key: ['navigation-failed'] }),
})
const openRoute = (route: string | null) => {
  if (route !== null) void navigation.open(route)
}
openRoute(resolveOAuthCallbackRouteFromArgv(process.argv))

if (!app.requestSingleInstanceLock()) {
  // The first instance has this launch's command line; nothing below may run in a second one.
  app.exit(0)
} else {
  registerDesktopProtocolClient(app, log)
  app.on('second-instance', (_, argv) => {
    const route = resolveOAuthCallbackRouteFromArgv(argv)
    if (route !== null) openRoute(route)
    else if (windowManager !== null) activateMainWindow(windowManager, log)
  })
  app.on('browser-window-created', (_, window) => {
    watchWindowState(window)
    // A page may ask for a window while the application ends; nobody would close it, and the end would wait for it.
    if (isQuitting) setImmediate(() => window.destroy())
  })
  app.on('open-url', (event, url) => {
    event.preventDefault()
    openRoute(resolveOAuthCallbackRoute(url))
  })

  app.commandLine.appendSwitch('gpu-disk-cache-size-kb', String(128 * 1024))
  app.commandLine.appendSwitch('enable-gpu-rasterization')
  app.commandLine.appendSwitch('enable-zero-copy')
  app.commandLine.appendSwitch('disable-renderer-backgrounding')

  const quitGuard = createAppQuitGuard({
    finalize: async () => {
      isQuitting = true
      await voiceInput.shutDown()
    },
    quit: () => app.quit(),
    onError: (error) => {
      isQuitting = false
      log.error('lifecycle', 'Quit failed', { error: String(error) })
    },
  })
  app.on('before-quit', quitGuard.onBeforeQuit)
  process.once('SIGTERM', () => app.quit())

  const bootProfile = createBootProfile({ log, printJson: settings.printBootProfile })
  // Whoever started the application from a script waits for this line, or is gone by then.
  process.stdout.on('error', () => {})
  const firstFrame = createFirstFrameGate(() => process.stdout.write('ready\n'))
  void app.whenReady().then(() =>
    startDesktopApp({
      settings,
      log,
      backendCell,
      webOrigin,
      navigation,
      bootProfile,
      firstFrame,
      voiceInput,
      isQuitting: () => isQuitting,
      onWindowManager: (created) => {
        windowManager = created
      },
    }),
  )
  app.on('window-all-closed', () => {
    if (settings.platform.os !== 'mac') app.quit()
  })
}
