/*
 * Supplies the maker functions from which a voice input runtime gets its windows, orchestrator,
 * hotkey coordinator and audio recorder. Each maker takes what belongs to one runtime and adds the
 * services and Electron objects that are the same for all of them, so a new runtime does not need
 * new services. The two exported window helpers ask a window manager for its overlay windows,
 * either to list their native ids or to tell them apart from the application's other windows. The
 * one piece of state kept here is a counter that numbers presentations across window managers.
 */
import { app, BrowserWindow, Menu, powerMonitor, screen } from 'electron'
import { desktopReporter as reporter } from '#main/diagnostics/desktop-reporter'
import { installWindowWatchdogs } from '#main/diagnostics/watchdogs'
import { startHelperProcess } from '#main/native-helpers/helper-process'
import { createAiQueryWorkflow } from '#main/voice-input/ask/ai-query-workflow'
import { createComposeFailureHandler } from '#main/voice-input/ask/compose-failure'
import { createMainChatSubmissionManager } from '#main/voice-input/ask/main-chat-submitter'
import type { LatchCuePlayer } from '#main/voice-input/capture/latch-cue'
import { createNativeAudioRecorderService } from '#main/voice-input/capture/native-audio-recorder'
import { createRecordingWorkflow } from '#main/voice-input/capture/recording-workflow'
import type { GuideRawDictation } from '#main/voice-input/guide-raw-dictation'
import { createVoiceInputHotkeyCoordinator } from '#main/voice-input/hotkey/hotkey-coordinator'
import { createHudWindowManager, type HudWindowManager } from '#main/voice-input/overlay/hud-window-manager'
import type { FailedAudioStore, VoiceHistoryStore } from '#main/voice-input/ports/history-services'
import type { PlacementTracker, TextWorkflow } from '#main/voice-input/ports/text-services'
import type { BackendAccess } from '#main/voice-input/session/backend-access'
import { createVoiceInputOrchestrator } from '#main/voice-input/session/voice-input-orchestrator'
import type { DictationLimitService } from '#main/voice-input/speech/dictation-limit-config'
import type { SpeechServices } from '#main/voice-input/speech/speech-services'
import type { VoiceInputRuntimeParts } from '#main/voice-input/voice-input-runtime'
import { platformChannels } from '#shared/ipc/channels'
import type { DesktopVoiceInputOptions } from './voice-input-services'

/** The services that outlive a runtime and serve each one. */
interface LastingServices {
  readonly speech: SpeechServices
  readonly history: VoiceHistoryStore
  readonly failedAudioStore: FailedAudioStore
  readonly textWorkflow: TextWorkflow
  readonly placementTracker: PlacementTracker
  readonly dictationLimit: DictationLimitService
  readonly guideRawDictation: GuideRawDictation
  readonly latchCue: LatchCuePlayer
  readonly backendAccess: BackendAccess
  isOnline(): boolean
  openPermissionAccess(): void
}

/**
 * Electron writes a window's media source id as window:ID:N, so window:1234:0 yields 1234.
 */
const WINDOW_SOURCE_ID = /^window:(\d+):/

/**
 * Takes the native id of each overlay window out of its media source id. A window that does not
 * exist, or whose id has another form, adds nothing, so the list holds from zero to two numbers.
 */
export function readOverlayWindowIds(windows: HudWindowManager): number[] {
  return [windows.getHudWindow(), windows.getPopupWindow()].flatMap((window) => {
    const id = window?.getMediaSourceId().match(WINDOW_SOURCE_ID)?.[1]
    return id === undefined ? [] : [Number(id)]
  })
}

/** The application's own window that the user works in; null when that is an overlay or another program's. */
export function getFocusedOwnWindow(windows: HudWindowManager): BrowserWindow | null {
  // This is null while another program has the focus, and null is then the result whether or not
  // the overlays exist.
  const focused = BrowserWindow.getFocusedWindow()
  return focused === windows.getHudWindow() || focused === windows.getPopupWindow() ? null : focused
}

/** Joins the makers of a runtime's parts with what is the same for every runtime. */
export function createVoiceInputRuntimeParts(
  options: DesktopVoiceInputOptions & LastingServices,
): VoiceInputRuntimeParts {
  const { platform, log, speech, latchCue } = options
  const { center: permission } = options.permissions
  // The hotkey coordinator and the audio recorder get the same means to find and start their
  // native helpers.
  const helperOptions = {
    platform,
    startHelperProcess,
    resolveDarwinHelperBinaryPath: options.helpers.resolveDarwinHelperBinaryPath,
  }
  // Lives outside createWindows so that a later window manager goes on counting where the last one
  // stopped: after 1, 2, 3 it hands out 4 and not 1 again.
  let presentationVersion = 0

  function createWindows(runtime: Parameters<VoiceInputRuntimeParts['createWindows']>[0]): HudWindowManager {
    // The type is spelled out because getPopupInitialDisplayId refers to this constant inside the
    // constant's own initializer, where TypeScript cannot infer it. For the same reason that
    // callback can only run once createHudWindowManager has returned.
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
      onResultAvailabilityChanged: options.onResultAvailabilityChanged,
      onChatReceiptAvailabilityChanged: options.onChatReceiptAvailabilityChanged,
      showCopyMenu: (window) => Menu.buildFromTemplate([{ role: 'copy' }]).popup({ window }),
      nextPresentationVersion() {
        presentationVersion += 1
        return presentationVersion
      },
      // Picks the display that overlaps most with the application's own focused window. Undefined
      // means that there is no such window, so no display is preferred here.
      getPopupInitialDisplayId() {
        const window = getFocusedOwnWindow(windows)
        return window === null ? undefined : screen.getDisplayMatching(window.getBounds()).id
      },
    })
    return windows
  }

  return {
    // Keys that come later win over the same names in runtime. The API base URL is read once per
    // orchestrator, which keeps the one it was made with, whereas the microphone permission is
    // refreshed on each isGranted call.
    createOrchestrator: (runtime) =>
      createVoiceInputOrchestrator({
        ...runtime,
        ...options.backendAccess,
        apiBaseUrl: options.getApiBaseUrl(),
        // The speech services and the logger are spread last, so they win over entries of the same
        // name that the orchestrator passes in.
        createRecordingWorkflow: (workflow) => createRecordingWorkflow({ ...workflow, ...speech, log }),
        readSttConfig: speech.readSttConfig,
        transcribeSavedAudio: speech.transcription.transcribeSavedAudio,
        createAiQueryWorkflow,
        createMainChatSubmissionManager,
        handleComposeWorkflowFailure: createComposeFailureHandler({ log, reporter }),
        history: options.history,
        failedAudioStore: options.failedAudioStore,
        textWorkflow: options.textWorkflow,
        placementTracker: options.placementTracker,
        dictationLimitConfig: options.dictationLimit,
        micGate: { isGranted: () => permission.refresh('microphone') === 'granted' },
        openPermissionAccess: options.openPermissionAccess,
        allowDebugCommands: !platform.isPackaged,
        ringStreamingAsrEnabled: options.ringStreamingAsrEnabled,
        // Worked out on each call, so it gives the display under the mouse pointer at that moment,
        // not at the time the orchestrator was made.
        getSessionDisplayId: () => screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).id,
        isGuideRawDictationActive: options.guideRawDictation.isActive,
        isOnline: options.isOnline,
        playLatchCue: latchCue.play,
        stopLatchCue: latchCue.stop,
        log,
      }),
    createHotkeyCoordinator: (runtime) =>
      createVoiceInputHotkeyCoordinator({
        ...runtime,
        ...helperOptions,
        hostPid: process.pid,
        powerEvents: powerMonitor,
        appEvents: app,
        // Electron answers null for a page that belongs to no window; the coordinator gets
        // undefined instead.
        resolveOwnerWindow: (page) => BrowserWindow.fromWebContents(page) ?? undefined,
        addBreadcrumb: reporter.addDesktopBreadcrumb,
        sendCaptureEvent: (page, event) => page.send(platformChannels.voiceInput.shortcutCaptureEvent, event),
        sendProbeEvent: (page, event) => page.send(platformChannels.voiceInput.shortcutProbeEvent, event),
        log,
      }),
    createAudioRecorder: (runtime) => createNativeAudioRecorderService({ ...runtime, ...helperOptions }),
    createWindows,
  }
}
