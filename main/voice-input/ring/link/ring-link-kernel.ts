import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingView } from '#shared/ring-domain/ring-snapshot'
import { createKeyedTimers, type KeyedTimers } from '#shared/state/keyed-timers'
import type { RingClock } from '../ports'
import type { RingRadioArbitrator } from '../radio/radio-arbitrator'
import type { RingBlePort, RingPortEvents } from '../radio/ring-ble-port'
import { withTimeLimit } from '../radio/time-limit'
import { createSubscriptionSlot } from '../subscription-slot'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'
import type { RingReporter } from '../telemetry/ring-reporter'
import type { RingLinkBeginningEvent, RingLinkEvent } from './link-events'
import {
  createInitialRingLinkState,
  type InitialRingLink,
  type RingLinkHandshake,
  type RingLinkState,
} from './link-state'
import { transitionRingLinkState } from './link-state-machine'
import { type RingLinkTiming, resolveLinkTimingConfig } from './link-timing'
import { projectRememberedRingView } from './link-view'

interface RingRenamedNotice {
  readonly ringId: string
  readonly name: string
  readonly bluetoothId: string
  readonly macAddress: string | null
}

export interface RingLinkOptions extends InitialRingLink {
  readonly port: RingBlePort
  readonly arbitrator: RingRadioArbitrator
  readonly clock: RingClock
  readonly reporter: RingReporter
  readonly timings?: Partial<RingLinkTiming>
  onViewChange?(view: RingView, state: RingLinkState): void
  /** After every handshake. A connect completes only after this. */
  onReady?(view: RingView, handshake: RingLinkHandshake): Promise<void> | void
  onRenamed?(notice: RingRenamedNotice): Promise<void> | void
  onDeviceInfoRefreshed?(ringId: string, forceFirmwareCheck: boolean): Promise<void> | void
  onActiveCaptureInterrupted?(errorCode: RingErrorCode): void
  /** While it is false, a ring that comes back is left waiting as if it were still away. */
  hasConnectionSlot?(): boolean
  // The ring's own events. Their first argument is the ring's id, not its Bluetooth id.
  onClientKey?(...event: RingPortEvents['key']): void
  onClientAudio?(...event: RingPortEvents['audio']): void
  onClientAudioDiscontinuity?(...event: RingPortEvents['audioDiscontinuity']): void
  onClientResponse?(...event: RingPortEvents['response']): void
  onClientError?(...event: RingPortEvents['deviceError']): void
}

/** A connect, rename or other long step. Its flow checks `isCurrent` after every wait and stops once superseded. */
export interface RingLinkOperation {
  readonly opId: number
  readonly signal: AbortSignal
  isCurrent(): boolean
}

type LinkTimerId = 'keepAlive' | 'rssi' | 'deferredRefresh' | 'fastReconnect' | 'slowReconnect'

/** What the flows of one link share. */
export interface RingLinkKernel {
  readonly options: RingLinkOptions
  readonly port: RingBlePort
  readonly arbitrator: RingRadioArbitrator
  readonly clock: RingClock
  readonly timing: RingLinkTiming
  readonly timers: KeyedTimers<LinkTimerId>
  readonly observers: ReturnType<typeof createLinkObserverRegistry>
  getState(): RingLinkState
  getView(): RingView
  /** Publishes the view, unless the event was ignored. */
  dispatch(event: RingLinkEvent): void
  /** Aborts the signal of the operation before. */
  beginOperation(event: RingLinkBeginningEvent): RingLinkOperation
  /** The active operation, with a fresh signal if its own was aborted. */
  currentOperation(): RingLinkOperation
  abortActiveOperation(reason?: Error): void
  /** Waits for a request to the worker, for `requestTimeoutMs` unless told otherwise. */
  awaitReply<Value>(request: Promise<Value>, limit?: { limitMs?: number; signal?: AbortSignal }): Promise<Value>
  /** Closes the worker's connection, or cancels its connect. It never rejects. */
  closeConnection(bluetoothId: string): Promise<void>
  recordBreadcrumb(event: string): void
}

function createLinkObserverRegistry() {
  return {
    state: createSubscriptionSlot<[view: RingView]>(),
    ready: createSubscriptionSlot<[view: RingView, handshake: RingLinkHandshake]>(),
  }
}

export function createRingLinkKernel(options: RingLinkOptions): RingLinkKernel {
  const { port, arbitrator, clock, reporter } = options
  const timing = resolveLinkTimingConfig(options.timings)
  const observers = createLinkObserverRegistry()
  let state = createInitialRingLinkState(options)
  let view = projectRememberedRingView(state)
  let controller = new AbortController()

  const isDestroyed = () => state.phase.kind === 'destroyed'

  function dispatch(event: RingLinkEvent): void {
    const next = transitionRingLinkState(state, event)
    if (next === state) return
    state = next
    view = projectRememberedRingView(state)
    options.onViewChange?.(view, state)
    observers.state.notify(view)
  }

  function abortActiveOperation(reason: Error = new DOMException('Operation aborted.', 'AbortError')): void {
    controller.abort(reason)
  }

  function describeOperation(opId: number): RingLinkOperation {
    return { opId, signal: controller.signal, isCurrent: () => state.activeOpId === opId && !isDestroyed() }
  }

  function currentOperation(): RingLinkOperation {
    if (controller.signal.aborted && !isDestroyed()) controller = new AbortController()
    return describeOperation(state.activeOpId)
  }

  function beginOperation(event: RingLinkBeginningEvent): RingLinkOperation {
    abortActiveOperation()
    controller = new AbortController()
    // Described before the event is published, because an observer may begin the next operation at once.
    const operation = describeOperation(state.nextOpId)
    dispatch(event)
    if (isDestroyed()) abortActiveOperation(new DOMException('Ring link destroyed.', 'AbortError'))
    return operation
  }

  const awaitReply: RingLinkKernel['awaitReply'] = (request, limit) =>
    withTimeLimit(request, { clock, limitMs: timing.requestTimeoutMs, ...limit })

  return {
    options,
    port,
    arbitrator,
    clock,
    timing,
    observers,
    timers: createKeyedTimers((run, delayMs) => {
      const timer = clock.setTimeout(run, delayMs)
      return () => timer.cancel()
    }),
    getState: () => state,
    getView: () => view,
    dispatch,
    beginOperation,
    currentOperation,
    abortActiveOperation,
    awaitReply,
    // It fails when there is no connection, which is what the caller wants.
    closeConnection: (bluetoothId) => awaitReply(port.disconnect(bluetoothId)).catch(() => {}),
    recordBreadcrumb: (event) =>
      reporter.recordBreadcrumb({ event, context: { ringIdHash: hashRingDeviceId(state.id) } }),
  }
}
