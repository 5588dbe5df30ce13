import type { RingClock, RingTimerHandle } from '../ports'

/** The window's length, and what each further packet of audio renews. */
const RING_CANCELLED_TAIL_INITIAL_MS = 800
/** What is left of it once the ring has stopped. */
const RING_CANCELLED_TAIL_FINISH_MS = 200

export interface RingCancelledTailState {
  /** Identifies the window. */
  readonly enteredAtMs: number
  readonly expiresAtMs: number
  /** The ring has sent its own stop signal. */
  readonly finishObserved: boolean
  /** The ring has confirmed our request to stop. */
  readonly hostStopped: boolean
  /** Until then one long press still belongs to the dropped take. */
  readonly pendingLongPressDeadlineMs: number | null
}

/** A ring goes on sending for a moment after its take was dropped. During this window that input begins nothing. */
export interface RingCancelledTail {
  /** Null unless a window is open. */
  getState(): RingCancelledTailState | null
  /** Keeps a window that is open. Returns its `enteredAtMs`. */
  enter(pendingLongPressDeadlineMs: number | null): number
  markHostStopped(enteredAtMs: number): void
  onResidualAudio(): void
  absorbStopSignal(): void
  /** Returns whether the key belonged to the dropped take. */
  consumePendingLongPressKey(): boolean
  /** Closes the window without calling `onExpired`. */
  clear(): void
}

export function createRingCancelledTailController(clock: RingClock, onExpired: () => void): RingCancelledTail {
  let state: RingCancelledTailState | null = null
  let timer: RingTimerHandle | null = null

  function setState(next: RingCancelledTailState | null): void {
    timer?.cancel()
    state = next
    // A timer may fire a little early; it is then set again.
    timer = next && clock.setTimeout(() => setState(getState()), Math.max(0, next.expiresAtMs - clock.nowMs()))
  }

  function getState(): RingCancelledTailState | null {
    if (state !== null && clock.nowMs() >= state.expiresAtMs) {
      setState(null)
      onExpired()
    }
    return state
  }

  /** Changes a window that has not seen the ring's stop signal. Returns whether it did. */
  function update(change: (window: RingCancelledTailState, nowMs: number) => Partial<RingCancelledTailState> | null) {
    const window = getState()
    const patch = window === null || window.finishObserved ? null : change(window, clock.nowMs())
    if (window !== null && patch !== null) setState({ ...window, ...patch })
    return patch !== null
  }

  return {
    getState,
    enter(pendingLongPressDeadlineMs) {
      const enteredAtMs = clock.nowMs()
      const expiresAtMs = enteredAtMs + RING_CANCELLED_TAIL_INITIAL_MS
      const window = getState() ?? {
        enteredAtMs,
        expiresAtMs,
        finishObserved: false,
        hostStopped: false,
        pendingLongPressDeadlineMs,
      }
      setState(window)
      return window.enteredAtMs
    },
    markHostStopped: (enteredAtMs) =>
      update((window, nowMs) => {
        if (window.enteredAtMs !== enteredAtMs) return null
        return { hostStopped: true, expiresAtMs: Math.min(window.expiresAtMs, nowMs + RING_CANCELLED_TAIL_FINISH_MS) }
      }),
    onResidualAudio: () =>
      update(({ hostStopped }, nowMs) =>
        hostStopped ? null : { expiresAtMs: nowMs + RING_CANCELLED_TAIL_INITIAL_MS },
      ),
    absorbStopSignal: () =>
      update((_, nowMs) => ({ finishObserved: true, expiresAtMs: nowMs + RING_CANCELLED_TAIL_FINISH_MS })),
    consumePendingLongPressKey: () =>
      update(({ pendingLongPressDeadlineMs: deadlineMs }, nowMs) =>
        deadlineMs !== null && nowMs <= deadlineMs ? { pendingLongPressDeadlineMs: null } : null,
      ),
    clear: () => setState(null),
  }
}
