import x11, { type Done, type XClient, type XDisplay, type XEvent, type XShape } from 'x11'

const ANY_TYPE = 0
const WHOLE_PROPERTY = 0x1fffffff

/** Wraps a request that has a reply in a promise. */
export function ask<Reply>(request: (done: Done<Reply>) => void): Promise<Reply> {
  return new Promise((resolve, reject) => {
    request((error, reply) => {
      if (error) reject(error)
      else resolve(reply)
      return true
    })
  })
}

export class X11Display {
  readonly client: XClient
  readonly root: number
  /** An unmapped window, which hides all its children. */
  readonly shelter: number
  private readonly atoms = new Map<string, Promise<number>>()
  private readonly windowListeners = new Map<number, (event: XEvent) => void>()

  private constructor(
    private readonly display: XDisplay,
    readonly shape: XShape,
  ) {
    this.client = display.client
    this.root = display.screen[0]?.root ?? 0
    this.shelter = this.client.AllocID()
    this.client.CreateWindow(this.shelter, this.root, 0, 0, 1, 1, 0, 0, 0, 0, {})
    // A request for a window that has just closed fails here.
    this.client.on('error', () => {})
    this.client.on('event', (event) => {
      const window = event.window ?? event.wid
      this.windowListeners.get(window)?.(event)
      if (event.name === 'DestroyNotify') this.windowListeners.delete(window)
    })
    const { SubstructureNotify, PropertyChange } = x11.eventMask
    this.client.ChangeWindowAttributes(this.root, { eventMask: SubstructureNotify | PropertyChange })
  }

  static async connect(): Promise<X11Display> {
    const display = await ask<XDisplay>((done) => x11.createClient({ shm: false }, done))
    const shape = await ask<XShape>((done) => display.client.require('shape', done))
    return new X11Display(display, shape)
  }

  /** Windows whose ids have the same owner belong to one program. */
  ownerOf(window: number): number {
    return (window & ~this.display.resource_mask) >>> 0
  }

  atom(name: string): Promise<number> {
    const known = this.atoms.get(name) ?? ask<number>((done) => this.client.InternAtom(false, name, done))
    this.atoms.set(name, known)
    return known
  }

  async read(window: number, property: string): Promise<Buffer> {
    const atom = await this.atom(property)
    const { data } = await ask<{ data: Buffer }>((done) =>
      this.client.GetProperty(0, window, atom, ANY_TYPE, 0, WHOLE_PROPERTY, done),
    )
    return data
  }

  /** Writes a property of 32-bit numbers. */
  async writeNumbers(window: number, property: string, type: string, numbers: number[]): Promise<void> {
    const [atom, typeAtom] = await Promise.all([this.atom(property), this.atom(type)])
    this.client.ChangeProperty(0, window, atom, typeAtom, 32, Buffer.from(Uint32Array.from(numbers).buffer))
  }

  /** Subscribes to one window's events until it is destroyed. */
  followWindow(window: number, listener: (event: XEvent) => void): void {
    this.windowListeners.set(window, listener)
  }

  /** Reports the active window, now and after each change. Without a window manager, nothing is reported. */
  async followActiveWindow(listener: (window: number) => void): Promise<void> {
    const property = '_NET_ACTIVE_WINDOW'
    const atom = await this.atom(property)
    const report = async () => {
      const value = await this.read(this.root, property)
      if (value.length >= 4) listener(value.readUInt32LE(0))
    }
    this.client.on('event', (event) => {
      if (event.name === 'PropertyNotify' && event.atom === atom) void report()
    })
    await report()
  }
}
