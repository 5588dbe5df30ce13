import type { Off } from '#shared/state/disposables'

/** A list of listeners. One that is added twice is called twice; a change during `notify` counts from the next one. */
export interface SubscriptionSlot<Args extends unknown[]> {
  subscribe(listener: (...args: Args) => void): Off
  /** Removes the listener's most recent registration. */
  unsubscribe(listener: (...args: Args) => void): void
  notify(...args: Args): void
  clear(): void
}

export function createSubscriptionSlot<Args extends unknown[] = []>(): SubscriptionSlot<Args> {
  let listeners: ((...args: Args) => void)[] = []

  function unsubscribe(listener: (...args: Args) => void): void {
    const index = listeners.lastIndexOf(listener)
    if (index >= 0) listeners = listeners.toSpliced(index, 1)
  }

  return {
    subscribe(listener) {
      listeners = [...listeners, listener]
      return () => unsubscribe(listener)
    },
    unsubscribe,
    notify(...args) {
      for (const listener of listeners) listener(...args)
    },
    clear() {
      listeners = []
    },
  }
}
