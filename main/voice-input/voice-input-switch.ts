import type { WebContents } from 'electron'
import type { Broadcast } from '#main/ipc/push'
import type { MainLogger } from '#main/lib/logger'
import {
  summarizeVoiceInputSubprocessHealth,
  type VoiceInputSubprocessHealth,
} from '#main/native-helpers/subprocess-health'
import type { PermissionCenter } from '#main/permission/center'
import type { VoiceInputHelperName } from '#main/permission/registry'
import { type BudgetOutcome, withinBudget } from '#shared/async/within-budget'
import { platformChannels } from '#shared/ipc/channels'
import type {
  HistoryPersistenceState,
  HistoryRetryResult,
  VoiceInputDiagnostics,
  VoiceInputHistoryAudio,
  VoiceInputHistorySnapshot,
  VoiceInputSettingsPatch,
} from '#shared/ipc/voice-input'
import type { RingCommand, RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingFleetSnapshot } from '#shared/ring-domain/ring-snapshot'
import { createInitialVoiceInputState } from '#shared/voice-input-domain/session-state'
import type { ShortcutSlotId, VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import {
  cloneVoiceInputSettingsSnapshot,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import { toVoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import type { LatchCuePlayer } from './capture/latch-cue'
import { routeCommand, type VoiceInputSurfaceCommand } from './command-routing'
import type { GuideRawDictation } from './guide-raw-dictation'
import type { HistoryRetryService } from './history/history-retry-service'
import type { HistoryStore } from './history/history-store'
import { ShortcutCaptureError } from './hotkey/shortcut-capture-error'
import { IDLE_HOTKEY_HEALTH, type LiveSession, type LiveSessionOptions } from './live-session'
import type { TextWorkflow } from './ports/text-services'
import { describeRingFailure, type RingMount } from './ring-mount'
import type { VoiceInputOrchestrator } from './session/voice-input-orchestrator'
import type { VoiceInputSettingsCoordinator } from './settings/settings-coordinator'
import type { DictationLimitService } from './speech/dictation-limit-config'
import type { SttConfigSource } from './speech/stt-config'

const CLOSE_BUDGET_MS = 6000
const HISTORY_FLUSH_BUDGET_MS = 2000
/** An overlay that is lost sooner after a recovery would only be lost again. */
const STABLE_OVERLAY_MS = 60_000
const RESULT_GONE = 'Result presentation is no longer available.'

/** Why voice input does not run although the settings want it. */
type RuntimeFailure = 'surface-unavailable' | null

export interface VoiceInputShutdownResult {
  /** How closing the session ended. */
  readonly cleanup: BudgetOutcome<unknown>['kind']
  readonly history: HistoryPersistenceState | { readonly state: 'timed-out' }
}

export interface VoiceInputSystemOptions {
  /** Called at every start. */
  createLiveSession(options: LiveSessionOptions): LiveSession
  readonly isSupported: boolean
  readonly settings: VoiceInputSettingsCoordinator
  readonly history: HistoryStore
  readonly historyRetry: HistoryRetryService
  readonly textWorkflow: TextWorkflow
  readonly latchCue: LatchCuePlayer
  readonly dictationLimit: Pick<DictationLimitService, 'reset'>
  readonly guideRawDictation: GuideRawDictation
  readonly ring: RingMount
  readonly permission: Pick<PermissionCenter, 'getSnapshot'>
  readonly log: MainLogger
  readonly broadcast: Broadcast
  readonly getSttProviderReadiness: SttConfigSource['getSttProviderReadiness']
  /** Null also when it cannot be read. */
  getToken(): Promise<string | null>
  resolveListenerPath(): string | null
  /** Gives the Fn key back to the system when an earlier listener could not. */
  restoreOrphanedFnActionLease(): void
  isRingEnabled(): boolean
  /** Shows this chat of the user, or a new one. */
  openMainChat(sessionId?: string): void
}

/** The voice keyboard, as the rest of the core drives it and as pages reach it. */
export interface VoiceInputSystem {
  /** Starts when the settings say so. */
  bootstrap(): Promise<void>
  /** Does nothing while it runs. Calls during a start or stop wait for it. */
  start(): Promise<void>
  stop(): Promise<VoiceInputShutdownResult>
  /** The final stop. Every call returns the same result. */
  destroy(): Promise<VoiceInputShutdownResult>
  isRunning(): boolean
  /** Also while it starts; null while voice input is off. */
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

/** Switches the voice keyboard on and off, and owns its live session, of which there is at most one. */
export function createVoiceInputSystem(options: VoiceInputSystemOptions): VoiceInputSystem {
  const { isSupported, settings, history, historyRetry, textWorkflow, latchCue, ring, permission, log } = options
  /** Sessions that were stopped while the main chat still answers their questions. */
  const deactivated = new Set<VoiceInputOrchestrator>()
  let live: LiveSession | null = null
  let failure: RuntimeFailure = null
  /** Identifies the live session from the start; aborted by its stop. */
  let lifecycle: AbortController | null = null
  let starting: Promise<void> | null = null
  let shutdown: Promise<VoiceInputShutdownResult> | null = null
  let destruction: Promise<VoiceInputShutdownResult> | null = null
  let isDestroyed = false
  let recoveredAtMs = Number.NEGATIVE_INFINITY

  const getRunning = () => (live?.isRunning() ? live : null)
  const isHotkeyActive = () => live?.isHotkeyActive() ?? false
  const getHotkeyHealth = () => live?.getHotkeyHealth() ?? IDLE_HOTKEY_HEALTH
  const publish = (snapshot: VoiceInputSnapshot) =>
    options.broadcast(platformChannels.voiceInput.snapshot, { ...snapshot, runtimeFailure: failure })
  const publishIdle = () =>
    publish(toVoiceInputSnapshot(createInitialVoiceInputState(Date.now()), 0, history.getHistoryRevision()))

  const unsubscribeHistory = history.subscribeHistoryRevision(() => {
    if (live === null) publishIdle()
  })

  /** A flash delays the ring's end and its next start, but not the keyboard's. */
  async function setRingSession(session: VoiceInputOrchestrator | null): Promise<void> {
    const settled = ring.setSession(session)
    if (!ring.isFlashing()) return settled
    settled.catch(() => log.warn('voice-input', 'Ring service could not be attached'))
  }

  /** @param isRecovery whether the user is told that voice input was interrupted */
  async function beginStart(isRecovery: boolean): Promise<void> {
    if (isDestroyed || !isSupported) return
    if (lifecycle !== null) {
      await starting
      return
    }
    const own = new AbortController()
    lifecycle = own
    starting = awaitShutdown()
      .then(() => (own.signal.aborted ? undefined : startSession(own, isRecovery)))
      .catch(async (error: unknown) => {
        // The stop has already torn down what was created.
        if (own.signal.aborted) return
        await end('surface-unavailable')
        throw error
      })
    await starting
  }

  async function startSession({ signal }: AbortController, isRecovery: boolean): Promise<void> {
    const [firstSettings, token] = await Promise.all([settings.get(), options.getToken()])
    if (signal.aborted) return
    const started = options.createLiveSession({
      signal,
      firstSettings,
      isSignedIn: token !== null,
      publish(snapshot) {
        // A session publishes only once its windows exist.
        failure = null
        publish(snapshot)
      },
      onOverlayLost: recoverFromOverlayLoss,
    })
    live = started
    await started.start()
    if (signal.aborted) return
    await setRingSession(started.orchestrator)
    if (signal.aborted) return
    if (isRecovery) {
      started.orchestrator.dispatch({
        type: 'WORKFLOW_FAILED',
        atMs: Date.now(),
        code: 'VOICE_INPUT_SURFACE_FAILED',
        message: 'Voice input was interrupted by an overlay failure.',
      })
    }
    log.info('voice-input', 'System started')
  }

  function recoverFromOverlayLoss(): void {
    void end('surface-unavailable')
    const nowMs = performance.now()
    if (nowMs - recoveredAtMs < STABLE_OVERLAY_MS) return
    recoveredAtMs = nowMs
    beginStart(true).catch(() => log.warn('voice-input', 'Overlay recovery failed; waiting for explicit enable'))
  }

  /** Like `stop`, for an unrequested stop. */
  async function end(reason: RuntimeFailure): Promise<void> {
    try {
      await stopFor(reason)
    } catch (error) {
      log.warn('voice-input', 'Voice input did not stop cleanly', { error: String(error) })
    }
  }

  function stopFor(reason: RuntimeFailure): Promise<VoiceInputShutdownResult> {
    failure = reason
    lifecycle?.abort()
    lifecycle = null
    shutdown ??= shutDown().finally(() => {
      shutdown = null
    })
    return shutdown
  }

  async function shutDown(): Promise<VoiceInputShutdownResult> {
    const stopped = live
    live = null
    latchCue.stop()
    options.dictationLimit.reset()
    if (stopped !== null && !isDestroyed) keepWhileAnswering(stopped.orchestrator)
    const sessionClosed = stopped?.close({ isFinal: isDestroyed }) ?? textWorkflow.close()
    const closing = Promise.all([sessionClosed, setRingSession(null)])
    options.guideRawDictation.reset()
    if (!isDestroyed) publishIdle()

    const { kind: cleanup } = await withinBudget(closing, CLOSE_BUDGET_MS)
    // Only now, since the session may have had to end its take.
    stopped?.audioRecorder.stop()
    try {
      const flush = await withinBudget(history.historyFlush(), HISTORY_FLUSH_BUDGET_MS)
      if (flush.kind === 'failed') throw flush.error
      return { cleanup, history: flush.kind === 'completed' ? flush.value : { state: 'timed-out' } }
    } finally {
      stopped?.windows.destroy()
    }
  }

  function keepWhileAnswering(session: VoiceInputOrchestrator): void {
    deactivated.add(session)
    void session.awaitAcceptedStreams().finally(() => deactivated.delete(session))
  }

  async function awaitShutdown(): Promise<void> {
    await shutdown?.catch(() => {})
  }

  async function endForGood(): Promise<VoiceInputShutdownResult> {
    isDestroyed = true
    unsubscribeHistory()
    const stopping = stopFor(null)
    await Promise.allSettled([stopping, ...[...deactivated].map((session) => session.destroy())])
    deactivated.clear()
    await Promise.allSettled([textWorkflow.close(), latchCue.dispose()])
    return stopping
  }

  function requireRunning(): LiveSession {
    if (!isSupported) throw new Error('Voice input is only supported on macOS.')
    const running = getRunning()
    if (running === null) throw new Error('Voice input is not running.')
    return running
  }

  function requireRunningForKeys(): LiveSession {
    const running = getRunning()
    if (running !== null) return running
    throw new ShortcutCaptureError(isSupported ? 'voice_input_disabled' : 'unsupported_platform')
  }

  function assertAlive(): void {
    if (isDestroyed) throw new Error('Voice input system is destroyed.')
  }

  async function applyCommitted(committed: VoiceInputSettingsSnapshot): Promise<void> {
    if (isDestroyed) return
    const running = getRunning()
    if (running !== null) running.applySettings(committed)
    else if (committed.enabled) await beginStart(false)
    if (!isDestroyed) {
      options.broadcast(platformChannels.voiceInput.settingsChanged, cloneVoiceInputSettingsSnapshot(committed))
    }
  }

  function openMainChat(sessionId: string | undefined): void {
    live?.orchestrator.command({ type: 'open_main_chat', sessionId })
    options.openMainChat(sessionId)
  }

  return {
    async bootstrap() {
      const { enabled } = await settings.get()
      if (!isSupported) return
      try {
        if (enabled) await beginStart(false)
      } finally {
        if (!isHotkeyActive()) options.restoreOrphanedFnActionLease()
      }
    },
    start: () => beginStart(false),
    stop: () => stopFor(null),
    destroy() {
      destruction ??= endForGood()
      return destruction
    },
    isRunning: () => getRunning() !== null,
    getSession: () => live?.orchestrator ?? null,
    syncLabsFeatures() {
      const applied = settings.get().then((latest) => getRunning()?.applySettings(latest))
      Promise.all([applied, ring.sync()]).catch((error: unknown) =>
        log.warn('voice-input', 'Labs features sync failed', { error: String(error), ...describeRingFailure(error) }),
      )
    },
    restartHelpers: (names) => getRunning()?.restartHelpers(names, { isPermissionRequested: true }),
    async getDiagnostics() {
      const configured = await settings.get()
      const running = getRunning()
      const health = running === null ? getHotkeyHealth() : await running.hotkeyCoordinator.probeHealth()
      const session = live?.orchestrator.getState()
      return {
        runtimeFailure: failure,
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
    getSubprocessHealth: () =>
      summarizeVoiceInputSubprocessHealth({
        supported: isSupported,
        running: getRunning() !== null,
        runtimeFailure: failure,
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
      const stopping = patch.enabled === false ? stopFor(null) : undefined
      return settings.update(patch, {
        onOptimisticDisable: (changed) => getRunning()?.applySettings(changed),
        waitBeforeApply: stopping,
        onCommitted: applyCommitted,
      })
    },
    async captureActivationShortcut(page, slot = 'dictation', captureOptions) {
      return requireRunningForKeys().captureShortcut(page, slot, captureOptions)
    },
    cancelActivationShortcutCapture: () => live?.cancelShortcutCaptures(),
    startShortcutProbe: (page) => requireRunningForKeys().hotkeyCoordinator.startShortcutProbe(page),
    stopShortcutProbe: () => live?.hotkeyCoordinator.stopShortcutProbe(),
    retryHotkeyListener() {
      if (isHotkeyActive()) live?.hotkeyCoordinator.restart()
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
      await history.historyDelete(id)
      live?.orchestrator.dismissRetryableErrorIfMatching(id)
    },
    async clearHistory() {
      assertAlive()
      await history.historyClear()
      live?.orchestrator.dismissRetryableErrorIfMatching()
    },

    getRingSnapshot: ring.getSnapshot,
    async executeRingCommand(command) {
      return isSupported ? ring.executeCommand(command) : { ok: false, code: 'RING_BLUETOOTH_UNSUPPORTED' }
    },
    isFlashingRing: ring.isFlashing,
    whenRingSettled: ring.sync,

    dispatchCommand: (command) =>
      routeCommand(command, {
        windows: live?.windows,
        tellSession: (sessionCommand) => requireRunning().orchestrator.command(sessionCommand),
        openMainChat,
        publishSnapshot: () => live?.publishSnapshot(),
      }),
    async copyText(text) {
      await awaitShutdown()
      assertAlive()
      await textWorkflow.copyText(text)
    },
    async copyResult(version) {
      if (!live?.windows.isCurrentPopup(version)) throw new Error(RESULT_GONE)
      const { orchestrator, windows } = requireRunning()
      await orchestrator.copyResult()
      windows.notePopupCopied(version)
    },
    focusResult: () => live?.windows.focusInteractiveOverlay() ?? false,
    openVoiceInputChat() {
      const toast = getRunning()?.orchestrator.getState().toast
      if (toast?.kind !== 'server_askai_submitted' && toast?.kind !== 'server_askai_unconfirmed') return false
      openMainChat(toast.action.sessionId)
      return true
    },
  }
}
