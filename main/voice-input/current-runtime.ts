import type { Broadcast } from '#main/ipc/push'
import type { VoiceInputHelperName } from '#main/permission/registry'
import { type BudgetOutcome, withinBudget } from '#shared/async/within-budget'
import { platformChannels } from '#shared/ipc/channels'
import type { HistoryPersistenceState } from '#shared/ipc/voice-input'
import { createInitialVoiceInputState } from '#shared/voice-input-domain/session-state'
import { toVoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import type { LatchCuePlayer } from './capture/latch-cue'
import type { GuideRawDictation } from './guide-raw-dictation'
import type { HistoryStore } from './history/history-store'
import type { OnboardingFacts } from './permission/permission-onboarding'
import type { TextWorkflow } from './ports/text-services'
import type { RingMount } from './ring-mount'
import type { VoiceInputOrchestrator } from './session/voice-input-orchestrator'
import type { VoiceInputSettingsCoordinator } from './settings/settings-coordinator'
import { createVoiceInputRuntime, type VoiceInputRuntime, type VoiceInputSurroundings } from './voice-input-runtime'

const CLOSE_BUDGET_MS = 6000
const HISTORY_FLUSH_BUDGET_MS = 2000
/** An overlay that is lost sooner after a recovery would only be lost again. */
const STABLE_OVERLAY_MS = 60_000

/** Why voice input does not run although the settings want it. */
type RuntimeFailure = 'surface-unavailable' | null

export interface VoiceInputShutdownResult {
  /** How closing the session ended. */
  readonly cleanup: BudgetOutcome<unknown>['kind']
  readonly history: HistoryPersistenceState | { readonly state: 'timed-out' }
}

export interface CurrentRuntimeOptions {
  /** For every runtime. */
  readonly surroundings: VoiceInputSurroundings
  readonly isSupported: boolean
  readonly latchCue: LatchCuePlayer
  readonly textWorkflow: TextWorkflow
  readonly settings: VoiceInputSettingsCoordinator
  readonly history: HistoryStore
  readonly guideRawDictation: GuideRawDictation
  readonly ring: RingMount
  readonly broadcast: Broadcast
}

/** Owns the runtime, of which there is at most one. Calls during a start or stop wait for it. */
export interface CurrentRuntime {
  /** Also while it starts. */
  get(): VoiceInputRuntime | null
  getRunning(): VoiceInputRuntime | null
  getFailure(): RuntimeFailure
  isDestroyed(): boolean
  start(): Promise<void>
  stop(): Promise<VoiceInputShutdownResult>
  /** The final stop. Every call returns the same result. */
  destroy(): Promise<VoiceInputShutdownResult>
  /** Ends with the shutdown that is in progress, if any, however that ends. */
  awaitShutdown(): Promise<void>
  restartHelpers(names: readonly VoiceInputHelperName[], options: HelperRestartOptions): void
}

interface HelperRestartOptions {
  /** Leaves a key listener alone that works or is starting. */
  readonly keepListener?: boolean
  /** The user has asked for the permission that the helpers need. */
  readonly explicitPermissionRequest?: boolean
}

export function createCurrentRuntime(options: CurrentRuntimeOptions): CurrentRuntime {
  const { surroundings, settings, history, textWorkflow, ring, latchCue } = options
  const { log, dictationLimit } = surroundings
  /** Sessions that were stopped while the main chat still answers their questions. */
  const deactivated = new Set<VoiceInputOrchestrator>()
  let runtime: VoiceInputRuntime | null = null
  let failure: RuntimeFailure = null
  /** Identifies the current runtime from the start; aborted by its stop. */
  let lifecycle: AbortController | null = null
  let starting: Promise<void> | null = null
  let shutdown: Promise<VoiceInputShutdownResult> | null = null
  let destruction: Promise<VoiceInputShutdownResult> | null = null
  let isDestroyed = false
  let recoveredAtMs = Number.NEGATIVE_INFINITY

  const getRunning = () => (runtime?.isRunning() ? runtime : null)
  const readToken = () => surroundings.getToken().catch(() => null)
  const publish = (snapshot: VoiceInputSnapshot) =>
    options.broadcast(platformChannels.voiceInput.snapshot, { ...snapshot, runtimeFailure: failure })
  const publishIdle = () =>
    publish(toVoiceInputSnapshot(createInitialVoiceInputState(Date.now()), 0, history.getHistoryRevision()))

  const unsubscribeHistory = history.subscribeHistoryRevision(() => {
    if (runtime === null) publishIdle()
  })

  async function getOnboardingFacts(): Promise<OnboardingFacts> {
    const [{ enabled, guideCompleted }, token, entries] = await Promise.all([
      settings.get(),
      readToken(),
      history.historyGetSnapshot().then(
        (snapshot) => snapshot.entries,
        () => [],
      ),
    ])
    return { enabled, guideCompleted, authenticated: token !== null, historyEntryCount: entries.length }
  }

  /** A flash delays the ring's end and its next start, but not the keyboard's. */
  async function setRingSession(session: VoiceInputOrchestrator | null): Promise<void> {
    const settled = ring.setSession(session)
    if (!ring.isFlashing()) return settled
    settled.catch(() => log.warn('voice-input', 'Ring service could not be attached'))
  }

  async function startRuntime({ signal }: AbortController, isRecovery: boolean): Promise<void> {
    const [firstSettings, token] = await Promise.all([settings.get(), readToken()])
    if (signal.aborted) return
    const started = createVoiceInputRuntime(surroundings, {
      signal,
      firstSettings,
      isSignedIn: token !== null,
      readSettings: settings.get,
      getOnboardingFacts,
      restartHelpers,
      publish(snapshot) {
        // A runtime publishes only once its windows exist.
        failure = null
        publish(snapshot)
      },
      onOverlayLost: recoverFromOverlayLoss,
    })
    runtime = started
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

  /** @param isRecovery whether the user is told that voice input was interrupted */
  async function beginStart(isRecovery: boolean): Promise<void> {
    if (isDestroyed || !options.isSupported) return
    if (lifecycle !== null) {
      await starting
      return
    }
    const own = new AbortController()
    lifecycle = own
    starting = awaitShutdown()
      .then(() => (own.signal.aborted ? undefined : startRuntime(own, isRecovery)))
      .catch(async (error: unknown) => {
        // The stop has already torn down what was created.
        if (own.signal.aborted) return
        await end('surface-unavailable')
        throw error
      })
    await starting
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
    const stopped = runtime
    runtime = null
    latchCue.stop()
    dictationLimit.reset()
    stopped?.windows.hide()
    stopped?.dispose()
    const closing = Promise.all([closeSession(stopped?.orchestrator), setRingSession(null)])
    stopped?.cancelShortcutCaptures()
    options.guideRawDictation.reset()
    stopped?.hotkeyCoordinator.dispose()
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

  function closeSession(orchestrator: VoiceInputOrchestrator | undefined): Promise<void> {
    if (orchestrator === undefined) return textWorkflow.close()
    if (isDestroyed) return orchestrator.destroy()
    deactivated.add(orchestrator)
    void orchestrator.awaitAcceptedStreams().finally(() => deactivated.delete(orchestrator))
    return orchestrator.deactivate()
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

  async function restartTextHelper(): Promise<void> {
    await textWorkflow.close()
    getRunning()?.orchestrator.syncTextObservation()
  }

  function restartHelpers(
    names: readonly VoiceInputHelperName[],
    { keepListener = false, explicitPermissionRequest = false }: HelperRestartOptions,
  ): void {
    const running = getRunning()
    if (running === null) return
    if (names.includes('fn-listener') && !keepListener && running.isHotkeyActive()) running.hotkeyCoordinator.restart()
    if (names.includes('text-interaction')) void restartTextHelper()
    if (names.includes('ring-ble-worker')) ring.restart({ probesPermission: explicitPermissionRequest })
  }

  return {
    get: () => runtime,
    getRunning,
    getFailure: () => failure,
    isDestroyed: () => isDestroyed,
    start: () => beginStart(false),
    stop: () => stopFor(null),
    destroy() {
      destruction ??= endForGood()
      return destruction
    },
    awaitShutdown,
    restartHelpers,
  }
}
