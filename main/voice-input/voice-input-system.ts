import type { WebContents } from 'electron'
import {
  summarizeVoiceInputSubprocessHealth,
  type VoiceInputSubprocessHealth,
} from '#main/native-helpers/subprocess-health'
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
import type { GuideRawDictation } from './guide-raw-dictation'
import type { HistoryRetryService } from './history/history-retry-service'
import { evaluateShortcutCaptureReadiness, ShortcutCaptureError } from './hotkey/shortcut-capture-error'
import { describeRingFailure } from './ring-mount'
import { createRuntimeLifecycle, type RuntimeLifecycle, type RuntimeLifecycleOptions } from './runtime-lifecycle'
import type { VoiceInputOrchestrator } from './session/voice-input-orchestrator'
import type { SttConfigSource } from './speech/stt-config'
import { IDLE_HOTKEY_HEALTH, type VoiceInputRuntime } from './voice-input-runtime'

const RESULT_GONE = 'Result presentation is no longer available.'

export interface VoiceInputSystemOptions extends Omit<RuntimeLifecycleOptions, 'restartHelpers' | 'onStop'> {
  readonly historyRetry: HistoryRetryService
  readonly guideRawDictation: GuideRawDictation
  readonly getSttProviderReadiness: SttConfigSource['getSttProviderReadiness']
  resolveListenerPath(): string | null
  /** Gives the Fn key back to the system when an earlier listener could not. */
  restoreOrphanedFnActionLease(): void
  isRingEnabled(): boolean
  /** Shows this chat of the user, or a new one. */
  openMainChat(sessionId?: string): void
}

/** The voice keyboard, as the rest of the core drives it and as pages reach it. */
export interface VoiceInputSystem extends Pick<RuntimeLifecycle, 'start' | 'stop' | 'destroy'> {
  /** Starts when the settings say so. */
  bootstrap(): Promise<void>
  isRunning(): boolean
  /** The running session; null while voice input is stopped. */
  getSession(): VoiceInputOrchestrator | null
  syncLabsFeatures(): void
  restartHelpers(names: readonly VoiceInputHelperName[]): void
  getDiagnostics(): Promise<VoiceInputDiagnostics>
  getSubprocessHealth(): VoiceInputSubprocessHealth

  getSettings(): Promise<VoiceInputSettingsSnapshot>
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

export function createVoiceInputSystem(options: VoiceInputSystemOptions): VoiceInputSystem {
  const { settings, history, historyRetry, guideRawDictation, isSupported, permission, textWorkflow, log } = options
  const { ring } = options
  const captures = new Set<AbortController>()
  const lifecycle = createRuntimeLifecycle({
    ...options,
    restartHelpers,
    onStop() {
      cancelCaptures()
      guideRawDictation.reset()
    },
  })
  const { getRuntime } = lifecycle

  const getRunning = () => {
    const runtime = getRuntime()
    return runtime?.isRunning() ? runtime : null
  }
  const isHotkeyActive = () => getRuntime()?.isHotkeyActive() ?? false
  const getHotkeyHealth = () => getRuntime()?.getHotkeyHealth() ?? IDLE_HOTKEY_HEALTH

  function requireRunning(): VoiceInputRuntime {
    if (!isSupported) throw new Error('Voice input is only supported on macOS.')
    const runtime = getRunning()
    if (runtime === null) throw new Error('Voice input is not running.')
    return runtime
  }

  function assertAlive(): void {
    if (lifecycle.isDestroyed()) throw new Error('Voice input system is destroyed.')
  }

  /** The coordinator has rules of its own about when a page may listen for keys. */
  function requireHotkeyCoordinator() {
    const runtime = getRunning()
    if (runtime !== null) return runtime.hotkeyCoordinator
    const { status, running } = getHotkeyHealth()
    const isGranted = permission.getSnapshot().entries.accessibility.reading === 'granted'
    const code = evaluateShortcutCaptureReadiness({
      isSupported,
      isSystemRunning: false,
      platformPermission: isGranted ? 'ready' : 'permission_required',
      listenerStatus: status,
      isListenerRunning: running,
    })
    throw new ShortcutCaptureError(code ?? 'listener_not_ready')
  }

  function cancelCaptures(): void {
    for (const capture of [...captures]) capture.abort()
    captures.clear()
  }

  async function restartTextHelper(): Promise<void> {
    await textWorkflow.close()
    getRunning()?.orchestrator.syncTextObservation()
  }

  function restartHelpers(
    names: readonly VoiceInputHelperName[],
    { keepListener = false, explicitPermissionRequest = false },
  ): void {
    const runtime = getRunning()
    if (runtime === null) return
    if (names.includes('fn-listener') && !keepListener && isHotkeyActive()) runtime.hotkeyCoordinator.restart()
    if (names.includes('text-interaction')) void restartTextHelper()
    if (names.includes('ring-ble-worker')) ring.restart({ probesPermission: explicitPermissionRequest })
  }

  async function applyCommitted(committed: VoiceInputSettingsSnapshot): Promise<void> {
    if (lifecycle.isDestroyed()) return
    const runtime = getRunning()
    if (runtime !== null) runtime.applySettings(committed)
    else if (committed.enabled) await lifecycle.start()
    if (!lifecycle.isDestroyed()) {
      options.broadcast(platformChannels.voiceInput.settingsChanged, cloneVoiceInputSettingsSnapshot(committed))
    }
  }

  function openMainChat(sessionId: string | undefined): void {
    getRuntime()?.orchestrator.command({ type: 'open_main_chat', sessionId })
    options.openMainChat(sessionId)
  }

  return {
    start: lifecycle.start,
    stop: lifecycle.stop,
    destroy: lifecycle.destroy,
    async bootstrap() {
      const { enabled } = await settings.get()
      if (!isSupported) return
      try {
        if (enabled) await lifecycle.start()
      } finally {
        if (!isHotkeyActive()) options.restoreOrphanedFnActionLease()
      }
    },
    isRunning: () => getRunning() !== null,
    getSession: () => getRuntime()?.orchestrator ?? null,
    syncLabsFeatures() {
      const applied = settings.get().then((current) => getRunning()?.applySettings(current))
      Promise.all([applied, ring.sync()]).catch((error: unknown) =>
        log.warn('voice-input', 'Labs features sync failed', { error: String(error), ...describeRingFailure(error) }),
      )
    },
    restartHelpers: (names) => restartHelpers(names, { explicitPermissionRequest: true }),
    async getDiagnostics() {
      const current = await settings.get()
      const runtime = getRunning()
      const health = runtime === null ? getHotkeyHealth() : await runtime.hotkeyCoordinator.probeHealth()
      const session = getRuntime()?.orchestrator.getState()
      return {
        runtimeFailure: lifecycle.getFailure(),
        supportStatus: isSupported ? 'supported' : 'unsupported_platform',
        nativeListenerStatus: session?.diagnostics.nativeListenerStatus ?? health.status,
        secureInput: health.secureInput,
        fnSystemSuppression: health.fnSystemSuppression,
        helperBinaryPath: health.helperBinaryPath ?? options.resolveListenerPath(),
        nativeListenerRunning: health.running,
        providerReadiness: { stt: options.getSttProviderReadiness(current) },
        ...(health.tapTier !== null && { tapTier: health.tapTier }),
      }
    },
    getSubprocessHealth: () =>
      summarizeVoiceInputSubprocessHealth({
        supported: isSupported,
        running: getRunning() !== null,
        runtimeFailure: lifecycle.getFailure(),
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
      const stopping = patch.enabled === false ? lifecycle.stop() : undefined
      return settings.update(patch, {
        onOptimisticDisable: (current) => getRunning()?.applySettings(current),
        waitBeforeApply: stopping,
        onCommitted: applyCommitted,
      })
    },
    async captureActivationShortcut(page, slot = 'dictation', captureOptions) {
      const coordinator = requireHotkeyCoordinator()
      const capture = new AbortController()
      captures.add(capture)
      try {
        return await coordinator.captureShortcut(slot, page, capture.signal, captureOptions)
      } finally {
        captures.delete(capture)
      }
    },
    cancelActivationShortcutCapture: cancelCaptures,
    startShortcutProbe: (page) => requireHotkeyCoordinator().startShortcutProbe(page),
    stopShortcutProbe: () => getRuntime()?.hotkeyCoordinator.stopShortcutProbe(),
    retryHotkeyListener() {
      if (isHotkeyActive()) getRuntime()?.hotkeyCoordinator.restart()
    },
    setGuideRawDictation: guideRawDictation.set,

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
      await history.historyDelete(id)
      getRuntime()?.orchestrator.dismissRetryableErrorIfMatching(id)
    },
    async clearHistory() {
      assertAlive()
      await history.historyClear()
      getRuntime()?.orchestrator.dismissRetryableErrorIfMatching()
    },

    getRingSnapshot: ring.getSnapshot,
    async executeRingCommand(command) {
      return isSupported ? ring.executeCommand(command) : { ok: false, code: 'RING_BLUETOOTH_UNSUPPORTED' }
    },
    isFlashingRing: ring.isFlashing,
    whenRingSettled: ring.sync,

    dispatchCommand: (command) =>
      routeCommand(command, {
        windows: getRuntime()?.windows,
        tellSession: (sessionCommand) => requireRunning().orchestrator.command(sessionCommand),
        openMainChat,
        publishSnapshot: () => getRuntime()?.publishSnapshot(),
      }),
    async copyText(text) {
      await lifecycle.awaitShutdown()
      assertAlive()
      await textWorkflow.copyText(text)
    },
    async copyResult(version) {
      if (!getRuntime()?.windows.isCurrentPopup(version)) throw new Error(RESULT_GONE)
      const { orchestrator, windows } = requireRunning()
      await orchestrator.copyResult()
      windows.notePopupCopied(version)
    },
    focusResult: () => getRuntime()?.windows.focusInteractiveOverlay() ?? false,
    openVoiceInputChat() {
      const toast = getRunning()?.orchestrator.getState().toast
      if (toast?.kind !== 'server_askai_submitted' && toast?.kind !== 'server_askai_unconfirmed') return false
      openMainChat(toast.action.sessionId)
      return true
    },
  }
}
