/*
 * Queues operations for the radio and runs them one at a time, by priority and then by arrival.
 * Each call to `run` becomes a holder with its own abort controller, waits for its grant, runs its
 * operation and then hands the radio on. Aborting never takes the radio away: a waiter gives up
 * its place, while an active operation has to react to its signal and return. An operation that
 * ignores its signal therefore blocks those behind it.
 */
import { abortable } from '#shared/async/abortable'
import { createDeferred, type Deferred } from '#shared/async/deferred'

/**
 * The lower rank is served first.
 */
const PRIORITY_RANKS = { foreground: 0, normal: 1, background: 2 } as const

/** "foreground" is what the user started, "normal" automatic recovery, and "background" the search for lost rings. */
export type RingRadioPriority = keyof typeof PRIORITY_RANKS
export type RingScanAbortReason = 'cancelled' | 'preempted' | 'suspended'

/**
 * Carries the name that the platform gives to abort errors, so code that checks for "AbortError"
 * treats both alike. `reason` tells the causes apart.
 */
export class RingScanAbortedError extends Error {
  override readonly name = 'AbortError'
  readonly code = 'ERR_RING_CANCELLED'
  readonly reason: RingScanAbortReason

  constructor(reason: RingScanAbortReason, message = `Ring BLE scan aborted (${reason}).`) {
    super(message)
    this.reason = reason
  }
}

/**
 * Goes by the name and not by the class, so abort errors from elsewhere match too. These may lack
 * a `reason`, which is why it is optional.
 */
export function isRingScanAbortedError(error: unknown): error is Error & { readonly reason?: RingScanAbortReason } {
  return error instanceof Error && error.name === 'AbortError'
}

/**
 * A caller may abort with any value or none. Anything but this module's own error becomes
 * "cancelled", so code further on finds a `reason`.
 */
export function toAbortReasonError(signal: AbortSignal): RingScanAbortedError {
  return signal.reason instanceof RingScanAbortedError ? signal.reason : new RingScanAbortedError('cancelled')
}

interface RadioClaim {
  readonly priority: RingRadioPriority
  /** Only scans are cancelled or preempted. */
  readonly isScan: boolean
  readonly signal?: AbortSignal
}

/**
 * A claim that is waiting or active. `granted` resolves when its turn comes, and `finished` when
 * it has let go.
 */
interface Holder extends RadioClaim {
  readonly controller: AbortController
  readonly granted: Deferred<void>
  readonly finished: Deferred<void>
}

/** Gives the radio to one operation at a time. An abort only signals the operation, which holds it until it returns. */
export interface RadioLock {
  isBusy(): boolean
  run<Value>(claim: RadioClaim, operation: (signal: AbortSignal) => Promise<Value>): Promise<Value>
  /** Aborts the running scan, if any, and resolves when it has let go of the radio. */
  abortRunningScan(reason: RingScanAbortReason): Promise<void>
  abortWaitingScans(reason: RingScanAbortReason): void
  destroy(): void
}

export function createRadioLock(): RadioLock {
  let activeHolder: Holder | null = null
  let waitQueue: Holder[] = []
  let isDestroyed = false

  function abortAll(holders: readonly (Holder | null)[], reason: RingScanAbortReason): void {
    for (const holder of holders) holder?.controller.abort(new RingScanAbortedError(reason))
  }

  function dispatchNextWaiter(): void {
    if (activeHolder !== null) return
    // Aborted waiters may still be in the queue, as an abort only signals them. They are dropped
    // here so that the radio is not granted to one that has given up.
    waitQueue = waitQueue.filter((waiter) => !waiter.controller.signal.aborted)
    activeHolder = waitQueue.shift() ?? null
    activeHolder?.granted.resolve()
  }

  function enqueue(holder: Holder): void {
    if (holder.priority === 'foreground') {
      const isBackgroundScan = (other: Holder | null) => other?.isScan && other.priority === 'background'
      // Reaches queued background scans as well as a running one. Background work that is no scan,
      // such as a connect, is left to finish.
      abortAll([activeHolder, ...waitQueue].filter(isBackgroundScan), 'preempted')
    }
    // The sort is stable, so waiters of one priority keep their order.
    waitQueue = [...waitQueue, holder].sort((a, b) => PRIORITY_RANKS[a.priority] - PRIORITY_RANKS[b.priority])
    // Grants nothing while the radio is held, even by a scan that was just preempted. The end of
    // that scan's `run` makes the next grant.
    dispatchNextWaiter()
  }

  async function run<Value>(claim: RadioClaim, operation: (signal: AbortSignal) => Promise<Value>): Promise<Value> {
    const { signal } = claim
    if (isDestroyed) throw new RingScanAbortedError('cancelled', 'Ring radio arbitrator is destroyed.')
    // An abort that has already happened fires no event, so the listener below would miss it.
    if (signal?.aborted) throw toAbortReasonError(signal)

    const controller = new AbortController()
    const holder: Holder = { ...claim, controller, granted: createDeferred(), finished: createDeferred() }
    const followCaller = () => signal && controller.abort(toAbortReasonError(signal))
    signal?.addEventListener('abort', followCaller)
    enqueue(holder)
    try {
      await abortable(holder.granted.promise, controller.signal)
      // The abort can arrive after the grant but before this line runs. The operation must not
      // start then.
      controller.signal.throwIfAborted()
      return await operation(controller.signal)
    } finally {
      signal?.removeEventListener('abort', followCaller)
      // A waiter that gave up also comes through here, and must not release the radio that
      // somebody else holds.
      if (activeHolder === holder) activeHolder = null
      dispatchNextWaiter()
      // Comes after the next grant, so when `abortRunningScan` resolves the radio may already
      // belong to the next waiter.
      holder.finished.resolve()
    }
  }

  return {
    isBusy: () => activeHolder !== null,
    run,
    async abortRunningScan(reason) {
      // Kept in a variable, since `activeHolder` may be another one by the time the wait is over.
      const scan = activeHolder?.isScan ? activeHolder : null
      abortAll([scan], reason)
      await scan?.finished.promise
    },
    abortWaitingScans(reason) {
      abortAll(
        waitQueue.filter((waiter) => waiter.isScan),
        reason,
      )
    },
    destroy() {
      isDestroyed = true
      // The waiters are aborted together with the holder, so when the holder returns the queue is
      // filtered empty and nobody is granted the radio.
      abortAll([...waitQueue, activeHolder], 'cancelled')
    },
  }
}
