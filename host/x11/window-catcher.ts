import { setTimeout as sleep } from 'node:timers/promises'
import type { XResources } from 'x11'
import { ask, type X11Display } from './display'
import { X11Window } from './window'

const CLAIM_ATTEMPTS = 250
const CLAIM_RETRY_MS = 20

/** Finds the browser's X windows, and hides new ones before they are seen. */
export class WindowCatcher {
  /** Windows of the browser that nobody has claimed, in the order in which they appeared. */
  private readonly unclaimed = new Set<number>()
  private last: Promise<unknown> = Promise.resolve()
  private isHiding = false

  private constructor(
    private readonly display: X11Display,
    /** The browser's own connections to the display. */
    readonly browserConnections: ReadonlySet<number>,
  ) {
    display.client.on('event', ({ name, wid, overrideRedirect }) => {
      if (name === 'CreateNotify' && !overrideRedirect && browserConnections.has(display.ownerOf(wid))) this.add(wid)
      if (name === 'DestroyNotify') this.unclaimed.delete(wid)
    })
  }

  static async follow(display: X11Display, processId: number): Promise<WindowCatcher> {
    const resources = await ask<XResources>((done) => display.client.require('res', done))
    const specification = { client: 0, mask: resources.ClientIdMask.LocalClientPID }
    const clients = await ask<readonly { client: number; value: readonly number[] }[]>((done) =>
      resources.QueryClientIds([specification], done),
    )
    const connections = clients.filter(({ value }) => value[0] === processId)
    return new WindowCatcher(display, new Set(connections.map(({ client }) => display.ownerOf(client))))
  }

  /** Lets the browser open a window and returns it hidden. */
  catchNew<Result>(open: () => Promise<Result>): Promise<{ result: Result; window: X11Window }> {
    const caught = this.last.then(async () => {
      this.isHiding = true
      try {
        const result = await open()
        const window = await this.claimLatest()
        window.release()
        return { result, window }
      } finally {
        this.isHiding = false
      }
    })
    this.last = caught.then(
      () => {},
      () => {},
    )
    return caught
  }

  /** The window that appeared last. The browser may answer before the X server has told us of its window. */
  async claimLatest(): Promise<X11Window> {
    for (let attempt = 0; attempt < CLAIM_ATTEMPTS; attempt += 1) {
      const window = await this.claimKnown()
      if (window !== null) return window
      await sleep(CLAIM_RETRY_MS)
    }
    throw new Error('host: the window is not on this display')
  }

  private async claimKnown(): Promise<X11Window | null> {
    for (const window of [...this.unclaimed].reverse()) {
      // The browser also creates internal windows, at any time. They have no role.
      const role = await this.display.read(window, 'WM_WINDOW_ROLE').catch(() => '')
      if (role.length === 0) continue
      this.unclaimed.delete(window)
      return new X11Window(this.display, window)
    }
    return null
  }

  private add(window: number): void {
    this.unclaimed.add(window)
    // Inside the shelter, the window stays invisible when the browser maps it.
    if (this.isHiding) this.display.client.ReparentWindow(window, this.display.shelter, 0, 0)
  }
}
