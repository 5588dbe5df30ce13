import path from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { app, dialog } from 'electron'
import type { BackendCellId } from '#shared/backend-api/cells'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { HOSTED_ORIGIN_BY_CELL } from '#shared/identity/hosts'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { registerAppSchemes } from './app/app-protocol'
import { createAppLifecycle } from './app/lifecycle'
import { extractTransientNetworkErrorCode, installProcessErrorHandlers } from './app/process-errors'
import { registerDesktopProtocolClient } from './app/protocol-client'
import { configureDesktopStoragePaths, moveAppData, resolveDesktopStoragePaths } from './app/storage-paths'
import { initMainProcessSentry, isMainProcessSentryActive } from './diagnostics/crash-reporting'
import { desktopReporter as reporter } from './diagnostics/desktop-reporter'
import { flushMainLog, initMainLogger, logMain as log } from './diagnostics/logger'
import { installAppProcessWatchdogs } from './diagnostics/watchdogs'
import { readRunSettings } from './lib/run-settings'
import { readOverrideFile, resolveBackendCell } from './preferences/backend-cell'
import { resolveOAuthCallbackRoute, resolveOAuthCallbackRouteFromArgv } from './windows/callback-routes'
import { createDesktopNavigation } from './windows/desktop-navigation'
import { registerHandoff } from './windows/handoff'
import { activateWindow } from './windows/window-manager'
import { watchWindowState } from './windows/window-state'
import type { Windows } from './windows/wire-windows'

const settings = readRunSettings(app.isPackaged)
if (settings.appDataRoot !== undefined) moveAppData(app, settings.appDataRoot)
let windows: Windows | null = null

const navigation = createDesktopNavigation({
  showAndFocus: activateWindow,
  showError() {
    const message = 'Unable to Open Content'
    const box = { type: 'error', message, detail: 'Please try opening this content again.' } as const
    const window = windows?.manager.getMain() ?? null
    void (window === null ? dialog.showMessageBox(box) : dialog.showMessageBox(window, box))
  },
  reportFailure: () =>
    reporter.reportDesktopWarning('Failed to open desktop content', { kind: 'window', key: ['navigation-failed'] }),
})

/** The script that started a run from source serves its pages, so it has to start the next run, too. */
function relaunch(): void {
  if (settings.restartCode === undefined) app.relaunch()
  else app.once('will-quit', () => app.exit(settings.restartCode))
}

const lifecycle = createAppLifecycle({
  app: { quit: () => app.quit(), exit: (code) => app.exit(code), relaunch },
  log,
  reporter,
  askToLeave: (commit) =>
    windows?.manager.contentWindows.withPreparedContents(commit, 'quit') ?? commit().then(() => true),
  showMainWindow: async () => windows?.activateMainWindow(),
})

function openRoute(route: string | null): void {
  if (route !== null) void navigation.open(route)
}

function chooseBackend() {
  // The override is one of the user's files, and is read before Electron knows where those are.
  const { userData } = resolveDesktopStoragePaths({ appDataRoot: app.getPath('appData'), isPackaged: app.isPackaged })
  const cell = resolveBackendCell(
    process.argv,
    () => readOverrideFile(path.join(userData, 'backend-override.json')),
    releaseMetadata,
    desktopIdentity.releaseVisibility === 'internal',
  )
  const { apiBaseUrl } = settings
  return apiBaseUrl === undefined
    ? { backendCell: cell, webOrigin: HOSTED_ORIGIN_BY_CELL[cell.cellId as BackendCellId] ?? null }
    : { backendCell: { ...cell, apiBaseUrl }, webOrigin: new URL(apiBaseUrl).origin }
}

function listenToSystem(): void {
  app.on('second-instance', (_, argv) => {
    // The user is in another program, such as the terminal, which focusing a window alone does not replace.
    app.focus({ steal: true })
    const route = resolveOAuthCallbackRouteFromArgv(argv)
    if (route !== null) openRoute(route)
    else windows?.showMainWindow()
  })
  app.on('browser-window-created', (_, window) => {
    watchWindowState(window)
    // A page may ask for a window during the quit; nobody would close it, and the quit would wait for it.
    if (lifecycle.isQuitting()) setImmediate(() => window.isDestroyed() || window.destroy())
  })
  app.on('open-url', (event, url) => {
    event.preventDefault()
    openRoute(resolveOAuthCallbackRoute(url))
  })
  app.on('before-quit', lifecycle.onBeforeQuit)
  app.on('window-all-closed', () => {
    if (settings.platform.os !== 'mac') app.quit()
  })
  // The script or terminal that started the application may be gone when we write to it.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
}

/** Everything before the first `await` must happen before Electron is ready. */
async function start(): Promise<void> {
  const { platform } = settings
  const { backendCell, webOrigin } = chooseBackend()
  void initMainProcessSentry({
    platform,
    backendCell,
    isIgnoredFault: (error) => extractTransientNetworkErrorCode(error) !== null,
  })
  registerAppSchemes()
  void initMainLogger({ nativeOs: platform.nativeOs, setLogFolder: (folder) => app.setAppLogsPath(folder) })
  installProcessErrorHandlers({ log, flushLog: flushMainLog, isSentryActive: isMainProcessSentryActive })
  installAppProcessWatchdogs(app)
  configureDesktopStoragePaths(app)
  if (platform.nativeOs === 'win') app.setAppUserModelId(desktopIdentity.windowsAppUserModelId)
  openRoute(resolveOAuthCallbackRouteFromArgv(process.argv))

  if (!app.requestSingleInstanceLock()) {
    // The first instance has received this launch's command line.
    app.exit(0)
    return
  }
  registerDesktopProtocolClient(app, platform.nativeOs, log)
  registerHandoff({
    app,
    platform,
    edition: releaseMetadata.edition,
    reporter,
    open: openRoute,
    showError: navigation.showError,
  })
  listenToSystem()
  app.commandLine.appendSwitch('gpu-disk-cache-size-kb', String(128 * 1024))
  app.commandLine.appendSwitch('enable-gpu-rasterization')
  app.commandLine.appendSwitch('enable-zero-copy')
  app.commandLine.appendSwitch('disable-renderer-backgrounding')

  const [, { startDesktopApp }] = await Promise.all([
    app.whenReady(),
    // The features load while the browser starts in processes of its own.
    nextTurn().then(() => import('./app/ready-sequence')),
  ])
  // Electron installs handlers of its own while it starts, which would replace earlier ones. They hear one signal each,
  // and the next ends the process on the spot.
  process.on('SIGTERM', () => void lifecycle.terminate())
  for (const signal of ['SIGINT', 'SIGHUP'] as const) process.on(signal, () => app.quit())
  await startDesktopApp({
    settings,
    backendCell,
    webOrigin,
    navigation,
    lifecycle,
    onWindows(created) {
      windows = created
    },
  })
}

start().catch((error: unknown) => {
  // A quit destroys a window that is still loading.
  if (lifecycle.isQuitting()) return
  // Without a window the process would only hold the instance lock, and every later launch would end in silence.
  log.error('desktop', 'Start-up failed', { error: (error instanceof Error && error.stack) || String(error) })
  reporter.reportDesktopError(error, { kind: 'lifecycle', key: ['start-up'] })
  flushMainLog()
  const isDiskFull = error instanceof Error && 'code' in error && error.code === 'ENOSPC'
  const remedy = isDiskFull ? 'The disk is full. Free some space and open' : 'Open'
  dialog.showErrorBox(desktopIdentity.displayName, `The main window could not be opened. ${remedy} the app again.`)
  app.exit(1)
})
