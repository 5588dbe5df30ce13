import { setTimeout as wait } from 'node:timers/promises'
import x11 from 'x11'
import { createDeferred } from '#shared/async/deferred'
import { type Display, readAtoms } from './display'

/** A program that hangs for longer may never go on, and the next request waits. */
const PATIENCE_MS = 5000

/**
 * Waits until the program has come to what was sent to its window before, such as keys. Returns false for one that hangs.
 * Not every program can tell.
 */
export async function waitUntilCaughtUp(display: Display, window: number): Promise<boolean> {
  const { client, root } = display
  const { WM_PROTOCOLS, _NET_WM_PING: ping } = await readAtoms(display, ['WM_PROTOCOLS', '_NET_WM_PING'])
  const { data: protocols } = await display.readProperty(window, WM_PROTOCOLS)
  if (!new Uint32Array(Uint8Array.from(protocols).buffer).includes(ping)) return true

  const answered = createDeferred<boolean>()
  const off = display.onEvent(({ name, data }) => {
    if (name === 'ClientMessage' && Array.isArray(data) && data[0] === ping && data[2] === window)
      answered.resolve(true)
  })
  // Programs answer to the root window.
  client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.SubstructureNotify })
  const message = { name: 'ClientMessage', format: 32, wid: window, message_type: WM_PROTOCOLS }
  client.SendEvent(window, 0, 0, { ...message, data: [ping, 0, window, 0, 0] })
  const hasCaughtUp = await Promise.race([answered.promise, wait(PATIENCE_MS, false, { ref: false })])
  off()
  return hasCaughtUp
}
