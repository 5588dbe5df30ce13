/*
 * Sends key events and reads pixels over a single connection to an X display. Opening connects
 * first and then loads the XTEST extension through that client; the returned methods share both
 * until `close`. The interfaces describe just the parts of the untyped package that are used here.
 */
import { createRequire } from 'node:module'

type Done<Reply> = (error: unknown, reply: Reply) => void

interface KeySender {
  readonly KeyPress: number
  readonly KeyRelease: number
  FakeInput(type: number, keyCode: number, delayMs: number, window: number, x: number, y: number): void
}

interface Display {
  readonly screen: readonly { readonly root: number }[]
  readonly client: {
    GetImage(
      format: number,
      drawable: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planeMask: number,
      done: Done<{ readonly data: Buffer }>,
    ): void
    require(extension: 'xtest', done: Done<KeySender>): void
    terminate(): void
  }
}

interface X11 {
  createClient(options: { readonly display: string }, done: Done<Display>): void
}

// The package has no types of its own.
const x11: X11 = createRequire(import.meta.url)('x11')

const ALL_PLANES = 0xffffffff
const AS_PIXELS = 2

/**
 * Turns a call with a Node-style callback into a promise: a truthy error rejects, anything else
 * resolves with the reply.
 */
const ask = <Reply>(request: (done: Done<Reply>) => void) =>
  new Promise<Reply>((resolve, reject) => {
    request((error, reply) => (error ? reject(error) : resolve(reply)))
  })

/** Direct access to the display, without the cost of starting a program for each key. */
export interface UserDisplay {
  /**
   * Takes a key code, not a character. The key stays down until `release` is called with the same
   * code.
   */
  press(keyCode: number): void
  release(keyCode: number): void
  /** The colour of one point of the screen. */
  look(x: number, y: number): Promise<number>
  close(): void
}

export async function openUserDisplay(display: string): Promise<UserDisplay> {
  const { client, screen } = await ask<Display>((done) => x11.createClient({ display }, done))
  const keys = await ask<KeySender>((done) => client.require('xtest', done))
  const root = screen[0]?.root ?? 0
  return {
    press: (keyCode) => keys.FakeInput(keys.KeyPress, keyCode, 0, root, 0, 0),
    release: (keyCode) => keys.FakeInput(keys.KeyRelease, keyCode, 0, root, 0, 0),
    async look(x, y) {
      const { data } = await ask<{ readonly data: Buffer }>((done) =>
        client.GetImage(AS_PIXELS, root, x, y, 1, 1, ALL_PLANES, done),
      )
      // The image is one point, so its pixel starts at offset 0. Bytes 30 20 10 00 (hex) give
      // 0x102030, which is 1056816.
      return data.readUInt32LE(0)
    },
    close: () => client.terminate(),
  }
}
