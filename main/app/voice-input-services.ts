import path from 'node:path'
import { app, BrowserWindow, ipcMain, Menu, net, powerMonitor, screen } from 'electron'
import { platformChannels } from '#shared/ipc/channels'
import type { AuthStore } from '../auth/auth-store'
import { desktopReporter as reporter } from '../diagnostics/desktop-reporter'
import type { MainLogger } from '../diagnostics/logger'
import { installWindowWatchdogs } from '../diagnostics/watchdogs'
import type { LabsFeaturesStore } from '../identity/labs-features'
import type { Broadcast } from '../ipc/push'
import type { SenderPolicy } from '../ipc/trusted-sender'
import type { HostPlatform } from '../lib/host-platform'
import type { HelperLookup } from '../native-helpers/helper-lookup'
import { startHelperProcess } from '../native-helpers/helper-process'
import { createAiQueryWorkflow } from '../voice-input/ask/ai-query-workflow'
import { createComposeFailureHandler } from '../voice-input/ask/compose-failure'
import { createMainChatSubmissionManager } from '../voice-input/ask/main-chat-submitter'
import { createLatchCuePlayer } from '../voice-input/capture/latch-cue'
import { createNativeAudioRecorderService } from '../voice-input/capture/native-audio-recorder'
import { createRecordingWorkflow } from '../voice-input/capture/recording-workflow'
import { createGuideRawDictation } from '../voice-input/guide-raw-dictation'
import { createFailedAudioStore } from '../voice-input/history/failed-audio-store'
import { createHistoryRetryService } from '../voice-input/history/history-retry-service'
import { createHistoryStore } from '../voice-input/history/history-store'
import { restoreOrphanedFnActionLeaseIfNeeded } from '../voice-input/hotkey/fn-action-lease'
import { createVoiceInputHotkeyCoordinator } from '../voice-input/hotkey/hotkey-coordinator'
import { FN_LISTENER_BINARY } from '../voice-input/hotkey/hotkey-protocol'
import { createHudWindowManager, type HudWindowManager } from '../voice-input/overlay/hud-window-manager'
import type { ClientMeta } from '../voice-input/session/recording-services'
import { createVoiceInputOrchestrator } from '../voice-input/session/voice-input-orchestrator'
import { createVoiceInputSettingsCoordinator } from '../voice-input/settings/settings-coordinator'
import { createVoiceInputSettingsStore } from '../voice-input/settings/settings-store'
import { createDictationLimitConfig } from '../voice-input/speech/dictation-limit-config'
import { createSpeechServices } from '../voice-input/speech/speech-services'
import { createNativeTextWorkflow } from '../voice-input/text/native-text-workflow'
import { createNativeTransactionTransport } from '../voice-input/text/native-transaction-transport'
import { readOwnWindowFocus } from '../voice-input/text/own-window-focus'
import { createPlacementTracker } from '../voice-input/text/placement-tracker'
import { registerVoiceInputIpcHandlers } from '../voice-input/voice-input-ipc'
import type { VoiceInputRuntimeParts } from '../voice-input/voice-input-runtime'
import { createVoiceInputSystem, type VoiceInputSystem } from '../voice-input/voice-input-system'
import type { DesktopPermissions } from './permission-services'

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
  isQuitting(): boolean
}

const WINDOW_SOURCE_ID = /^window:(\d+):/

/** Takes the one window for the application's own, if it is not an overlay. */
function getFocusedOwnWindow(windows: HudWindowManager): BrowserWindow | null {
  const focused = BrowserWindow.getFocusedWindow()
  return focused === windows.getHudWindow() || focused === windows.getPopupWindow() ? null : focused
}

function readWindowIds(windows: HudWindowManager): number[] {
  return [windows.getHudWindow(), windows.getPopupWindow()].flatMap((window) => {
    const id = window?.getMediaSourceId().match(WINDOW_SOURCE_ID)?.[1]
    return id === undefined ? [] : [Number(id)]
  })
}

/** Builds voice input out of its parts, and lets the pages reach it. Nothing is started. */
export function createDesktopVoiceInput(options: DesktopVoiceInputOptions): VoiceInputSystem {
  const { platform, userData, log, helpers, authStore, labsFeatures } = options
  const { center: permission, permissionAccessWindow } = options.permissions
  const { resolveDarwinHelperBinaryPath } = helpers
  const temporaryDirectory = app.getPath('temp')
  const isOnline = () => net.isOnline()
  const openPermissionAccess = () => permissionAccessWindow.open('voice-keyboard')

  async function getToken(): Promise<string | null> {
    try {
      return await authStore.get()
    } catch (error) {
      log.warn('desktop', 'Failed to load auth token for ASR', { error: String(error) })
      return null
    }
  }
  const backendAccess = {
    getToken,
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
  const history = createHistoryStore({
    userDataFolder: userData,
    failedAudio: failedAudioStore,
    reportWarning: reporter.reportDesktopWarning,
  })
  const settingsStore = createVoiceInputSettingsStore(path.join(userData, 'voice-input-settings.json'), log)
  const dictationLimit = createDictationLimitConfig({ ...backendAccess, getApiBaseUrl: options.getApiBaseUrl, log })
  const transport = createNativeTransactionTransport({
    log,
    startHelperProcess,
    resolveDarwinHelperBinaryPath,
    reportDesktopWarning: reporter.reportDesktopWarning,
    onCleanupFailure: () => system.getSession()?.dispatch({ type: 'CLIPBOARD_CLEANUP_FAILED', atMs: Date.now() }),
    onObservationUnavailable: permission.refreshAll,
  })
  const textWorkflow = createNativeTextWorkflow(transport, reporter.reportDesktopWarning)
  const placementTracker = createPlacementTracker(transport, log)
  const guideRawDictation = createGuideRawDictation(() => BrowserWindow.getFocusedWindow()?.webContents ?? null)
  let presentationVersion = 0

  const parts: VoiceInputRuntimeParts = {
    createOrchestrator: (runtime) =>
      createVoiceInputOrchestrator({
        ...runtime,
        ...backendAccess,
        apiBaseUrl: options.getApiBaseUrl(),
        createRecordingWorkflow: (workflow) => createRecordingWorkflow({ ...workflow, ...speech, log }),
        readSttConfig: speech.readSttConfig,
        transcribeSavedAudio: speech.transcription.transcribeSavedAudio,
        createAiQueryWorkflow,
        createMainChatSubmissionManager,
        handleComposeWorkflowFailure: createComposeFailureHandler({ log, reporter }),
        history,
        failedAudioStore,
        textWorkflow,
        placementTracker,
        dictationLimitConfig: dictationLimit,
        micGate: { isGranted: () => permission.refresh('microphone') === 'granted' },
        openPermissionAccess,
        allowDebugCommands: !platform.isPackaged,
        ringStreamingAsrEnabled: options.ringStreamingAsrEnabled,
        getSessionDisplayId: () => screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).id,
        isGuideRawDictationActive: guideRawDictation.isActive,
        isOnline,
        playLatchCue: latchCue.play,
        stopLatchCue: latchCue.stop,
        log,
      }),
    createHotkeyCoordinator: (runtime) =>
      createVoiceInputHotkeyCoordinator({
        ...runtime,
        platform,
        hostPid: process.pid,
        startHelperProcess,
        resolveDarwinHelperBinaryPath,
        powerEvents: powerMonitor,
        appEvents: app,
        resolveOwnerWindow: (page) => BrowserWindow.fromWebContents(page) ?? undefined,
        addBreadcrumb: reporter.addDesktopBreadcrumb,
        sendCaptureEvent: (page, event) => page.send(platformChannels.voiceInput.shortcutCaptureEvent, event),
        sendProbeEvent: (page, event) => page.send(platformChannels.voiceInput.shortcutProbeEvent, event),
        log,
      }),
    createAudioRecorder: (runtime) =>
      createNativeAudioRecorderService({
        ...runtime,
        platform,
        startHelperProcess,
        resolveDarwinHelperBinaryPath,
      }),
    createWindows: (runtime) => {
      const windows: HudWindowManager = createHudWindowManager({
        ...runtime,
        baseUrl: options.baseUrl,
        bridgePath: options.bridgePath,
        platform,
        screen,
        log,
        openDevTools: process.env.TESSALOOM_OVERLAY_DEVTOOLS === '1',
        createWindow: (windowOptions) => new BrowserWindow(windowOptions),
        adoptWindow(window, label) {
          options.senders.register(window)
          installWindowWatchdogs(window, label)
        },
        showCopyMenu: (window) => Menu.buildFromTemplate([{ role: 'copy' }]).popup({ window }),
        nextPresentationVersion() {
          presentationVersion += 1
          return presentationVersion
        },
        getPopupInitialDisplayId() {
          const window = getFocusedOwnWindow(windows)
          return window === null ? undefined : screen.getDisplayMatching(window.getBounds()).id
        },
      })
      return windows
    },
  }

  const settings = createVoiceInputSettingsCoordinator({
    load: settingsStore.loadVoiceInputSettings,
    save: settingsStore.saveVoiceInputSettings,
  })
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
    isRingEnabled: () => labsFeatures.getSnapshot().ring,
    resolveListenerPath: () => resolveDarwinHelperBinaryPath(FN_LISTENER_BINARY),
    restoreOrphanedFnActionLease: () =>
      restoreOrphanedFnActionLeaseIfNeeded({ platform, resolveDarwinHelperBinaryPath }),
    getWindowIds: readWindowIds,
    ownFocusIsTextInput(windows) {
      // A card that has the keyboard stands between the text and where it belongs.
      if (windows.getPopupWindow()?.isFocused()) windows.releasePopupFocus()
      return readOwnWindowFocus(getFocusedOwnWindow(windows))
    },
  })
  registerVoiceInputIpcHandlers({
    ipcMain,
    senders: options.senders,
    log,
    reporter,
    notifySentencePolishStatus: speech.notifySentencePolishStatus,
    getSystem() {
      if (options.isQuitting()) throw new Error('Voice input system is shutting down.')
      return system
    },
  })
  return system
}
