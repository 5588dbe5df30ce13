/*
 * Connects the pure reducer to the real world. Calls from outside, system events, timers and the
 * listener process all become events for one effect loop, and `runEffect` carries out the effects
 * that come back. What cannot be kept in the state is held here: timers, open status queries, and
 * the caller behind each page request, found through the event object that stands for it.
 * Dispatching must leave the outcome of a probe request ready on return, since
 * `startShortcutProbe` answers synchronously.
 */
import type { BrowserWindow, WebContents } from 'electron'
import type { MainLogger } from '#main/lib/logger'
import type { DesktopBreadcrumb } from '#main/lib/reporter'
import type { ShortcutCaptureEvent, ShortcutProbeEvent } from '#shared/ipc/voice-input'
import { createDisposables } from '#shared/state/disposables'
import { createEffectLoop } from '#shared/state/effect-loop'
import { createKeyedTimers } from '#shared/state/keyed-timers'
import type { ShortcutSlotId, VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import type { HotkeyCoordinator } from '../ports/key-services'
import {
  createInitialHotkeyCoordinatorState,
  type HotkeyCoordinatorEffect,
  type HotkeyCoordinatorEvent,
  type HotkeyCoordinatorState,
  type HotkeyHealthSnapshot,
  selectHotkeyHealthSnapshot,
} from './hotkey-coordinator-state'
import { reduceHotkeyCoordinator } from './hotkey-coordinator-state-machine'
import { HOTKEY_SUPERVISOR_STABLE_RESET_MS, type HotkeyGestureEvent, type HotkeyHandoffEvent } from './hotkey-protocol'
import { createListenerProcess, type ListenerProcessOptions } from './listener-process'
import { type EventSource, listen } from './page-guardrails'
import { type PlatformHotkeyPermission, ShortcutCaptureError } from './shortcut-capture-error'
import { type CaptureRequest, createShortcutPages, type ProbeRequest } from './shortcut-pages'

/**
 * After this long, `probeHealth` settles for the last reported value.
 */
const DEFAULT_QUERY_TIMEOUT_MS = 150

export interface HotkeyCoordinatorDeps extends ListenerProcessOptions {
  readonly captureTimeoutMs?: number
  readonly log: MainLogger
  /** The system's power monitor. */
  readonly powerEvents?: EventSource
  /** The application itself. */
  readonly appEvents?: EventSource
  /** Read again whenever a page wants to capture or try a chord. */
  checkPlatformPermission(): PlatformHotkeyPermission
  resolveOwnerWindow?(page: WebContents): BrowserWindow | undefined
  addBreadcrumb(breadcrumb: DesktopBreadcrumb): void
  onGesture(event: HotkeyGestureEvent): void
  onHandoff(event: HotkeyHandoffEvent): void
  onHealthChanged(health: HotkeyHealthSnapshot): void
  sendCaptureEvent(page: WebContents, event: ShortcutCaptureEvent): void
  sendProbeEvent(page: WebContents, event: ShortcutProbeEvent): void
}

export interface VoiceInputHotkeyCoordinator extends HotkeyCoordinator {
  /** Returns the next chord that the user presses. Rejects with a `ShortcutCaptureError`. */
  captureShortcut(
    slot: ShortcutSlotId,
    owner?: WebContents,
    signal?: AbortSignal,
    options?: { readonly allowSlotConflict?: boolean },
  ): Promise<VoiceInputActivationShortcut>
  /** Lets a page show when the current chord is pressed. Throws a `ShortcutCaptureError`. */
  startShortcutProbe(owner?: WebContents): { readonly probeId: string }
  stopShortcutProbe(): void
  /** The listener's health, with a fresh reading of secure input. */
  probeHealth(options?: { readonly queryTimeoutMs?: number }): Promise<HotkeyHealthSnapshot>
  restart(): void
  dispose(): void
}

/** Keeps the key listener running while shortcuts are wanted, and forwards its events. */
export function createVoiceInputHotkeyCoordinator(deps: HotkeyCoordinatorDeps): VoiceInputHotkeyCoordinator {
  const { powerEvents, appEvents } = deps
  const timers = createKeyedTimers<'backoff' | 'ready-reset'>()
  // One entry for each open query. An entry removes itself when it is answered.
  const statusQueries = new Set<(secureInput: boolean) => void>()
  /** The page request that caused an event. Follow-up events have none. */
  const requests = new WeakMap<HotkeyCoordinatorEvent, CaptureRequest | ProbeRequest>()

  const { dispatch, getState } = createEffectLoop<
    HotkeyCoordinatorState,
    HotkeyCoordinatorEvent,
    HotkeyCoordinatorEffect
  >({
    initial: createInitialHotkeyCoordinatorState(deps.captureTimeoutMs),
    reduce: reduceHotkeyCoordinator,
    // The request is found by the identity of the event object, so a copy of the event would lose
    // its caller.
    run: (effect, { event }) => runEffect(effect, requests.get(event)),
  })
  // The listener and the pages need `dispatch`, and `runEffect` needs both of them. This works
  // because effects run only after a dispatch, so nothing may be dispatched before both exist.
  const listener = createListenerProcess(deps, dispatch)
  const pages = createShortcutPages({
    appEvents,
    resolveOwnerWindow: deps.resolveOwnerWindow,
    sendCaptureEvent: deps.sendCaptureEvent,
    sendProbeEvent: deps.sendProbeEvent,
    dispatch,
  })
  // Returns a handler that ignores whatever arguments the emitter passes.
  const wake = (trigger: 'resume' | 'unlock-screen' | 'app-window-focus') => () =>
    dispatch({ type: 'WAKE_OR_FOCUS', trigger })
  const subscriptions = createDisposables()
  if (powerEvents) subscriptions.add(listen(powerEvents, 'resume', wake('resume')))
  if (powerEvents) subscriptions.add(listen(powerEvents, 'unlock-screen', wake('unlock-screen')))
  if (appEvents) subscriptions.add(listen(appEvents, 'browser-window-focus', wake('app-window-focus')))

  function runEffect(effect: HotkeyCoordinatorEffect, request: CaptureRequest | ProbeRequest | undefined): void {
    switch (effect.type) {
      case 'spawn_child':
        listener.spawn(effect.processId)
        break
      case 'stop_child':
        listener.stop(effect.processId)
        break
      case 'release_keys':
        deps.keys.release()
        break
      case 'write_policy': {
        const { processId, command } = effect
        // A failed write becomes an event, so that the reducer decides what follows. The process
        // id lets it drop the failure if that process has been replaced.
        if (!listener.write(processId, command)) dispatch({ type: 'POLICY_WRITE_FAILED', processId })
        break
      }
      case 'write_query_status':
        listener.write(effect.processId, { type: 'query_status' })
        break
      case 'flush_status_queries':
        // Loops over a copy, because each `answer` takes itself out of the set. All waiting
        // callers get the same value.
        for (const answer of [...statusQueries]) answer(effect.secureInput)
        break
      case 'health_changed':
        deps.onHealthChanged(effect.snapshot)
        break
      case 'schedule_backoff_timer': {
        // Drops `type`, so the log gets only the details of the attempt.
        const { type: _, ...data } = effect
        // Without a display it never succeeds, and the terminal shows all warnings.
        deps.log[data.attempt === 1 ? 'warn' : 'info']('voice-input', 'Scheduled hotkey daemon recovery', data)
        timers.set('backoff', effect.delayMs, () => dispatch({ type: 'BACKOFF_TIMER_FIRED' }))
        break
      }
      case 'clear_backoff_timer':
        timers.clear('backoff')
        break
      case 'arm_ready_reset_timer':
        // A timer that runs already keeps its deadline. Setting it anew at each effect would let
        // repeated ones postpone the reset for ever.
        if (timers.has('ready-reset')) break
        timers.set('ready-reset', HOTKEY_SUPERVISOR_STABLE_RESET_MS, () =>
          dispatch({ type: 'READY_RESET_TIMER_FIRED' }),
        )
        break
      case 'clear_ready_reset_timer':
        timers.clear('ready-reset')
        break
      case 'emit_gesture':
        deps.onGesture(effect.event)
        break
      case 'emit_handoff':
        deps.onHandoff(effect.event)
        break
      case 'add_breadcrumb': {
        const { message, level, data } = effect
        deps.addBreadcrumb({ category: 'voice-input.helper', message, level, data })
        break
      }
      case 'log_capture_rejected':
        deps.log.info('voice-input', 'shortcut capture rejected', { slot: effect.slot, reason: effect.reason })
        break
      case 'attach_capture_guardrails':
        // Only the event that began the capture has a request. The check also tells a capture
        // request from a probe request.
        if (request?.kind === 'capture') pages.attachCapture(request, effect.publicCaptureId)
        break
      case 'detach_capture_guardrails':
        pages.detachCapture()
        break
      case 'send_capture_event':
        pages.sendCaptureEvent(effect.event)
        break
      case 'resolve_capture':
        // Settled by id, since the event that completes a capture is a later one and has no
        // request of its own.
        pages.settleCapture(effect.publicCaptureId, ({ resolve }) => resolve(effect.shortcut))
        break
      case 'reject_capture': {
        const error = new ShortcutCaptureError(effect.code, effect.reason)
        pages.settleCapture(effect.publicCaptureId, ({ reject }) => reject(error))
        break
      }
      case 'attach_probe_guardrails':
        if (request?.kind === 'probe') pages.attachProbe(request, effect.probeId)
        break
      case 'detach_probe_guardrails':
        pages.detachProbe()
        break
      case 'send_probe_event':
        pages.sendProbeEvent(effect.event)
        break
      case 'reject_new_capture':
      case 'reject_new_probe':
        // For a capture this rejects the promise. For a probe it only stores the error, which
        // `startShortcutProbe` throws after the dispatch.
        request?.reject(new ShortcutCaptureError(effect.code, effect.reason))
        break
      default:
        // Stops compiling when an effect type is added without a case.
        effect satisfies never
    }
  }

  /** The current conditions for a page's request. */
  function readSituation(owner: WebContents | undefined) {
    // Read anew for each request, since permission, process and pages can change between two of
    // them.
    return {
      platformSupported: deps.platform.os === 'mac',
      platformPermission: deps.checkPlatformPermission(),
      stdinWritable: listener.isWritable(),
      ownerDestroyed: owner?.isDestroyed() ?? false,
      activeCaptureOwnerDestroyed: pages.isCaptureOwnerDestroyed(),
    }
  }

  // Settles with whatever comes first: a flush of the status queries or the timeout. It does not
  // reject.
  function queryLiveSecureInput(timeoutMs: number): Promise<boolean> {
    // A function, so that a timeout returns the value known at that moment and not the one from
    // when the query began.
    const cached = () => getState().secureInput
    const { childRunning, childProcessId } = getState()
    // If no process runs or the write fails, no answer can be expected, so the known value is
    // returned without waiting.
    const isAsked = childRunning && listener.write(childProcessId, { type: 'query_status' })
    if (!isAsked) return Promise.resolve(cached())
    return new Promise((resolve) => {
      const timer = setTimeout(() => answer(cached()), timeoutMs)
      function answer(secureInput: boolean): void {
        clearTimeout(timer)
        // Without this, the set would keep queries that have timed out until the next flush.
        statusQueries.delete(answer)
        resolve(secureInput)
      }
      statusQueries.add(answer)
    })
  }

  return {
    reconcile: (desired) => dispatch({ type: 'RECONCILE', desired }),
    captureShortcut: (slot, owner, signal, { allowSlotConflict = false } = {}) =>
      new Promise((resolve, reject) => {
        const signalAborted = signal?.aborted ?? false
        const event = {
          type: 'CAPTURE_BEGIN',
          slot,
          allowSlotConflict,
          signalAborted,
          ...readSituation(owner),
        } as const
        // Has to come before the dispatch, as the effects of this event look the request up. The
        // promise may settle much later, through the stored functions.
        requests.set(event, { kind: 'capture', owner, signal, resolve, reject })
        dispatch(event)
      }),
    startShortcutProbe(owner) {
      // Filled in while `dispatch` runs: the probe id if the request was accepted, an error if it
      // was refused.
      let outcome: string | ShortcutCaptureError | undefined
      const settle = (result: string | ShortcutCaptureError) => {
        outcome = result
      }
      const event = { type: 'PROBE_BEGIN', ...readSituation(owner) } as const
      requests.set(event, { kind: 'probe', owner, accept: settle, reject: settle })
      dispatch(event)

      if (outcome instanceof ShortcutCaptureError) throw outcome
      // Sending to the listener may have failed at once, which ended the probe.
      const { interactive } = getState()
      // Also covers an outcome that is still undefined, because no probe has that as its id.
      if (interactive.kind !== 'probe' || interactive.probeId !== outcome) {
        throw new ShortcutCaptureError('listener_not_ready')
      }
      return { probeId: interactive.probeId }
    },
    // Names no probe, so it ends whichever one is running.
    stopShortcutProbe: () => dispatch({ type: 'PROBE_STOP', reason: 'stopped', syncPolicy: true }),
    async probeHealth({ queryTimeoutMs = DEFAULT_QUERY_TIMEOUT_MS } = {}) {
      const { disposed, desired, childRunning } = getState()
      // With no process to ask, the snapshot from the state is the whole answer.
      if (disposed || !desired.active || !childRunning) return selectHotkeyHealthSnapshot(getState())
      const secureInput = await queryLiveSecureInput(queryTimeoutMs)
      // The state is read again, because the process may have ended during the wait: the snapshot
      // then says it is not running. The answer to the query takes precedence over the remembered
      // value.
      return { ...selectHotkeyHealthSnapshot(getState()), secureInput }
    },
    restart: () => dispatch({ type: 'RESTART' }),
    dispose() {
      // Wake-ups are cut off first. Calling `dispose` again is harmless to the state, since the
      // reducer ignores a second DISPOSE.
      subscriptions.dispose()
      dispatch({ type: 'DISPOSE' })
    },
  }
}
