import { API_CODE } from '#shared/backend-api/codes'
import type { Off } from '#shared/state/disposables'
import { createEffectLoop } from '#shared/state/effect-loop'
import { createKeyedTimers } from '#shared/state/keyed-timers'
import { getSettledTranscriptText } from '#shared/voice-input-domain/history-context'
import type { VoiceInputEffect } from '#shared/voice-input-domain/session-effects'
import type { VoiceInputEvent, VoiceInputTimerId } from '#shared/voice-input-domain/session-events'
import { voiceInputReducer } from '#shared/voice-input-domain/session-reducer'
import { isRecordingLike } from '#shared/voice-input-domain/session-selectors'
import { createInitialVoiceInputState, type VoiceInputState } from '#shared/voice-input-domain/session-state'
import {
  DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT,
  type RuntimeVoiceInputSettings,
  resolveRuntimeVoiceInputSettings,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import { toVoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import type { HotkeyCoordinator } from '../ports/key-services'
import type {
  AudioRecorderEvent,
  AudioSourceKind,
  MicrophoneRecorder,
  VoiceInputAudioSource,
} from '../ports/recording-services'
import type { PlacementActivity } from '../ports/text-services'
import type { SpokenPlace } from '../text/own-texts'
import { createAssistantRequests } from './assistant-requests'
import { projectHotkeyDesiredState, projectTextObservation } from './desired-configuration'
import { createFailedTakes } from './failed-takes'
import { createFinishingPress } from './finishing-press'
import { createHistoryRecorder, type FrontmostApp, type TakeOrigin } from './history-recorder'
import type { VoiceInputOrchestratorOptions } from './orchestrator-options'
import { createPlacementWatch } from './placement-watch'
import { runEffect } from './run-effect'
import { createSelectionCapture } from './selection-capture'
import { DEBUG_ONLY_COMMANDS, runSessionCommand, type VoiceInputSessionCommand } from './session-commands'
import type { SessionContext } from './session-context'
import { createSessionInputs, type SessionInputs } from './session-inputs'
import { createTakeControl } from './take-control'
import { createTakeTiming } from './take-timing'
import { createTextInsertion } from './text-insertion'
import { createTranscriptionConfigs } from './transcription-config'
import { createWaitingTakes } from './waiting-takes'

/** The voice session of the running application: it alone holds the state, and every input goes through it. */
export interface VoiceInputOrchestrator extends SessionInputs {
  getState(): VoiceInputState
  getSnapshot(): VoiceInputSnapshot
  /** The listener is called at once, and then after every event. */
  subscribe(listener: (snapshot: VoiceInputSnapshot) => void): Off
  dispatch(event: VoiceInputEvent): void
  command(command: VoiceInputSessionCommand): void
  cancel(): void
  /** Rejects when no card is open or the clipboard did not take the text. */
  copyResult(): Promise<void>
  /** Closes the error whose history entry was retried or deleted elsewhere; without an id, any. */
  dismissRetryableErrorIfMatching(entryId?: string): void

  isAuthenticated(): boolean
  isInactive(): boolean
  applySettings(settings: VoiceInputSettingsSnapshot | RuntimeVoiceInputSettings): void
  setAuthenticated(isAuthenticated: boolean): void
  /** What another account has said is neither typed nor offered to the one that is signed in now. */
  endForeignSession(): void
  setTextObservationAllowed(isAllowed: boolean): void
  setHotkeyPermissionAllowed(isAllowed: boolean): void
  setFrontmostApp(name: string, bundleId?: string): void
  setPopupPlacementObservationActive(sessionId: string, activity: PlacementActivity): void
  /** Tells the text helper again what to watch; needed after it was restarted. */
  syncTextObservation(): void

  attachHotkeyCoordinator(coordinator: HotkeyCoordinator): void
  attachAudioRecorder(recorder: MicrophoneRecorder): void
  handleAudioRecorderEvent(event: AudioRecorderEvent): void
  attachRingAudioSource(source: VoiceInputAudioSource): void
  detachRingAudioSource(): void
  forwardAudioChunk(base64: string, sourceKind: AudioSourceKind, sessionId: string, captureReady?: boolean): void
  markRingLongPress(): void
  markRingFinishSignal(monotonicMs: number): void
  /** A failure without a session id never ends a session that is not the ring's. */
  handleRingCaptureFailure(sessionId: string | undefined, code: string, message: string): void
  /** The ring is no longer ours. What it has heard is transcribed. */
  endRingTake(): void

  /** Ends the session; questions that the main chat has accepted go on. */
  deactivate(): Promise<void>
  awaitAcceptedStreams(): Promise<void>
  /** Ends everything. */
  destroy(): Promise<void>
}

interface ReceivedEvent {
  readonly event: VoiceInputEvent
  readonly receivedAtMs: number
}

export function createVoiceInputOrchestrator(options: VoiceInputOrchestratorOptions): VoiceInputOrchestrator {
  const { history, textWorkflow, log, ringStreamingAsrEnabled = true } = options
  const { now = Date.now, monotonicNow = () => performance.now() } = options
  const getOverlayWindowIds = () => options.getOverlayWindowIds?.() ?? []

  const listeners = new Set<(snapshot: VoiceInputSnapshot) => void>()
  const timers = createKeyedTimers<VoiceInputTimerId>()
  let settings = resolveRuntimeVoiceInputSettings(DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT)
  let isAuthenticated = options.authenticated ?? true
  let isTextObservationAllowed = true
  let isHotkeyPermissionAllowed = true
  let hotkeyCoordinator: HotkeyCoordinator | null = null
  let frontmostApp: FrontmostApp = {}
  /** The account that spoke the current take. */
  let owner: string | undefined
  /** Where the current take's words go. */
  let place: SpokenPlace | null = null
  /** The same, if it is known before the take is stopped. */
  let earlyPlace: SpokenPlace | null = null
  let historyRevision = history.getHistoryRevision()
  let sessionDisplayId: number | null = null
  let busyFeedbackVersion = 0
  let dispatchDepth = 0
  let isInactive = false
  let destruction: Promise<void> | null = null

  const loop = createEffectLoop<VoiceInputState, ReceivedEvent, VoiceInputEffect>({
    initial: createInitialVoiceInputState(now()),
    reduce: (state, { event }) => voiceInputReducer(state, event),
    onTransition({ event: { event, receivedAtMs }, previous, state, effects }) {
      const fallbackSelectedText = selection.getSettledSelectedText()
      const isRecorded = historyRecorder.record(previous, state, event, { ...getOrigin(), fallbackSelectedText })
      failedTakes.follow(previous, state, event, isRecorded)
      if (startsTake(effects)) {
        sessionDisplayId = options.getSessionDisplayId?.() ?? null
        owner = history.getOwner() ?? undefined
        earlyPlace = null
      } else if (state.sessionId === null) sessionDisplayId = null
      if (isRecordingLike(previous.session.kind) && state.session.kind === 'idle') {
        // Unless it was kept for a retry, this log line is the only trace of such a take.
        log.info('voice-input', 'take discarded', { event: event.type, sessionKind: previous.session.kind })
      }
      // Who has held the keys for long may not notice that the microphone stays on, and go on to something else.
      if (event.type === 'HANDS_FREE_BEGAN') earlyPlace = markPlace(null)
      if (state.session.kind === 'transcribing' && previous.session.kind !== 'transcribing') {
        place = earlyPlace ?? markPlace(null)
        earlyPlace = null
      }
      timing.recordResult(previous, state, event, receivedAtMs)
      const isSelectionDone = state.session.kind === 'recoverable_result' || state.session.kind === 'submitting'
      if (isSelectionDone) void selection.release()
    },
    run(effect, { event: { event, receivedAtMs }, effects }) {
      const activationTimestamp = 'activationTimestamp' in event ? event.activationTimestamp : undefined
      runEffect(effect, { effects, receivedAtMs, activationTimestamp }, context, runners)
    },
  })

  function dispatch(event: VoiceInputEvent): void {
    if (isInactive) return
    if (event.type === 'WORKFLOW_FAILED') log.warn('voice-input', 'workflow failed', { code: event.code })
    dispatchDepth += 1
    try {
      loop.dispatch({ event, receivedAtMs: monotonicNow() })
    } finally {
      dispatchDepth -= 1
    }
  }

  const context: SessionContext = {
    getState: loop.getState,
    dispatch,
    isInactive: () => isInactive,
    getSettings: () => settings,
    isOnline: () => options.isOnline?.() ?? true,
    now,
    monotonicNow,
    logInfo: (message, data) => log.info('voice-input', message, data),
  }

  const timing = createTakeTiming(context)
  const historyRecorder = createHistoryRecorder(history)
  const selection = createSelectionCapture(context, textWorkflow, options.placementTracker)
  const insertion = createTextInsertion(context, {
    textWorkflow,
    selection,
    ownFocusIsTextInput: options.ownFocusIsTextInput,
    insertOwnText: async (words) => (place && (await options.insertOwnText?.(words, place))) ?? null,
  })
  const placement = createPlacementWatch(context, options.placementTracker, getOverlayWindowIds)
  const assistant = createAssistantRequests(context, {
    ...options,
    access: options,
    selection,
  })
  const configs = createTranscriptionConfigs(context, {
    ...options,
    access: options,
    ringStreamingAsrEnabled,
  })
  const failedTakes = createFailedTakes(context, {
    ...options,
    configs,
    selection,
    getOrigin,
    getSpokenAudio: (sessionId) => take.workflow.getSpokenAudio(sessionId),
  })
  const take = createTakeControl(context, {
    ...options,
    ringStreamingAsrEnabled,
    configs,
    timing,
    selection,
    insertion,
    failedTakes,
  })
  const inputs = createSessionInputs(context, { take, isAuthenticated: () => isAuthenticated, setFrontmostApp })
  const waitingTakes = createWaitingTakes(context, {
    ...options,
    inputs,
    collectFinalRecording: !ringStreamingAsrEnabled,
    findSource(kind) {
      const isAllowed = isAuthenticated && !isInactive && (kind === 'ring' || options.micGate.isGranted())
      return isAllowed ? take.findSource(kind) : null
    },
    claim: take.claim,
    getFrontmostApp: () => frontmostApp,
    setFrontmostApp(app) {
      frontmostApp = app
    },
    markPlace() {
      const marked = markPlace(place)
      return () => {
        earlyPlace = marked
      }
    },
  })
  const readFinishingPress = createFinishingPress(() => loop.getState().session.kind === 'thinking')
  const runners = {
    timers,
    take,
    failedTakes,
    selection,
    insertion,
    assistant,
    placement,
    showBusy() {
      busyFeedbackVersion += 1
    },
    copyResult,
    openPermissionAccess: options.openPermissionAccess,
    playLatchCue: options.playLatchCue,
  }

  loop.subscribe(({ event: { event, receivedAtMs }, previous, effects }) => {
    const state = loop.getState()
    if (previous.session.kind === 'transcribing' && state.session.kind !== 'transcribing') {
      const text = getSettledTranscriptText(previous, state, event)
      insertion.finishHeldTrace(text === null ? 'failure' : text.trim() === '' ? 'skipped' : 'success')
    }
    if (isRecordingLike(state.session.kind)) take.workflow.syncPolishLevel(configs.resolvePolishLevel())
    if (event.type === 'SYSTEM_DEACTIVATING' || event.type === 'APP_QUITTING') waitingTakes.end()
    // Nobody is there any more to let go of the keys.
    if (event.type === 'USER_LEFT') waitingTakes.receive({ type: 'shortcut_up', ts: now() })
    // Before a card is shown that the next words would cover.
    waitingTakes.goOn()
    reconcileHotkeyCoordinator()
    publish()
    if (startsTake(effects)) {
      const elapsedMs = monotonicNow() - receivedAtMs
      log.info('voice-input', 'presentation feedback timing', { phase: 'accepted_to_snapshot', elapsedMs })
    }
  })

  const unsubscribeHistory = history.subscribeHistoryRevision((revision, failedOperation) => {
    historyRevision = revision
    if (failedOperation) dispatch({ type: 'HISTORY_PERSISTENCE_FAILED', atMs: now(), operation: failedOperation })
    // An event that writes history publishes once it is done.
    else if (dispatchDepth === 0) publish()
  })

  function getSnapshot(): VoiceInputSnapshot {
    const snapshot = toVoiceInputSnapshot(loop.getState(), take.workflow.getAudioLevel(), historyRevision)
    return { ...snapshot, sessionDisplayId, hud: { ...snapshot.hud, busyFeedbackVersion } }
  }

  function publish(): void {
    if (isInactive || listeners.size === 0) return
    const snapshot = getSnapshot()
    for (const listener of [...listeners]) listener(snapshot)
  }

  function getOrigin(): TakeOrigin {
    return { ...frontmostApp, ...(owner !== undefined && { owner }) }
  }

  function markPlace(awaited: SpokenPlace | null): SpokenPlace | null {
    return options.markPlace?.(awaited) ?? null
  }

  function setFrontmostApp(name: string, bundleId?: string): void {
    frontmostApp = { app: name, bundleId }
  }

  function reconcileHotkeyCoordinator(): void {
    const isActive = !isInactive && isAuthenticated && settings.enabled
    hotkeyCoordinator?.reconcile(
      projectHotkeyDesiredState(loop.getState(), settings, isActive, isHotkeyPermissionAllowed),
    )
  }

  /** Without a word, the capsule would vanish while somebody speaks. */
  function endSignedOut(): void {
    const isIdle = loop.getState().session.kind === 'idle'
    dispatch({ type: 'SYSTEM_DEACTIVATING', atMs: now() })
    if (isIdle) return
    const failure = { code: 'SIGNED_OUT', message: 'Signed out', businessCode: API_CODE.signInExpired }
    dispatch({ type: 'WORKFLOW_FAILED', atMs: now(), ...failure })
  }

  function syncTextObservation(): void {
    const isEnabled = isAuthenticated && !isInactive && isTextObservationAllowed
    textWorkflow.configure(projectTextObservation(settings, isEnabled, getOverlayWindowIds()))
  }

  async function copyResult(): Promise<void> {
    const { session, sessionId } = loop.getState()
    if (session.kind !== 'recoverable_result') throw new Error('No result to copy.')
    const { result } = session
    const report = (type: 'COPY_SUCCEEDED' | 'COPY_FAILED') => {
      const current = loop.getState().session
      const isStillShown = current.kind === 'recoverable_result' && current.result === result
      if (isStillShown) dispatch({ type, atMs: now(), sessionId: sessionId ?? undefined })
    }
    try {
      await textWorkflow.copyText(result.body)
    } catch (error) {
      report('COPY_FAILED')
      throw error
    }
    report('COPY_SUCCEEDED')
  }

  function handleAudioRecorderEvent(event: AudioRecorderEvent): void {
    const { sessionId } = event
    if (event.type === 'audio_chunk') {
      forwardAudioChunk(event.data, 'microphone', event.sessionId, event.captureReady)
      return
    }
    if (waitingTakes.keep(sessionId, () => handleAudioRecorderEvent(event))) return
    if (sessionId === undefined || sessionId !== loop.getState().sessionId) return
    if (event.type === 'error') take.workflow.handleCaptureFailure(sessionId)
    if (event.type === 'permission_error') take.workflow.handleCaptureFailure(sessionId, true)
  }

  function forwardAudioChunk(
    base64: string,
    sourceKind: AudioSourceKind,
    sessionId: string,
    captureReady = true,
  ): void {
    const forward = () => forwardAudioChunk(base64, sourceKind, sessionId, captureReady)
    if (waitingTakes.keep(sessionId, forward, captureReady ? base64 : undefined)) return
    if (sessionId !== loop.getState().sessionId || sourceKind !== take.getOwner()) return
    if (take.workflow.ingestAudioChunk(base64, captureReady)) publish()
  }

  /** Stops all running work and removes all listeners. */
  async function shutDown(): Promise<void> {
    isInactive = true
    const cancellation = take.cancel(false)
    assistant.cancel()
    insertion.abort()
    placement.stop()
    const selectionRelease = selection.release()
    timers.clearAll()
    unsubscribeHistory()
    listeners.clear()
    const isKept = [failedTakes.whenKept(), waitingTakes.whenKept()]
    await Promise.all([cancellation, selectionRelease, textWorkflow.close(), ...isKept])
  }

  return {
    ...inputs,
    handleHotkeyGesture(event) {
      const gesture = readFinishingPress(event)
      if (gesture === null) return
      if (isInactive || !waitingTakes.receive(gesture)) inputs.handleHotkeyGesture(gesture)
    },
    requestRingRecordingStart: waitingTakes.requestRingRecordingStart,
    requestRingRecordingStop: (atMs) => waitingTakes.stopRing(atMs) || inputs.requestRingRecordingStop(atMs),
    getState: loop.getState,
    getSnapshot,
    subscribe(listener) {
      listeners.add(listener)
      listener(getSnapshot())
      return () => listeners.delete(listener)
    },
    dispatch,
    command(command) {
      const isRefused = DEBUG_ONLY_COMMANDS.includes(command.type) && !options.allowDebugCommands
      if (!isInactive && !isRefused) runSessionCommand(command, context, inputs, selection)
    },
    cancel: () => dispatch({ type: 'CANCEL_REQUESTED', atMs: now() }),
    copyResult,
    dismissRetryableErrorIfMatching(entryId) {
      const { session } = loop.getState()
      if (session.kind !== 'retryable_error' || (entryId ?? session.entryId) !== session.entryId) return
      dispatch({ type: 'HUD_ERROR_CLOSE_CLICKED', atMs: now() })
    },

    isAuthenticated: () => isAuthenticated,
    isInactive: () => isInactive,
    applySettings(next) {
      settings = 'askEntryPointsEnabled' in next ? next : resolveRuntimeVoiceInputSettings(next)
      take.selectMicrophone(settings.audioDevice)
      if (!settings.compatibleSelectionRead) selection.revokeCopiedTarget()
      dispatch({
        type: 'SETTINGS_UPDATED',
        atMs: now(),
        assistantEnabled: settings.assistantEnabled,
        selectionAutoTriggerEnabled: settings.selectionAutoTriggerEnabled,
        askEntryPointsEnabled: settings.askEntryPointsEnabled,
        compatibleSelectionRead: settings.compatibleSelectionRead,
        dictationPostProcessLevel: settings.dictationPostProcessLevel,
        dictationShortcut: settings.dictationShortcut,
        assistantShortcut: settings.assistantShortcut,
        activationShortcut: settings.dictationShortcut,
      })
      syncTextObservation()
    },
    setAuthenticated(next) {
      if (isInactive || next === isAuthenticated) return
      isAuthenticated = next
      if (!next) endSignedOut()
      reconcileHotkeyCoordinator()
      syncTextObservation()
      publish()
    },
    endForeignSession() {
      const current = history.getOwner()
      if (current === null || owner === undefined || owner === current) return
      dispatch({ type: 'SYSTEM_DEACTIVATING', atMs: now() })
    },
    setTextObservationAllowed(isAllowed) {
      isTextObservationAllowed = isAllowed
      if (!isAllowed) placement.abandon()
      syncTextObservation()
    },
    setHotkeyPermissionAllowed(isAllowed) {
      if (isAllowed === isHotkeyPermissionAllowed) return
      isHotkeyPermissionAllowed = isAllowed
      reconcileHotkeyCoordinator()
    },
    setFrontmostApp,
    setPopupPlacementObservationActive: placement.setActivity,
    syncTextObservation,

    attachHotkeyCoordinator(coordinator) {
      hotkeyCoordinator = coordinator
      reconcileHotkeyCoordinator()
    },
    attachAudioRecorder(recorder) {
      take.attachMicrophone(recorder)
      take.selectMicrophone(settings.audioDevice)
    },
    handleAudioRecorderEvent,
    attachRingAudioSource: take.attachRing,
    detachRingAudioSource: () => take.attachRing(null),
    forwardAudioChunk,
    markRingLongPress: waitingTakes.markRingLongPress,
    markRingFinishSignal: (monotonicMs) => take.workflow.markRingFinishSignal(monotonicMs),
    handleRingCaptureFailure(sessionId, code, message) {
      const concernsSession = take.getOwner() === 'ring' || loop.getState().session.kind === 'idle'
      if (sessionId !== undefined) {
        const report = () => take.workflow.handleRingCaptureFailure(sessionId, code, message)
        if (waitingTakes.keep(sessionId, report)) waitingTakes.stopRing(now())
        else report()
      } else if (concernsSession) dispatch({ type: 'WORKFLOW_FAILED', atMs: now(), code, message })
      else log.warn('voice-input', 'idle ring failed', { code })
    },
    endRingTake() {
      if (waitingTakes.stopRing(now())) return
      const { sessionId } = loop.getState()
      if (take.getOwner() !== 'ring' || sessionId === null) return
      const hasSpeech = take.workflow.getSpokenAudio(sessionId) !== null
      dispatch({ type: hasSpeech ? 'RECORDING_INTERRUPTED' : 'CANCEL_REQUESTED', atMs: now() })
    },

    deactivate() {
      if (isInactive) return destruction ?? Promise.resolve()
      dispatch({ type: 'SYSTEM_DEACTIVATING', atMs: now() })
      return shutDown()
    },
    awaitAcceptedStreams: assistant.awaitAcceptedStreams,
    destroy() {
      if (destruction) return destruction
      if (!isInactive) dispatch({ type: 'APP_QUITTING', atMs: now() })
      destruction = Promise.all([shutDown(), assistant.destroy()]).then(() => {})
      return destruction
    },
  }
}

function startsTake(effects: readonly VoiceInputEffect[]): boolean {
  return effects.some(({ type }) => type === 'start_recording')
}
