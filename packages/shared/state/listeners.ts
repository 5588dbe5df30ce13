import type { Off } from './disposables'

export interface Listeners<Args extends unknown[] = []> {
  add(listener: (...args: Args) => void): Off
  /** Calls the listeners in the order in which they were added. One that is added meanwhile waits for the next call. */
  emit(...args: Args): void
  clear(): void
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
    clear: () => listeners.clear(),
  }
}
