import { existsSync } from 'node:fs'
import path from 'node:path'
import { app, BrowserWindow, dialog, ipcMain, nativeTheme, safeStorage, screen, session, shell } from 'electron'
import { registerAuthIpcHandlers } from '#main/auth/auth-ipc'
import { createAuthStore } from '#main/auth/auth-store'
import { createKeychainLoader } from '#main/auth/keychain'
import { createOAuthLoopback } from '#main/auth/oauth-loopback'
import * as reporter from '#main/diagnostics/desktop-reporter'
import type { MainLogger } from '#main/diagnostics/logger'
import { installWindowWatchdogs } from '#main/diagnostics/watchdogs'
import { createAppLocale, readPersistedLocale, writePersistedLocale } from '#main/identity/app-locale'
import { readPersistedTheme, writePersistedTheme } from '#main/identity/app-theme'
import { type ResolvedBackendCell, toBackendCellSnapshot, writeBackendOverride } from '#main/identity/backend-cell'
import { planBackendSwitch } from '#main/identity/backend-switch'
import { registerIdentityLocaleIpcHandlers } from '#main/identity/identity-ipc'
import { createLabsFeaturesStore, resolveLabsFeaturesDefault } from '#main/identity/labs-features'
import { createIpcServer } from '#main/ipc/ipc-server'
import { createBroadcast } from '#main/ipc/push'
import { createSenderPolicy } from '#main/ipc/trusted-sender'
import type { RunSettings } from '#main/lib/run-settings'
import { createHelperLookup } from '#main/native-helpers/helper-lookup'
import { createBrowserWindowFactory } from '#main/windows/browser-window'
import { resolveOAuthCallbackRoute } from '#main/windows/callback-routes'
import type { DesktopNavigation } from '#main/windows/desktop-navigation'
import { validateExternalUrl } from '#main/windows/external-url'
import { createGlassMaterials } from '#main/windows/glass-material'
import { superviseMainPage } from '#main/windows/main-page-supervisor'
import { createWindowBoundsStore } from '#main/windows/window-bounds'
import { activateWindow, createWindowManager, type WindowManager } from '#main/windows/window-manager'
import { registerWindowStateSyncHandler } from '#main/windows/window-state'
import type { AppLocaleSnapshot } from '#shared/identity/app-locale'
import { APP_PROTOCOL_ORIGIN } from '#shared/identity/app-protocol'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { platformChannels } from '#shared/ipc/channels'
import { DEFERRED_VERDICT } from '#shared/permission-domain/grant'
import { installApiCorsRewrite } from './api-origins'
import { registerAppProtocol } from './app-protocol'
import type { BootProfile } from './boot-profile'
import { registerIpcHandlers } from './core-ipc'
import { runDeferredTasks } from './deferred-tasks'
import type { FirstFrameGate } from './first-frame'
import { createDesktopPermissionCenter } from './permission-services'
import { writeSystemLanguage } from './system-language'
import type { VoiceInputTask } from './voice-input-task'

export interface DesktopAppOptions {
  readonly settings: RunSettings
  readonly log: MainLogger
  readonly backendCell: ResolvedBackendCell
  /** The web application beside the backend, which signs people in for the desktop. */
  readonly webOrigin: string | null
  readonly navigation: DesktopNavigation
  readonly bootProfile: BootProfile
  readonly firstFrame: FirstFrameGate
  readonly voiceInput: VoiceInputTask
  isQuitting(): boolean
  /** Called as soon as there is a window manager, for what reaches the application from outside. */
  onWindowManager(windowManager: WindowManager): void
}

/** Builds the core's services in their order, hands them to each other, and opens the main window. */
export async function startDesktopApp(options: DesktopAppOptions): Promise<void> {
  const { settings, log, backendCell, navigation, bootProfile, firstFrame, voiceInput, isQuitting } = options
  const { platform, baseUrl } = settings
  const isDev = !platform.isPackaged
  bootProfile.markBootStage('appReady')

  const userData = app.getPath('userData')
  const inUserData = (name: string) => path.join(userData, name)
  const broadcast = createBroadcast(BrowserWindow.getAllWindows)

  const showName = ({ displayName }: AppLocaleSnapshot) => {
    app.setName(displayName)
    app.setAboutPanelOptions({ applicationName: displayName, applicationVersion: releaseMetadata.version })
  }
  const locale = createAppLocale({
    flavorDisplayName: desktopIdentity.displayName,
    log,
    readPersisted: () => readPersistedLocale(inUserData('app-locale.json')),
    writePersisted: (value) => writePersistedLocale(inUserData('app-locale.json'), value, log),
    readSystemLocale: () => app.getLocale(),
    writeSystemLanguageOverride: (value) => writeSystemLanguage(platform, value, log),
    onChanged: (snapshot) => {
      showName(snapshot)
      broadcast(platformChannels.locale.changed, snapshot)
    },
  })
  showName(locale.getSnapshot())

  const pageOrigins = [baseUrl, APP_PROTOCOL_ORIGIN]
  installApiCorsRewrite({
    session: session.defaultSession,
    appOrigins: pageOrigins,
    apiBaseUrls: [backendCell.apiBaseUrl, releaseMetadata.devApiBaseUrl],
  })
  session.defaultSession.setUserAgent(session.defaultSession.getUserAgent().replace(/\s+Electron\/\S+/, ''))

  // The core lies in a folder of its own beside the bridge's; the sources' pictures are one step further up.
  const bridgePath = path.join(__dirname, '../bridge/bridge.js')
  const developmentIcon = path.join(__dirname, '../../assets/icon.png')
  const iconPath = isDev && existsSync(developmentIcon) ? developmentIcon : undefined
  if (iconPath !== undefined && platform.os === 'mac') app.dock?.setIcon(iconPath)

  const themeFile = inUserData('app-theme.json')
  nativeTheme.themeSource = readPersistedTheme(themeFile) ?? 'system'

  const senders = createSenderPolicy({ pageOrigins })
  const ipc = createIpcServer({
    ipcMain,
    senders,
    log,
    reportFault: (cause, { channel, error }) =>
      reporter.reportDesktopError(cause, {
        kind: 'ipc',
        key: [channel, error.code],
        tags: { ipc_channel: channel, error_code: error.code },
        extra: { retryable: error.retryable },
        dedupKey: `ipc:${channel}:${error.code}`,
      }),
  })
  const glass = createGlassMaterials(platform.os, nativeTheme)
  const openExternal = (address: string) => {
    const result = validateExternalUrl(address, platform.os)
    if (!result.valid) {
      log.warn('window', 'Blocked external URL', { url: address, reason: result.reason })
      return
    }
    shell.openExternal(result.url.href).catch((error) => {
      log.warn('window', 'The system did not open an external URL', { error: String(error) })
    })
  }
  const windowManager = createWindowManager({
    baseUrl,
    os: platform.os,
    isQuitting,
    bounds: createWindowBoundsStore({ directory: userData, screen, log }),
    createBrowserWindow: createBrowserWindowFactory({
      baseUrl,
      bridgePath,
      platform,
      iconPath,
      glass,
      senders,
      log,
      appName: () => locale.getSnapshot().displayName,
      resolveRoute: resolveOAuthCallbackRoute,
      onRoute: navigation.open,
      openExternal,
      onFirstShow: bootProfile.markFirstWindowShown,
      onShowTimeout: (windowId) =>
        reporter.reportDesktopWarning('window shown via timeout fallback (content never ready)', {
          kind: 'window',
          key: ['show-timeout'],
          dedupKey: `window:show-timeout:${windowId}`,
        }),
      watchWindow: (window, kind) => installWindowWatchdogs(window, kind, reporter),
    }),
    onMainWindow: (window) => {
      bootProfile.attachMainWindow(window)
      firstFrame.attach(window)
    },
  })
  options.onWindowManager(windowManager)
  ipc.createIpcListener(platformChannels.deepLink.navigateResult, navigation.receiveNavigateResult)

  const labsFeatures = createLabsFeaturesStore({
    argv: process.argv,
    directory: userData,
    defaultEnabled: resolveLabsFeaturesDefault(desktopIdentity.releaseVisibility, isDev),
    log: (message, detail) => log.info('labs-features', message, detail),
  })
  labsFeatures.subscribe((snapshot) => {
    broadcast(platformChannels.labsFeatures.changed, snapshot)
    voiceInput.getSystem()?.syncLabsFeatures()
  })

  const authStore = createAuthStore({
    directory: userData,
    log,
    safeStorage,
    loadKeychain: createKeychainLoader({
      service: desktopIdentity.keychainService,
      account: desktopIdentity.keychainAccount,
      log,
    }),
  })
  registerAuthIpcHandlers({
    ipc,
    authStore,
    loopback: createOAuthLoopback({
      webOrigin: options.webOrigin,
      cellId: backendCell.cellId,
      log,
      openExternal: (url) => shell.openExternal(url),
    }),
    focusMainWindow: () => {
      const window = windowManager.getMain()
      if (window !== null) activateWindow(window)
    },
  })
  registerIdentityLocaleIpcHandlers({
    ipc,
    locale,
    backendCell: toBackendCellSnapshot(backendCell),
    planBackendSwitch: (cellId) =>
      planBackendSwitch(cellId, backendCell.switchable, {
        clearStorageData: () => session.defaultSession.clearStorageData(),
        clearAuthToken: authStore.clear,
        writeOverride: (id) => writeBackendOverride(inUserData('backend-override.json'), id),
        relaunch: () => app.relaunch(),
        quit: () => app.quit(),
      }),
  })
  registerIpcHandlers({
    ipc,
    os: platform.os,
    log,
    shell,
    windowManager,
    glass,
    labsFeatures,
    setTheme: (theme) => {
      nativeTheme.themeSource = theme
      writePersistedTheme(themeFile, theme, log)
    },
  })
  registerWindowStateSyncHandler(ipc)
  const helpers = createHelperLookup({ platform, appPath: app.getAppPath(), log })
  const permissions = createDesktopPermissionCenter({
    platform,
    baseUrl,
    pageOrigins,
    bridgePath,
    session: session.defaultSession,
    shell,
    log,
    ipc,
    senders,
    broadcast,
    helpers,
    labsFeatures,
    restartHelpers: voiceInput.restartHelpers,
    requestSystemAudio: async () => DEFERRED_VERDICT,
  })
  registerAppProtocol({ appPath: app.getAppPath(), isDev, log })

  try {
    const opening = navigation.start(windowManager)
    // The page asks first who is signed in. The keychain is read while the page is on its way; a failure is told then.
    authStore.get().catch(() => {})
    const window = await opening
    superviseMainPage(window, {
      log,
      isQuitting,
      addBreadcrumb: (message) =>
        reporter.addDesktopBreadcrumb({ category: 'desktop.window', level: 'warning', message }),
      reportGaveUp: (end) =>
        reporter.reportDesktopWarning('main renderer kept crashing; auto-reload gave up', {
          kind: 'window',
          key: ['main', 'crash-loop'],
          extra: { ...end },
        }),
    })
  } catch (error) {
    // Quitting takes a window away that is still loading.
    if (isQuitting()) return
    // Living on without a window would hold the instance lock, and every later launch would end in silence.
    log.error('desktop', 'Main window could not be created', { error: String(error) })
    dialog.showErrorBox(locale.getSnapshot().displayName, 'The main window could not be opened. Open the app again.')
    app.exit(1)
    return
  }
  app.on('activate', () => activateMainWindow(windowManager, log))

  await firstFrame.waitForFirstFrame()
  if (isQuitting()) return
  permissions.follow()
  const startVoiceInput = () =>
    voiceInput.run({
      platform,
      baseUrl,
      bridgePath,
      userData,
      log,
      senders,
      broadcast,
      helpers,
      labsFeatures,
      authStore,
      permissions,
      ringStreamingAsrEnabled: releaseMetadata.ringStreamingAsrEnabled,
      getApiBaseUrl: () => backendCell.apiBaseUrl,
      getClientMeta: () => ({
        appLocale: locale.getSnapshot().locale,
        appVersion: releaseMetadata.version,
        osVersion: `macOS ${platform.osVersion}`,
      }),
      openMainChat(sessionId) {
        // The user is in another program, which a focused window alone does not replace.
        app.focus({ steal: true })
        void navigation.open(sessionId === undefined ? '/ai' : `/ai/${sessionId}`)
      },
      isQuitting,
    })
  await runDeferredTasks([{ name: 'voice-input', run: startVoiceInput }], { log, reporter })
}

/** Brings the main window to the front, or opens it anew when it was closed. */
export function activateMainWindow(windowManager: WindowManager, log: MainLogger): void {
  const window = windowManager.getMain()
  if (window !== null) {
    activateWindow(window)
    return
  }
  windowManager.createMainWindow('/').catch((error) => {
    log.error('desktop', 'Main window could not be created', { error: String(error) })
  })
}
