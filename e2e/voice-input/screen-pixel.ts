import { createRequire } from 'node:module'

type Done<Reply> = (error: unknown, reply: Reply) => void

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

const ask = <Reply>(request: (done: Done<Reply>) => void) =>
  new Promise<Reply>((resolve, reject) => {
    request((error, reply) => (error ? reject(error) : resolve(reply)))
  })

export interface ScreenPixel {
  read(): Promise<number>
  close(): void
}

/** Looks at one point of the screen, as it is shown. */
export async function watchPixel(display: string, x: number, y: number): Promise<ScreenPixel> {
  const { client, screen } = await ask<Display>((done) => x11.createClient({ display }, done))
  const root = screen[0]?.root ?? 0
  return {
    async read() {
      const { data } = await ask<{ readonly data: Buffer }>((done) =>
        client.GetImage(AS_PIXELS, root, x, y, 1, 1, ALL_PLANES, done),
      )
      return data.readUInt32LE(0)
    },
    close: () => client.terminate(),
  }
}
