import type { Off } from '#shared/state/disposables'

export interface Listeners<Args extends unknown[] = []> {
  add(listener: (...args: Args) => void): Off
  /** Calls the listeners in the order in which they were added. */
  emit(...args: Args): void
}

export function createListeners<Args extends unknown[] = []>(): Listeners<Args> {
  const listeners = new Set<(...args: Args) => void>()
  return {
    add(listener) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    emit(...args) {
      for (const listener of [...listeners]) listener(...args)
    },
  }
}
