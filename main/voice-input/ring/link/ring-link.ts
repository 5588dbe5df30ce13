/*
 * Puts one ring's operations behind a single object. The kernel holds the state, the dispatch
 * function and the observers, and the methods here read it, dispatch an event to it or pass it to
 * a flow from a neighbouring module, so those flows work on the same state. Notices from the radio
 * arbitrator enter through a participant that is built on the same kernel. Creating the link also
 * registers it with the arbitrator and binds the worker listeners, and `destroy` disposes of both
 * along with the link itself.
 */
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingFirmwareMeta, RingView } from '#shared/ring-domain/ring-snapshot'
import type { RingRadioBlocker } from '#shared/ring-domain/scan-failure'
import { createDisposables, type Off } from '#shared/state/disposables'
import type { RingRadioParticipant } from '../radio/radio-arbitrator'
import { isInPhase, type RingLinkCandidate, type RingLinkHandshake, type RingLinkState } from './link-state'
import { connectRingExplicitly, reconnectRingExplicitly } from './ring-link-connect'
import { createFirmwareUpdates, type RingDfuInput, type RingDfuResult } from './ring-link-dfu'
import { createRingLinkKernel, type RingLinkKernel, type RingLinkOptions } from './ring-link-kernel'
import { bindWorkerPortListeners } from './ring-link-listeners'
import { armDeferredRefreshTimer, formatOnlineRingFs, refreshOnlineDeviceInformation } from './ring-link-polling'
import {
  markConnectError,
  scheduleFastReconnectAttempt,
  stopReconnectTimers,
  wakeNaturallyOfflineImmediately,
} from './ring-link-reconnect'
import { executeRenameFlow } from './ring-link-rename'
import { abortForRadioBlocker, destroyLink, disconnectManually, interruptCapture } from './ring-link-teardown'

/** One ring, from offline to `destroy`. Once connected it reconnects by itself. Failures are `RingDomainError`s. */
export interface RingLink {
  readonly id: string
  getView(): RingView
  getState(): RingLinkState
  /** Whether the ring is online. */
  isReady(): boolean
  /**
   * Read from a flag in the state and not from the phase, so it is a separate question from
   * whether the ring is online.
   */
  isManuallyDisconnected(): boolean
  /** Connects a ring that a scan has just found. */
  connect(candidate?: Partial<RingLinkCandidate>): Promise<void>
  /** Looks for a ring that is not connected, and connects it. */
  reconnect(): Promise<void>
  /** Starts the fast attempts again after an error. */
  retryInBackground(): void
  markConnectError(errorCode: RingErrorCode, armSlowReconnect?: boolean): void
  /** The ring then stays disconnected until `connect` or `reconnect`. */
  disconnect(options?: { resetDeviceName?: boolean }): Promise<void>
  rename(name: string): Promise<void>
  formatFs(): Promise<void>
  refreshDeviceInformation(forceFirmwareCheck?: boolean): Promise<void>
  /** Polling pauses while a take is captured. */
  setSessionActive(active: boolean): void
  updateFirmwareMeta(patch: Partial<RingFirmwareMeta>): void
  updatePendingErase(pendingErase: boolean): void
  dismissError(): void
  /** Flashes an online ring and reconnects it. The link is "updating_firmware" as soon as this returns. */
  runNordicDfu(input: RingDfuInput): Promise<RingDfuResult>
  /** Null unless firmware is being written or the ring is restarting with it. It never rejects. */
  getRunningFlash(): Promise<void> | null
  /**
   * Has the same effect as a blocker notice from the arbitrator, because both run the same
   * function. The same holds for the two system methods below.
   */
  abortForRadioBlocker(blocker: RingRadioBlocker): void
  onSystemSuspend(): void
  onSystemResume(): void
  onStateObserver(listener: (view: RingView) => void): Off
  onReadyObserver(listener: (view: RingView, handshake: RingLinkHandshake) => void): Off
  destroy(): void
}

/**
 * Translates what happens to the shared radio into actions on this one link. The arbitrator calls
 * these methods in turn for its participants, so they return without waiting for a reconnect.
 */
function createRadioParticipant(kernel: RingLinkKernel): RingRadioParticipant {
  return {
    onRadioBlocked: (blocker) => abortForRadioBlocker(kernel, blocker),
    onRadioRecovered() {
      // The event goes first, so that the phase test below reads the state as the recovery has
      // left it. A link in another phase than "naturally_offline" gets the event but is not woken.
      kernel.dispatch({ type: 'RADIO_RECOVERED' })
      if (isInPhase(kernel.getState(), 'naturally_offline')) wakeNaturallyOfflineImmediately(kernel)
    },
    onSystemSuspend() {
      // Sleep ends a capture and stops the reconnect timers. Nothing is restarted here:
      // `onSystemResume` wakes the link later.
      interruptCapture(kernel)
      stopReconnectTimers(kernel)
    },
    onSystemResume: () => wakeNaturallyOfflineImmediately(kernel),
  }
}

export function createRingLink(options: RingLinkOptions): RingLink {
  const kernel = createRingLinkKernel(options)
  const { getState, getView, dispatch, observers } = kernel
  const participant = createRadioParticipant(kernel)
  const updates = createFirmwareUpdates(kernel)
  // Registration takes effect at once, so radio notices can reach the link before the caller has
  // it. Whatever is added here is released by `destroy`, which is this collection's `dispose`.
  const owned = createDisposables(
    () => destroyLink(kernel),
    bindWorkerPortListeners(kernel),
    options.arbitrator.registerParticipant(participant),
  )

  return {
    // A getter, so that the id is read from the current state at each access and not fixed when
    // the link is created.
    get id() {
      return getState().id
    },
    getView,
    getState,
    isReady: () => isInPhase(getState(), 'online'),
    isManuallyDisconnected: () => getState().manuallyDisconnected,
    connect: (candidate) => connectRingExplicitly(kernel, candidate),
    reconnect: () => reconnectRingExplicitly(kernel),
    // Does nothing outside the "error" phase, so a call cannot disturb a link that is online or
    // already connecting.
    retryInBackground() {
      if (isInPhase(getState(), 'error')) scheduleFastReconnectAttempt(kernel)
    },
    markConnectError: (errorCode, armSlowReconnect) => markConnectError(kernel, errorCode, armSlowReconnect),
    disconnect: (disconnectOptions) => disconnectManually(kernel, disconnectOptions),
    rename: (name) => executeRenameFlow(kernel, name),
    formatFs: () => formatOnlineRingFs(kernel),
    refreshDeviceInformation: (forceFirmwareCheck) => refreshOnlineDeviceInformation(kernel, forceFirmwareCheck),
    // The event comes first, so that the timer is armed against a state in which the session has
    // ended. Starting a session only dispatches, as the refresh that was put off is due when the
    // session is over.
    setSessionActive(active) {
      dispatch({ type: 'SET_SESSION_ACTIVE', active })
      if (!active) armDeferredRefreshTimer(kernel)
    },
    updateFirmwareMeta: (patch) => dispatch({ type: 'UPDATE_FIRMWARE_META', patch }),
    updatePendingErase: (pendingErase) => dispatch({ type: 'UPDATE_PENDING_ERASE', pendingErase }),
    dismissError: () => dispatch({ type: 'DISMISS_ERROR' }),
    ...updates,
    abortForRadioBlocker: participant.onRadioBlocked,
    onSystemSuspend: participant.onSystemSuspend,
    onSystemResume: participant.onSystemResume,
    onStateObserver: observers.state.subscribe,
    onReadyObserver: observers.ready.subscribe,
    destroy: owned.dispose,
  }
}
