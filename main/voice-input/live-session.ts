import type { WebContents } from 'electron'
import type { AuthStore } from '#main/auth/auth-store'
import type { MainLogger } from '#main/lib/logger'
import type { DesktopReporter } from '#main/lib/reporter'
import type { HelperExitInfo } from '#main/native-helpers/helper-process'
import { createPermissionAwareSupervisor } from '#main/native-helpers/permission-aware-supervisor'
import type { PermissionCenter } from '#main/permission/center'
import type { VoiceInputHelperName } from '#main/permission/registry'
import { withinBudget } from '#shared/async/within-budget'
import { createDisposables, type Off } from '#shared/state/disposables'
import type { ShortcutSlotId, VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { resolveEffectiveVoiceInputSettings } from '#shared/voice-input-domain/voice-input-settings'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import type { NativeAudioRecorderOptions, NativeAudioRecorderService } from './capture/native-audio-recorder'
import type { HotkeyCoordinatorDeps, VoiceInputHotkeyCoordinator } from './hotkey/hotkey-coordinator'
import type { HotkeyHealthSnapshot } from './hotkey/hotkey-coordinator-state'
import type { PlatformHotkeyPermission } from './hotkey/shortcut-capture-error'
import type { DesktopOverlay } from './overlay/desktop-overlay'
import type { HudWindowManager } from './overlay/hud-window-manager'
import {
  createPermissionOnboardingWatcher,
  type OnboardingFacts,
  type PermissionOnboardingWatcher,
} from './permission/permission-onboarding'
import { watchPermissionGrants } from './permission/permission-remediation'
import type { TextWorkflow } from './ports/text-services'
import type { RingMount } from './ring-mount'
import type { VoiceInputOrchestratorOptions } from './session/orchestrator-options'
import type { VoiceInputOrchestrator } from './session/voice-input-orchestrator'
import type { DictationLimitService } from './speech/dictation-limit-config'
import { createOwnSelectionWorkflow } from './text/own-selection-workflow'

/** Generous, because missing it leaves voice input off: at login a busy machine can take many seconds to load a page. */
const OVERLAY_BUDGET_MS = 30_000

/** The key listener's state before its first report. */
export const IDLE_HOTKEY_HEALTH: HotkeyHealthSnapshot = {
  status: { kind: 'idle' },
  running: false,
  secureInput: false,
  fnSystemSuppression: 'not_needed',
  tapTier: null,
  helperBinaryPath: null,
}

type Callbacks<Options, Names extends keyof Options> = Pick<Options, Names>

/** Creates what one live session owns. The other options are the same for all. */
export interface LiveSessionParts {
  createOrchestrator(
    options: Callbacks<
      VoiceInputOrchestratorOptions,
      | 'authenticated'
      | 'getOverlayWindowIds'
      | 'ownFocusIsTextInput'
      | 'markPlace'
      | 'askAtPlace'
      | 'endPlace'
      | 'insertOwnText'
      | 'textWorkflow'
    >,
  ): VoiceInputOrchestrator
  createHotkeyCoordinator(
    options: Callbacks<
      HotkeyCoordinatorDeps,
      'checkPlatformPermission' | 'onGesture' | 'onHandoff' | 'onHealthChanged'
    >,
  ): VoiceInputHotkeyCoordinator
  createAudioRecorder(
    options: Callbacks<NativeAudioRecorderOptions, 'onEvent' | 'onStatusChange' | 'onUnexpectedExit'>,
  ): NativeAudioRecorderService
}

/** What is the same for every live session. */
export interface LiveSessionSurroundings {
  readonly parts: LiveSessionParts
  readonly overlay: DesktopOverlay
  readonly dictationLimit: DictationLimitService
  readonly permission: Pick<PermissionCenter, 'getSnapshot' | 'subscribe' | 'refreshAll'>
  readonly log: MainLogger
  readonly reporter: DesktopReporter
  readonly textWorkflow: TextWorkflow
  readonly ring: Pick<RingMount, 'restart'>
  getSettings(): Promise<VoiceInputSettingsSnapshot>
  getOnboardingFacts(): Promise<OnboardingFacts>
  /** Null also when it cannot be read. */
  getToken(): Promise<string | null>
  onTokenChange: AuthStore['onTokenChange']
  onActiveUserChange(listener: () => void): Off
  /** The screen is locked, or the computer goes to sleep. */
  onUserLeft(listener: () => void): Off
  getLabsFeatures(): { readonly directOutput: boolean }
  openPermissionAccess(): void
}

export interface LiveSessionOptions {
  /** Aborted when voice input is stopped; events from the session's parts are ignored after that. */
  readonly signal: AbortSignal
  readonly isSignedIn: boolean
  readonly firstSettings: VoiceInputSettingsSnapshot
  publish(snapshot: VoiceInputSnapshot): void
  onOverlayLost(): void
}

interface HelperRestartOptions {
  /** Leaves a key listener alone that works or is starting. */
  readonly keepListener?: boolean
  /** The user has asked for the permission that the helpers need. */
  readonly isPermissionRequested?: boolean
}

/** The voice session from start to stop, with what it owns: the key listener, the microphone and the overlay windows. */
export interface LiveSession {
  readonly orchestrator: VoiceInputOrchestrator
  readonly hotkeyCoordinator: VoiceInputHotkeyCoordinator
  readonly audioRecorder: NativeAudioRecorderService
  readonly windows: HudWindowManager
  /** Rejects when the overlay windows cannot be shown; ends early when aborted. */
  start(): Promise<void>
  /** Whether it has started, and not been stopped. */
  isRunning(): boolean
  isHotkeyActive(): boolean
  getHotkeyHealth(): HotkeyHealthSnapshot
  applySettings(settings: VoiceInputSettingsSnapshot): void
  /** Rejects with a `ShortcutCaptureError`. */
  captureShortcut(
    page: WebContents,
    slot: ShortcutSlotId,
    options?: { readonly allowSlotConflict?: boolean },
  ): Promise<VoiceInputActivationShortcut>
  cancelShortcutCaptures(): void
  restartHelpers(names: readonly VoiceInputHelperName[], options: HelperRestartOptions): void
  publishSnapshot(): void
  /**
   * Stops listening to keys and hides the windows at once, and resolves when the session has ended its take. The caller
   * then stops the microphone, and destroys the windows last.
   */
  close(options: { readonly isFinal: boolean }): Promise<void>
}

export function createLiveSession(surroundings: LiveSessionSurroundings, options: LiveSessionOptions): LiveSession {
  const { parts, overlay, permission, dictationLimit, log, reporter } = surroundings
  const { signal } = options
  const owned = createDisposables()
  const captures = new Set<AbortController>()
  let hasStarted = false
  let isEnabled = false
  let hotkeyHealth = IDLE_HOTKEY_HEALTH
  let onboarding: PermissionOnboardingWatcher | null = null

  const isRunning = () => hasStarted && !signal.aborted
  const isAccessibilityGranted = () => permission.getSnapshot().entries.accessibility.reading === 'granted'
  const isHotkeyActive = () => isRunning() && isEnabled && orchestrator.isAuthenticated() && isAccessibilityGranted()
  const readHotkeyPermission = (): PlatformHotkeyPermission =>
    isAccessibilityGranted() ? 'ready' : 'permission_required'

  function whileWanted<Args extends unknown[]>(run: (...args: Args) => void): (...args: Args) => void {
    return (...args) => {
      if (!signal.aborted) run(...args)
    }
  }

  const orchestrator = parts.createOrchestrator({
    authenticated: options.isSignedIn,
    getOverlayWindowIds: () => overlay.getWindowIds(windows),
    ownFocusIsTextInput: () => overlay.ownFocusIsTextInput(windows),
    markPlace: () => overlay.ownTexts.mark(overlay.getFocusedOwnWindow(windows)),
    askAtPlace: overlay.ownTexts.ask,
    endPlace: overlay.ownTexts.end,
    insertOwnText: (words, place) => overlay.ownTexts.insert(words, place, overlay.getFocusedOwnWindow(windows)),
    textWorkflow: createOwnSelectionWorkflow(surroundings.textWorkflow, (take) =>
      overlay.ownTexts.select(overlay.getFocusedOwnWindow(windows), take),
    ),
  })
  const hotkeyCoordinator = parts.createHotkeyCoordinator({
    checkPlatformPermission: readHotkeyPermission,
    onGesture: whileWanted(orchestrator.handleHotkeyGesture),
    onHandoff: whileWanted(orchestrator.handleHandoffEvent),
    onHealthChanged: whileWanted(followHotkeyHealth),
  })
  const audioRecorder = parts.createAudioRecorder({
    onEvent: whileWanted(orchestrator.handleAudioRecorderEvent),
    onStatusChange: (status) => recorderSupervisor.noteStatus(status),
    onUnexpectedExit: (exit) => recorderSupervisor.handleUnexpectedExit(exit),
  })
  const recorderSupervisor = superviseHelper('audio-recorder', audioRecorder.start)
  const publishSnapshot = () => options.publish(windows.applySnapshot(orchestrator.getSnapshot()))
  const windows = overlay.createWindows({
    onNoticeExpired: (toastId) => orchestrator.dispatch({ type: 'TOAST_TIMEOUT_ELAPSED', atMs: Date.now(), toastId }),
    onPopupPlacementObservationChanged: orchestrator.setPopupPlacementObservationActive,
    onPlacementChanged: () => publishSnapshot(),
    onResultDismiss: () => orchestrator.command({ type: 'dismiss_result' }),
    onUnavailable: whileWanted(options.onOverlayLost),
  })

  function followHotkeyHealth(health: HotkeyHealthSnapshot): void {
    const isNewlyRefused = health.status.kind === 'permission_error' && hotkeyHealth.status.kind !== 'permission_error'
    hotkeyHealth = health
    if (isNewlyRefused) permission.refreshAll()
    const { status, secureInput, fnSystemSuppression, tapTier } = health
    orchestrator.dispatch({
      type: 'NATIVE_LISTENER_STATUS_CHANGED',
      atMs: Date.now(),
      status,
      secureInput,
      fnSystemSuppression,
      tapTier,
    })
  }

  function superviseHelper(name: string, restart: () => void) {
    const addBreadcrumb = (level: 'info' | 'warning', message: string) =>
      reporter.addDesktopBreadcrumb({ category: 'voice-input.helper', level, message })
    const supervisor = createPermissionAwareSupervisor({
      name,
      restart,
      shouldRestart: isRunning,
      onPermissionBlocked: () =>
        addBreadcrumb(
          'info',
          `${name} is blocked by a missing permission; waiting for the grant instead of the restart budget`,
        ),
      onRestartScheduled: ({ attempt, delayMs }) =>
        addBreadcrumb('warning', `Restarting ${name} helper (attempt ${attempt}) in ${delayMs}ms`),
      onGaveUp: ({ attempts, lastExit }: { attempts: number; lastExit: HelperExitInfo }) =>
        reporter.reportDesktopWarning(`Voice-input ${name} helper kept exiting; supervision gave up`, {
          kind: 'voice-input-helper',
          key: [name, 'supervision-gave-up'],
          extra: { attempts, exitCode: lastExit.code, exitSignal: lastExit.signal },
        }),
    })
    owned.add(supervisor.dispose)
    return supervisor
  }

  function applySettings(settings: VoiceInputSettingsSnapshot): void {
    const effective = resolveEffectiveVoiceInputSettings(settings, surroundings.getLabsFeatures())
    isEnabled = effective.enabled
    orchestrator.applySettings(effective)
  }

  function applyPermission(): void {
    const isGranted = isAccessibilityGranted()
    orchestrator.setTextObservationAllowed(isGranted)
    orchestrator.setHotkeyPermissionAllowed(isGranted)
  }

  function syncAuthentication(isSignedIn: boolean, isRevoked = false): void {
    if (signal.aborted) return
    orchestrator.setAuthenticated(isSignedIn, isRevoked)
    if (isSignedIn) void dictationLimit.refresh()
    else dictationLimit.reset()
  }

  async function followUserSwitch(): Promise<void> {
    if (signal.aborted) return
    dictationLimit.reset()
    orchestrator.endForeignSession()
    onboarding?.resetForUserSwitch()
    // Only the token's own change says why it has gone.
    if ((await surroundings.getToken()) !== null) syncAuthentication(true)
  }

  async function openWindows(): Promise<void> {
    const outcome = await withinBudget(windows.create(signal), OVERLAY_BUDGET_MS, signal)
    if (signal.aborted || outcome.kind === 'completed') return
    const reason = outcome.kind === 'failed' ? String(outcome.error) : outcome.kind
    log.warn('voice-input', 'Overlay windows are not there', { reason })
    throw new Error('Voice input windows could not initialize.')
  }

  async function start(): Promise<void> {
    orchestrator.attachAudioRecorder(audioRecorder)
    // Neither is wanted before there is a window that could show what comes of it.
    orchestrator.setTextObservationAllowed(false)
    orchestrator.setHotkeyPermissionAllowed(false)
    applySettings(options.firstSettings)
    syncAuthentication(options.isSignedIn)
    owned.add(surroundings.onTokenChange((token, kind) => syncAuthentication(token !== null, kind === 'revoked')))
    owned.add(surroundings.onActiveUserChange(() => void followUserSwitch()))
    owned.add(surroundings.onUserLeft(() => orchestrator.dispatch({ type: 'USER_LEFT', atMs: Date.now() })))

    await openWindows()
    if (signal.aborted) return
    owned.add(orchestrator.subscribe(whileWanted((snapshot) => options.publish(windows.applySnapshot(snapshot)))))
    onboarding = createPermissionOnboardingWatcher({
      permission,
      isRunning,
      getOnboardingFacts: surroundings.getOnboardingFacts,
      openPermissionAccess: surroundings.openPermissionAccess,
    })
    owned.add(onboarding.dispose)
    applyPermission()
    owned.add(
      permission.subscribe(
        whileWanted(() => {
          applyPermission()
          publishSnapshot()
        }),
      ),
    )

    // They may have changed while the windows were opened.
    const settings = await surroundings.getSettings()
    if (signal.aborted) return
    applySettings(settings)
    hasStarted = true
    owned.add(
      watchPermissionGrants({
        permission,
        restartHelpers,
        isListenerHealthyOrStarting: () => ['ready', 'starting'].includes(hotkeyHealth.status.kind),
      }),
    )
    orchestrator.attachHotkeyCoordinator(hotkeyCoordinator)
    audioRecorder.start()
  }

  async function captureShortcut(
    page: WebContents,
    slot: ShortcutSlotId,
    captureOptions?: { readonly allowSlotConflict?: boolean },
  ): Promise<VoiceInputActivationShortcut> {
    const capture = new AbortController()
    captures.add(capture)
    try {
      return await hotkeyCoordinator.captureShortcut(slot, page, capture.signal, captureOptions)
    } finally {
      captures.delete(capture)
    }
  }

  function cancelShortcutCaptures(): void {
    for (const capture of [...captures]) capture.abort()
    captures.clear()
  }

  async function restartTextHelper(): Promise<void> {
    await surroundings.textWorkflow.close()
    if (isRunning()) orchestrator.syncTextObservation()
  }

  function restartHelpers(
    names: readonly VoiceInputHelperName[],
    { keepListener = false, isPermissionRequested = false }: HelperRestartOptions,
  ): void {
    if (names.includes('fn-listener') && !keepListener && isHotkeyActive()) hotkeyCoordinator.restart()
    if (names.includes('text-interaction')) void restartTextHelper()
    if (names.includes('ring-ble-worker')) surroundings.ring.restart({ probesPermission: isPermissionRequested })
  }

  return {
    orchestrator,
    hotkeyCoordinator,
    audioRecorder,
    windows,
    start,
    isRunning,
    isHotkeyActive,
    getHotkeyHealth: () => (signal.aborted ? IDLE_HOTKEY_HEALTH : hotkeyHealth),
    applySettings,
    captureShortcut,
    cancelShortcutCaptures,
    restartHelpers,
    publishSnapshot,
    close({ isFinal }) {
      windows.hide()
      owned.dispose()
      const closed = isFinal ? orchestrator.destroy() : orchestrator.deactivate()
      cancelShortcutCaptures()
      hotkeyCoordinator.dispose()
      return closed
    },
  }
}
