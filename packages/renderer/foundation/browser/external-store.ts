import { createListeners } from '#shared/state/listeners'

/** What a screen can subscribe to: the current snapshot and a notification of each change. */
export interface ReadableStore<Snapshot> {
  getSnapshot(): Snapshot
  subscribe(listener: () => void): () => void
}

/** One value that lives outside React; everything that pages share is kept in stores like this. */
export interface ExternalStore<Value> {
  get(): Value
  set(next: Value): void
  subscribe(listener: () => void): () => void
}

type IsEqual<Value> = (current: Value, next: Value) => boolean

export function createExternalStore<Value>(initial: Value, isEqual: IsEqual<Value> = Object.is): ExternalStore<Value> {
  const listeners = createListeners()
  let value = initial

  return {
    get: () => value,
    set(next) {
      if (isEqual(value, next)) return
      value = next
      listeners.emit()
    },
    subscribe: listeners.add,
  }
}
