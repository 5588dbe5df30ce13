import { app } from 'electron'
import { wireAuth } from '#main/auth/wire-auth'
import { wireDiagnostics } from '#main/diagnostics/wire-diagnostics'
import type { Lifecycle } from '#main/lib/core'
import type { RunSettings } from '#main/lib/run-settings'
import { wirePermission } from '#main/permission/wire-permission'
import type { ResolvedBackendCell } from '#main/preferences/backend-cell'
import { wirePreferenceChanges, wirePreferences } from '#main/preferences/wire-preferences'
import { registerRecordingDock } from '#main/recording/dock/wire-recording-dock'
import { wireRecordingVault } from '#main/recording/vault/wire-recording-vault'
import { wireRecordingCapture } from '#main/recording/wire-recording-capture'
import { wireTransfers } from '#main/transfers/wire-transfers'
import { wireUpdater } from '#main/updater/wire-updater'
import { wireVoiceInput } from '#main/voice-input/wire-voice-input'
import { wireContentWindows } from '#main/windows/content-windows/wire-content-windows'
import type { DesktopNavigation } from '#main/windows/desktop-navigation'
import { wireMenus } from '#main/windows/menus/wire-menus'
import { type Windows, wireWindows } from '#main/windows/wire-windows'
import { registerAppProtocol } from './app-protocol'
import { createBootProfile } from './boot-profile'
import { createCore } from './create-core'
import { type DeferredTask, runDeferredTasks } from './deferred-tasks'
import { createFirstFrameGate } from './first-frame'
import { wirePageSession } from './wire-page-session'

export interface DesktopAppOptions {
  readonly settings: RunSettings
  readonly backendCell: ResolvedBackendCell
  /** The web application beside the backend, which signs people in for the desktop. */
  readonly webOrigin: string | null
  readonly navigation: DesktopNavigation
  readonly lifecycle: Lifecycle
  /** Called as soon as windows can be made, for events that reach the application from outside. */
  onWindows(windows: Windows): void
}

/** Wires the features in order, opens the main window, and then runs what can wait for its first frame. */
export async function startDesktopApp(options: DesktopAppOptions): Promise<void> {
  const { settings, backendCell, webOrigin, navigation, lifecycle } = options
  const deferredTasks: DeferredTask[] = []
  const core = createCore({
    settings,
    lifecycle,
    apiBaseUrl: backendCell.apiBaseUrl,
    afterFirstFrame: (name, run) => deferredTasks.push({ name, run }),
  })
  const bootProfile = createBootProfile({ log: core.log, printJson: settings.printBootProfile })
  bootProfile.markBootStage('appReady')
  // A script that started the application waits for this line.
  const firstFrame = createFirstFrameGate(() => process.stdout.write('ready\n'))

  // Every channel is registered here, before the first window opens. Quit steps run in this order, too.
  const preferences = wirePreferences(core)
  wirePageSession(core)
  const windows = wireWindows(core, {
    navigation,
    locale: preferences.locale,
    onFirstShow: bootProfile.markFirstWindowShown,
    onMainWindow(window) {
      bootProfile.attachMainWindow(window)
      firstFrame.attach(window)
    },
  })
  options.onWindows(windows)
  const auth = wireAuth(core, {
    windows,
    locale: preferences.locale,
    webOrigin,
    cellId: backendCell.cellId,
    usesKeychain: settings.appDataRoot === undefined,
  })
  // They name the user's events and chats, and the next user would find them in the system's list.
  auth.onTokenMutation(windows.closeNotifications)
  wireContentWindows(core, { windows, cellId: backendCell.cellId, getToken: auth.store.get })
  wirePreferenceChanges(core, { preferences, backendCell, windows, clearAuthToken: auth.store.clear })
  wireUpdater(core, windows)
  const recordingCapture = wireRecordingCapture(core, {
    windows,
    onSignal: (): void => permissions.center.writeAvailability('systemAudio', 'available'),
  })
  const permissions = wirePermission(core, {
    labsFeatures: preferences.labsFeatures,
    requestSystemAudio: recordingCapture.requestSystemAudio,
  })
  wireTransfers(core, { windows, auth })
  const recordingVault = wireRecordingVault(core, { windows, auth })
  registerRecordingDock(core, windows.manager.getMain)
  const voiceInput = wireVoiceInput(core, { preferences, authStore: auth.store, permissions, windows })
  wireDiagnostics(core, {
    windows,
    labsFeatures: preferences.labsFeatures,
    recordingCapture,
    recordingVault,
    voiceInput,
  })
  wireMenus(core, { windows, locale: preferences.locale, voiceInput })
  registerAppProtocol({
    appPath: app.getAppPath(),
    isDev: !core.platform.isPackaged,
    log: core.log,
    handleMediaRequest: recordingVault.handleMediaRequest,
  })

  const opening = navigation.start(windows.manager)
  auth.preloadToken()
  await opening
  // macOS sends this at the launch, too, when the window has nothing to show yet.
  app.on('activate', windows.showMainWindow)
  await firstFrame.waitForFirstFrame()
  if (!core.isQuitting()) await runDeferredTasks(deferredTasks, core)
}
