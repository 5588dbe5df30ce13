import type { Off } from '#shared/ipc/desktop-bridge'
import { listen } from './core'

/** Forwards a channel's pushes, and keeps the newest until the page listens: its window may have just opened. */
export function holdPushes<Payload>(channel: string): (listener: (payload: Payload) => void) => Off {
  const listeners = new Set<(payload: Payload) => void>()
  let held: { readonly payload: Payload } | null = null

  listen(channel, (pushed) => {
    const payload = pushed as Payload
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
