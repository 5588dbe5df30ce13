/*
 * Wires up voice input for the desktop: it makes the long-lived stores and services, hands them to
 * the runtime parts and to the system, and then registers the IPC handlers through which pages
 * reach that system. The order of construction follows the dependencies, and services such as the
 * history, the failed audio store and the dictation limit are made once and shared. Some callbacks
 * name the system before it is declared, which works because they read it only when they are
 * called. The caller gets the system back and has to start it.
 */
import path from 'node:path'
import { app, BrowserWindow, ipcMain, net } from 'electron'
import type { AuthStore } from '#main/auth/auth-store'
import { desktopReporter as reporter } from '#main/diagnostics/desktop-reporter'
import type { MainLogger } from '#main/diagnostics/logger'
import type { LabsFeaturesStore } from '#main/identity/labs-features'
import type { Broadcast } from '#main/ipc/push'
import type { SenderPolicy } from '#main/ipc/trusted-sender'
import type { HostPlatform } from '#main/lib/host-platform'
import type { HelperLookup } from '#main/native-helpers/helper-lookup'
import { startHelperProcess } from '#main/native-helpers/helper-process'
import { createLatchCuePlayer } from '#main/voice-input/capture/latch-cue'
import { createGuideRawDictation } from '#main/voice-input/guide-raw-dictation'
import { createFailedAudioStore } from '#main/voice-input/history/failed-audio-store'
import { createHistoryRetryService } from '#main/voice-input/history/history-retry-service'
import { createHistoryStore } from '#main/voice-input/history/history-store'
import { restoreOrphanedFnActionLeaseIfNeeded } from '#main/voice-input/hotkey/fn-action-lease'
import { FN_LISTENER_BINARY } from '#main/voice-input/hotkey/hotkey-protocol'
import type { ClientMeta } from '#main/voice-input/ports/recording-services'
import { createVoiceInputSettingsCoordinator } from '#main/voice-input/settings/settings-coordinator'
import { createVoiceInputSettingsStore } from '#main/voice-input/settings/settings-store'
import { createDictationLimitConfig } from '#main/voice-input/speech/dictation-limit-config'
import { createSpeechServices } from '#main/voice-input/speech/speech-services'
import { createNativeTextWorkflow } from '#main/voice-input/text/native-text-workflow'
import { createNativeTransactionTransport } from '#main/voice-input/text/native-transaction-transport'
import { readOwnWindowFocus } from '#main/voice-input/text/own-window-focus'
import { createPlacementTracker } from '#main/voice-input/text/placement-tracker'
import { registerVoiceInputIpcHandlers } from '#main/voice-input/voice-input-ipc'
import { createVoiceInputSystem, type VoiceInputSystem } from '#main/voice-input/voice-input-system'
import type { DesktopPermissions } from './permission-services'
import { createVoiceInputRuntimeParts, getFocusedOwnWindow, readOverlayWindowIds } from './voice-input-parts'

/**
 * What the application hands in. The API base URL, the client data and the quitting state come as
 * functions, so that they can be read when needed instead of being frozen when voice input is
 * built.
 */
export interface DesktopVoiceInputOptions {
  readonly platform: HostPlatform
  readonly baseUrl: string
  readonly bridgePath: string
  readonly userData: string
  readonly log: MainLogger
  readonly senders: SenderPolicy
  readonly broadcast: Broadcast
  readonly helpers: HelperLookup
  readonly labsFeatures: LabsFeaturesStore
  readonly authStore: AuthStore
  readonly permissions: DesktopPermissions
  readonly ringStreamingAsrEnabled: boolean
  getApiBaseUrl(): string
  getClientMeta(): ClientMeta
  openMainChat(sessionId?: string): void
  /** Whether voice input shows something that can take the keyboard. */
  onResultAvailabilityChanged?(available: boolean): void
  /** Whether the receipt of a question to the main chat is shown. */
  onChatReceiptAvailabilityChanged?(available: boolean): void
  isQuitting(): boolean
}

/** Builds voice input out of its parts, and lets the pages reach it. Nothing is started. */
export function createDesktopVoiceInput(options: DesktopVoiceInputOptions): VoiceInputSystem {
  const { platform, userData, log, helpers, authStore, labsFeatures } = options
  const { center: permission, permissionAccessWindow } = options.permissions
  const { resolveDarwinHelperBinaryPath } = helpers
  const temporaryDirectory = app.getPath('temp')
  const isOnline = () => net.isOnline()
  const openPermissionAccess = () => permissionAccessWindow.open('voice-keyboard')

  // A failed read is logged and becomes null, so callers see the same as when nobody is signed in
  // and need no error handling of their own.
  async function getToken(): Promise<string | null> {
    try {
      return await authStore.get()
    } catch (error) {
      log.warn('desktop', 'Failed to load auth token for ASR', { error: String(error) })
      return null
    }
  }
  // One set of backend accessors for the dictation limit, the history retry and each orchestrator,
  // so all of them present the same token and client identity.
  const backendAccess = {
    getToken,
    // The store answers at once; the async wrapper turns that into a promise, and a throw into a
    // rejection.
    getClientId: async () => authStore.getClientId(),
    getClientMeta: options.getClientMeta,
  }

  const speech = createSpeechServices({ helpers, env: process.env, temporaryDirectory, log })
  const latchCue = createLatchCuePlayer({
    platform,
    afplay: helpers.resolveSystemTool('afplay', '/usr/bin/afplay'),
    temporaryDirectory,
  })
  const failedAudioStore = createFailedAudioStore({
    userDataFolder: userData,
    reportWarning: reporter.reportDesktopWarning,
  })
  // The history gets the same failed audio store as the retry service and the runtime parts, so
  // all three work on one set of saved recordings.
  const history = createHistoryStore({
    userDataFolder: userData,
    failedAudio: failedAudioStore,
    reportWarning: reporter.reportDesktopWarning,
  })
  const settingsStore = createVoiceInputSettingsStore(path.join(userData, 'voice-input-settings.json'), log)
  const dictationLimit = createDictationLimitConfig({ ...backendAccess, getApiBaseUrl: options.getApiBaseUrl, log })
  // The text workflow and the placement tracker share this one transport to the native helper.
  const transport = createNativeTransactionTransport({
    log,
    startHelperProcess,
    resolveDarwinHelperBinaryPath,
    reportDesktopWarning: reporter.reportDesktopWarning,
    // The system is declared further down, so this must not run before construction has finished:
    // reading the constant earlier would throw. Without a session there is nobody to tell, and the
    // event is dropped.
    onCleanupFailure: () => system.getSession()?.dispatch({ type: 'CLIPBOARD_CLEANUP_FAILED', atMs: Date.now() }),
    onObservationUnavailable: permission.refreshAll,
  })
  const textWorkflow = createNativeTextWorkflow(transport, reporter.reportDesktopWarning)
  const placementTracker = createPlacementTracker(transport, log)
  // Looks up the focused window on each call, because the focus can move between dictations. The
  // result is null when none of the application's windows has it.
  const guideRawDictation = createGuideRawDictation(() => BrowserWindow.getFocusedWindow()?.webContents ?? null)

  const settings = createVoiceInputSettingsCoordinator({
    load: settingsStore.loadVoiceInputSettings,
    save: settingsStore.saveVoiceInputSettings,
  })
  // The named services come after the spread options, so they win if a name occurs in both.
  const parts = createVoiceInputRuntimeParts({
    ...options,
    speech,
    history,
    failedAudioStore,
    textWorkflow,
    placementTracker,
    dictationLimit,
    guideRawDictation,
    latchCue,
    backendAccess,
    isOnline,
    openPermissionAccess,
  })
  // On platforms other than macOS isSupported is false, yet the system is still built, so the IPC
  // handlers have one to return there too.
  const system = createVoiceInputSystem({
    parts,
    isSupported: platform.os === 'mac',
    latchCue,
    textWorkflow,
    settings,
    dictationLimit,
    history,
    historyRetry: createHistoryRetryService({
      ...backendAccess,
      getApiBaseUrl: options.getApiBaseUrl,
      historyStore: history,
      failedAudioStore,
      dictationLimitConfig: dictationLimit,
      readSttConfig: speech.readSttConfig,
      transcribeSavedAudio: speech.transcription.transcribeSavedAudio,
      getSettings: settings.get,
      getLabsFeatures: labsFeatures.getSnapshot,
      isOnline,
      // When a retry from the history succeeds, a session that still shows the error for the same
      // entry can drop it. The id keeps an error about another entry on screen.
      onEntryResolved: (id) => system.getSession()?.dismissRetryableErrorIfMatching(id),
      log,
    }),
    guideRawDictation,
    permission,
    log,
    reporter,
    broadcast: options.broadcast,
    getToken,
    onTokenChange: authStore.onTokenChange,
    onActiveUserChange: authStore.onActiveUserChange,
    getLabsFeatures: labsFeatures.getSnapshot,
    getSttProviderReadiness: speech.getSttProviderReadiness,
    openPermissionAccess,
    openMainChat: options.openMainChat,
    // Takes a new snapshot on each call, so a change to the labs features takes effect without
    // building the system again.
    isRingEnabled: () => labsFeatures.getSnapshot().ring,
    // The path is resolved when asked for, not while voice input is being built.
    resolveListenerPath: () => resolveDarwinHelperBinaryPath(FN_LISTENER_BINARY),
    restoreOrphanedFnActionLease: () =>
      restoreOrphanedFnActionLeaseIfNeeded({ platform, resolveDarwinHelperBinaryPath }),
    getWindowIds: readOverlayWindowIds,
    // The order matters: the popup gives up the keyboard first, and only then is the focused
    // window looked up. Otherwise the popup itself would be found, getFocusedOwnWindow would
    // return null for it, and a text field in the window behind it would go unnoticed.
    ownFocusIsTextInput(windows) {
      // A card that has the keyboard stands between the text and where it belongs.
      if (windows.getPopupWindow()?.isFocused()) windows.releasePopupFocus()
      return readOwnWindowFocus(getFocusedOwnWindow(windows))
    },
  })
  // Comes last, so that the constant getSystem returns has its value before a page can send a
  // request.
  registerVoiceInputIpcHandlers({
    ipcMain,
    senders: options.senders,
    log,
    reporter,
    notifySentencePolishStatus: speech.notifySentencePolishStatus,
    // Asked for on demand, so requests that arrive once the application is quitting fail with an
    // error instead of reaching a system that is being taken down.
    getSystem() {
      if (options.isQuitting()) throw new Error('Voice input system is shutting down.')
      return system
    },
  })
  return system
}
