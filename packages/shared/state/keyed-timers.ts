import type { Off } from './disposables'

/** Calls `run` once after the delay, unless cancelled. */
export type Schedule = (run: () => void, delayMs: number) => Off

export interface KeyedTimers<Id extends string = string> {
  /** Arms the timer; one that is already pending under this id is replaced. */
  set(id: Id, delayMs: number, run: () => void): void
  has(id: Id): boolean
  clear(id: Id): void
  clearAll(): void
}

const scheduleTimeout: Schedule = (run, delayMs) => {
  const timer = setTimeout(run, delayMs)
  return () => clearTimeout(timer)
}

/** One-shot timers known by name, at most one pending for each. */
export function createKeyedTimers<Id extends string = string>(schedule: Schedule = scheduleTimeout): KeyedTimers<Id> {
  const pending = new Map<Id, Off>()

  function clear(id: Id): void {
    pending.get(id)?.()
    pending.delete(id)
  }

  return {
    set(id, delayMs, run) {
      clear(id)
      const cancel = schedule(() => {
        // Forgotten before it runs, so that the same id can be armed again from inside.
        pending.delete(id)
        run()
      }, delayMs)
      pending.set(id, cancel)
    },
    has: (id) => pending.has(id),
    clear,
    clearAll() {
      for (const id of [...pending.keys()]) clear(id)
    },
  }
}
