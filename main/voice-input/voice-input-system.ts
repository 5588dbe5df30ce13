/*
 * Builds the object through which pages and the rest of the core drive voice input. It keeps no
 * state of its own: its methods look up the runtime in `current` when they are called, so they
 * follow starts and stops. Work that needs a live session goes through a guard that throws, while
 * cancelling, stopping or dismissing does nothing when there is no runtime. Settings changes pass
 * through the coordinator, which calls back here to update or start the runtime and then
 * broadcast. History and ring calls do not require a running session.
 */
import type { WebContents } from 'electron'
import type { Broadcast } from '#main/ipc/push'
import type { MainLogger } from '#main/lib/logger'
import {
  summarizeVoiceInputSubprocessHealth,
  type VoiceInputSubprocessHealth,
} from '#main/native-helpers/subprocess-health'
import type { PermissionCenter } from '#main/permission/center'
import type { VoiceInputHelperName } from '#main/permission/registry'
import { platformChannels } from '#shared/ipc/channels'
import type {
  HistoryRetryResult,
  VoiceInputDiagnostics,
  VoiceInputHistoryAudio,
  VoiceInputHistorySnapshot,
  VoiceInputSettingsPatch,
} from '#shared/ipc/voice-input'
import type { RingCommand, RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import type { ShortcutSlotId, VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import {
  cloneVoiceInputSettingsSnapshot,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import { routeCommand, type VoiceInputSurfaceCommand } from './command-routing'
import type { CurrentRuntime } from './current-runtime'
import type { GuideRawDictation } from './guide-raw-dictation'
import type { HistoryRetryService } from './history/history-retry-service'
import type { HistoryStore } from './history/history-store'
import { evaluateShortcutCaptureReadiness, ShortcutCaptureError } from './hotkey/shortcut-capture-error'
import type { TextWorkflow } from './ports/text-services'
import { describeRingFailure, type RingMount } from './ring-mount'
import type { VoiceInputSettingsCoordinator } from './settings/settings-coordinator'
import type { SttConfigSource } from './speech/stt-config'
import { IDLE_HOTKEY_HEALTH, type VoiceInputRuntime } from './voice-input-runtime'

/**
 * Thrown by `copyResult` when the asked version is not the popup on show, or when no runtime
 * exists.
 */
const RESULT_GONE = 'Result presentation is no longer available.'

export interface VoiceInputSystemOptions {
  readonly current: CurrentRuntime
  /**
   * Read once at creation. When false, `bootstrap` does not start, ring commands answer with an
   * error code, and work that needs a session throws.
   */
  readonly isSupported: boolean
  readonly settings: VoiceInputSettingsCoordinator
  readonly history: HistoryStore
  readonly historyRetry: HistoryRetryService
  readonly textWorkflow: TextWorkflow
  readonly ring: RingMount
  readonly guideRawDictation: GuideRawDictation
  readonly permission: Pick<PermissionCenter, 'getSnapshot'>
  readonly log: MainLogger
  readonly broadcast: Broadcast
  readonly getSttProviderReadiness: SttConfigSource['getSttProviderReadiness']
  /**
   * Used by diagnostics only when the health report carries no helper path.
   */
  resolveListenerPath(): string | null
  /** Gives the Fn key back to the system when an earlier listener could not. */
  restoreOrphanedFnActionLease(): void
  isRingEnabled(): boolean
  /** Shows this chat of the user, or a new one. */
  openMainChat(sessionId?: string): void
}

/** The voice keyboard, as the rest of the core drives it and as pages reach it. */
export interface VoiceInputSystem extends Pick<CurrentRuntime, 'start' | 'stop' | 'destroy'> {
  /** Starts when the settings say so. */
  bootstrap(): Promise<void>
  isRunning(): boolean
  /**
   * Returns at once. Failures are logged, so the caller cannot tell when or whether the change was
   * applied.
   */
  syncLabsFeatures(): void
  restartHelpers(names: readonly VoiceInputHelperName[]): void
  getDiagnostics(): Promise<VoiceInputDiagnostics>
  getSubprocessHealth(): VoiceInputSubprocessHealth

  getSettings(): Promise<VoiceInputSettingsSnapshot>
  /**
   * Rejects once the system is destroyed.
   */
  updateSettings(patch: VoiceInputSettingsPatch): Promise<VoiceInputSettingsSnapshot>
  /** Rejects with a `ShortcutCaptureError`. */
  captureActivationShortcut(
    page: WebContents,
    slot?: ShortcutSlotId,
    options?: { readonly allowSlotConflict?: boolean },
  ): Promise<VoiceInputActivationShortcut>
  cancelActivationShortcutCapture(): void
  /** Throws a `ShortcutCaptureError`. */
  startShortcutProbe(page: WebContents): { readonly probeId: string }
  stopShortcutProbe(): void
  retryHotkeyListener(): void
  setGuideRawDictation(page: WebContents, isActive: boolean): void

  getHistory(): Promise<VoiceInputHistorySnapshot>
  getHistoryAudio(id: string): Promise<VoiceInputHistoryAudio | null>
  retryHistoryEntry(id: string): Promise<HistoryRetryResult>
  /**
   * Resolves quietly when the id is not in the history.
   */
  deleteHistory(id: string): Promise<void>
  clearHistory(): Promise<void>

  getRingSnapshot(): RingFleetSnapshot
  executeRingCommand(command: RingCommand): Promise<RingCommandResult>
  /** Whether firmware is being written to a ring, which ending the process would cut. */
  isFlashingRing(): boolean
  /** After a stop, resolves when the ring has finished its flash and ended. */
  whenRingSettled(): Promise<void>

  dispatchCommand(command: VoiceInputSurfaceCommand): void
  copyText(text: string): Promise<void>
  /** Copies the card's text, as long as the card of that presentation version is shown. */
  copyResult(version: number): Promise<void>
  /** Moves keyboard focus to what voice input shows; false when nothing can take it. */
  focusResult(): boolean
  /** Opens the chat that took the last question; false when there is no receipt of one. */
  openVoiceInputChat(): boolean
}

/**
 * Several members, such as `start`, `getSettings` and `getRingSnapshot`, are handed over as bare
 * function references, so the services behind them must work without their own `this`.
 */
export function createVoiceInputSystem(options: VoiceInputSystemOptions): VoiceInputSystem {
  const { current, isSupported, settings, history, historyRetry, textWorkflow, ring, permission, log } = options
  const isHotkeyActive = () => current.get()?.isHotkeyActive() ?? false
  // The idle value stands in for a missing runtime, so callers never have to handle null.
  const getHotkeyHealth = () => current.get()?.getHotkeyHealth() ?? IDLE_HOTKEY_HEALTH

  // The platform is checked first, so an unsupported machine gets that reason instead of "not
  // running".
  function requireRunning(): VoiceInputRuntime {
    if (!isSupported) throw new Error('Voice input is only supported on macOS.')
    const runtime = current.getRunning()
    if (runtime === null) throw new Error('Voice input is not running.')
    return runtime
  }

  // Holds only for the moment of the call. Code that awaits afterwards has to look at
  // `isDestroyed` again, as `applyCommitted` does.
  function assertAlive(): void {
    if (current.isDestroyed()) throw new Error('Voice input system is destroyed.')
  }

  /** The key listener has rules of its own about when a page may listen for keys. */
  function requireRuntimeForKeys(): VoiceInputRuntime {
    const runtime = current.getRunning()
    if (runtime !== null) return runtime
    // From here on there is no running runtime, and the rest only works out which error code
    // explains that.
    const { status, running } = getHotkeyHealth()
    // Any reading other than `granted` is reported as a missing permission.
    const isGranted = permission.getSnapshot().entries.accessibility.reading === 'granted'
    const code = evaluateShortcutCaptureReadiness({
      isSupported,
      isSystemRunning: false,
      platformPermission: isGranted ? 'ready' : 'permission_required',
      listenerStatus: status,
      isListenerRunning: running,
    })
    // The readiness check may name no reason, but this path has no runtime to return and must
    // still throw, hence the fallback code.
    throw new ShortcutCaptureError(code ?? 'listener_not_ready')
  }

  // Passed to the coordinator as `onCommitted`. A running runtime takes the settings in place;
  // otherwise one is started only if they enable voice input. For example, committing `enabled:
  // true` while stopped calls `current.start()` and then broadcasts, while committing another
  // change with voice input off only broadcasts.
  async function applyCommitted(committed: VoiceInputSettingsSnapshot): Promise<void> {
    if (current.isDestroyed()) return
    const runtime = current.getRunning()
    if (runtime !== null) runtime.applySettings(committed)
    else if (committed.enabled) await current.start()
    // Starting can take a while, and the system may have been destroyed in the meantime.
    if (!current.isDestroyed()) {
      options.broadcast(platformChannels.voiceInput.settingsChanged, cloneVoiceInputSettingsSnapshot(committed))
    }
  }

  // Tells the session first, if there is one, then opens the window. The window opens even without
  // a runtime.
  function openMainChat(sessionId: string | undefined): void {
    current.get()?.orchestrator.command({ type: 'open_main_chat', sessionId })
    options.openMainChat(sessionId)
  }

  return {
    start: current.start,
    stop: current.stop,
    destroy: current.destroy,
    async bootstrap() {
      // Read before the support check, so a failure to load settings rejects on every platform.
      const { enabled } = await settings.get()
      if (!isSupported) return
      try {
        if (enabled) await current.start()
      } finally {
        // Runs whether voice input is disabled, has started or has failed to start, and is skipped
        // only while a hotkey listener is active. A start failure still reaches the caller.
        if (!isHotkeyActive()) options.restoreOrphanedFnActionLease()
      }
    },
    isRunning: () => current.getRunning() !== null,
    syncLabsFeatures() {
      const applied = settings.get().then((latest) => current.getRunning()?.applySettings(latest))
      // The ring sync does not wait for the settings. The first failure is logged, and the other
      // task carries on regardless.
      Promise.all([applied, ring.sync()]).catch((error: unknown) =>
        log.warn('voice-input', 'Labs features sync failed', { error: String(error), ...describeRingFailure(error) }),
      )
    },
    restartHelpers: (names) => current.restartHelpers(names, { explicitPermissionRequest: true }),
    async getDiagnostics() {
      const configured = await settings.get()
      const runtime = current.getRunning()
      // Only a running runtime can be probed live. Otherwise the last known health, or the idle
      // value, is reported.
      const health = runtime === null ? getHotkeyHealth() : await runtime.hotkeyCoordinator.probeHealth()
      // Read after the probe has finished, so the state is current. Its listener status takes
      // precedence over the one in the health report.
      const session = current.get()?.orchestrator.getState()
      // `tapTier` is left out altogether when it is null, instead of being sent as null.
      return {
        runtimeFailure: current.getFailure(),
        supportStatus: isSupported ? 'supported' : 'unsupported_platform',
        nativeListenerStatus: session?.diagnostics.nativeListenerStatus ?? health.status,
        secureInput: health.secureInput,
        fnSystemSuppression: health.fnSystemSuppression,
        helperBinaryPath: health.helperBinaryPath ?? options.resolveListenerPath(),
        nativeListenerRunning: health.running,
        providerReadiness: { stt: options.getSttProviderReadiness(configured) },
        ...(health.tapTier !== null && { tapTier: health.tapTier }),
      }
    },
    // Synchronous, so it reports the health already known and does not probe as `getDiagnostics`
    // does.
    getSubprocessHealth: () =>
      summarizeVoiceInputSubprocessHealth({
        supported: isSupported,
        running: current.getRunning() !== null,
        runtimeFailure: current.getFailure(),
        hotkeyActive: isHotkeyActive(),
        hotkeyHealth: getHotkeyHealth(),
        accessibilityReading: permission.getSnapshot().entries.accessibility.reading,
        ringEnabled: options.isRingEnabled(),
        ringSnapshot: ring.getSnapshot(),
      }),

    getSettings: settings.get,
    async updateSettings(patch) {
      assertAlive()
      // Switching the voice keyboard off stops listening to keys, even if saving fails.
      const stopping = patch.enabled === false ? current.stop() : undefined
      // The stop has already begun and is handed over as a promise instead of being awaited here.
      // A patch that does not mention `enabled` passes `undefined`, so it neither stops anything
      // nor waits.
      return settings.update(patch, {
        onOptimisticDisable: (changed) => current.getRunning()?.applySettings(changed),
        waitBeforeApply: stopping,
        onCommitted: applyCommitted,
      })
    },
    // Being async turns the guard's throw into a rejection. `startShortcutProbe` is not async and
    // throws directly, so callers must handle the two differently.
    async captureActivationShortcut(page, slot = 'dictation', captureOptions) {
      return requireRuntimeForKeys().captureShortcut(page, slot, captureOptions)
    },
    cancelActivationShortcutCapture: () => current.get()?.cancelShortcutCaptures(),
    startShortcutProbe: (page) => requireRuntimeForKeys().hotkeyCoordinator.startShortcutProbe(page),
    stopShortcutProbe: () => current.get()?.hotkeyCoordinator.stopShortcutProbe(),
    retryHotkeyListener() {
      // Restarts an active listener only; it does not bring up one that is not active.
      if (isHotkeyActive()) current.get()?.hotkeyCoordinator.restart()
    },
    setGuideRawDictation: options.guideRawDictation.set,

    getHistory: history.historyGetSnapshot,
    async getHistoryAudio(id) {
      assertAlive()
      return historyRetry.getHistoryAudio(id)
    },
    async retryHistoryEntry(id) {
      assertAlive()
      return historyRetry.retryHistoryEntry(id)
    },
    async deleteHistory(id) {
      assertAlive()
      // A page may still show what the account before it has said.
      if ((await history.historyGetEntry(id)) === null) return
      // The retryable error is dismissed only after the delete succeeds, so a failed delete leaves
      // it in place.
      await history.historyDelete(id)
      current.get()?.orchestrator.dismissRetryableErrorIfMatching(id)
    },
    async clearHistory() {
      assertAlive()
      await history.historyClear()
      // No id is passed, because clearing concerns all entries and not a single one.
      current.get()?.orchestrator.dismissRetryableErrorIfMatching()
    },

    getRingSnapshot: ring.getSnapshot,
    async executeRingCommand(command) {
      // An unsupported platform is an ordinary result here, not a rejection, so callers must check
      // `ok`.
      return isSupported ? ring.executeCommand(command) : { ok: false, code: 'RING_BLUETOOTH_UNSUPPORTED' }
    },
    isFlashingRing: ring.isFlashing,
    whenRingSettled: ring.sync,

    dispatchCommand: (command) =>
      routeCommand(command, {
        windows: current.get()?.windows,
        // The guard runs only if routing really calls this, so commands that need just the windows
        // or the chat do not demand a running session.
        tellSession: (sessionCommand) => requireRunning().orchestrator.command(sessionCommand),
        openMainChat,
        publishSnapshot: () => current.get()?.publishSnapshot(),
      }),
    async copyText(text) {
      // Waiting comes before the check, so a destroy that completes during the wait is noticed. No
      // running session is needed to copy plain text.
      await current.awaitShutdown()
      assertAlive()
      await textWorkflow.copyText(text)
    },
    async copyResult(version) {
      // Checked before `requireRunning`, so a vanished card gives its own message. If version 7 is
      // on show and a page asks for 6, nothing is copied.
      if (!current.get()?.windows.isCurrentPopup(version)) throw new Error(RESULT_GONE)
      const { orchestrator, windows } = requireRunning()
      await orchestrator.copyResult()
      // Noted only once the copy has succeeded, and with the version asked for, since another card
      // may have appeared during the wait.
      windows.notePopupCopied(version)
    },
    focusResult: () => current.get()?.windows.focusInteractiveOverlay() ?? false,
    openVoiceInputChat() {
      // Without a running session `toast` is undefined, its kind matches neither receipt, and the
      // answer is false.
      const toast = current.getRunning()?.orchestrator.getState().toast
      if (toast?.kind !== 'server_askai_submitted' && toast?.kind !== 'server_askai_unconfirmed') return false
      openMainChat(toast.action.sessionId)
      return true
    },
  }
}
