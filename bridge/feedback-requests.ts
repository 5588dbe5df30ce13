import type { Off } from '#shared/ipc/desktop-bridge'

type Listener = (payload: unknown) => void

/** Passes on requests to report an issue, and keeps the newest until a page part listens for them. */
export function createFeedbackRequests(onPush: (listener: Listener) => void): (listener: Listener) => Off {
  const listeners = new Set<Listener>()
  let held: { readonly payload: unknown } | null = null

  onPush((payload) => {
    if (listeners.size === 0) held = { payload }
    else for (const listener of listeners) listener(payload)
  })

  return (listener) => {
    listeners.add(listener)
    if (held !== null) {
      const { payload } = held
      held = null
      listener(payload)
    }
    return () => {
      listeners.delete(listener)
    }
  }
}
