import x11, { type Done, type XClient, type XDisplay, type XEvent, type XProperty, type XResources } from 'x11'
import { createListeners } from '#shared/state/listeners'

const ANY_TYPE = 0
/** More than a property can hold, in units of four bytes. */
const WHOLE_PROPERTY = 0x1fffffff
const INPUT_ONLY = 2

export interface Display {
  readonly client: XClient
  readonly root: number
  /** A hidden window of our own: selections and transfers need one. */
  readonly window: number
  readonly keycodes: { readonly first: number; readonly count: number }
  atom(name: string): Promise<number>
  readProperty(window: number, property: number): Promise<XProperty>
  /** Reads a transferred property and deletes it, which tells the sender to continue. */
  takeProperty(property: number): Promise<XProperty>
  /** Tells which windows belong to the program of this one. It can have a connection of its own for the clipboard. */
  readProgram(window: number): Promise<(other: number) => boolean>
  onEvent(listener: (event: XEvent) => void): () => void
  onClose(listener: () => void): void
  close(): void
}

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

export async function openDisplay(name = process.env.DISPLAY): Promise<Display> {
  if (!name) throw new Error('There is no X display: DISPLAY is not set')
  const screen = await ask<XDisplay>((done) => x11.createClient({ display: name, shm: false }, done)).catch(
    (error: Error) => {
      throw new Error(`The X display ${name} cannot be opened: ${error.message}`)
    },
  )
  const { client, resource_mask: resourceMask } = screen
  const root = screen.screen[0]?.root ?? 0
  // Requests without a reply fail here, e.g. for a key that another program has grabbed or a window that just closed.
  client.on('error', () => {})

  const window = client.AllocID()
  client.CreateWindow(window, root, 0, 0, 1, 1, 0, 0, INPUT_ONLY, 0, { eventMask: x11.eventMask.PropertyChange })

  const listeners = createListeners<[XEvent]>()
  client.on('event', listeners.emit)

  const readProperty = (remove: 0 | 1, owner: number, property: number) =>
    ask<XProperty>((done) => client.GetProperty(remove, owner, property, ANY_TYPE, 0, WHOLE_PROPERTY, done))

  const isSameConnection = (one: number, other: number) => ((one ^ other) & ~resourceMask) === 0

  async function readConnections(program: number): Promise<readonly number[]> {
    try {
      const resources = await ask<XResources>((done) => client.require('res', done))
      const mask = resources.ClientIdMask.LocalClientPID
      const all = await ask<readonly { readonly client: number; readonly value: readonly number[] }[]>((done) =>
        resources.QueryClientIds([{ client: 0, mask }], done),
      )
      const processId = all.find((each) => isSameConnection(each.client, program))?.value[0]
      const own = all.filter(({ value }) => value[0] === processId)
      return processId === undefined ? [program] : own.map((each) => each.client)
    } catch {
      // An old server does not tell.
      return [program]
    }
  }

  return {
    client,
    root,
    window,
    keycodes: { first: screen.min_keycode, count: screen.max_keycode - screen.min_keycode + 1 },
    atom: (atomName) => ask((done) => client.InternAtom(false, atomName, done)),
    readProperty: (owner, property) => readProperty(0, owner, property),
    takeProperty: (property) => readProperty(1, window, property),
    async readProgram(program) {
      const connections = await readConnections(program)
      return (other) => other !== 0 && connections.some((each) => isSameConnection(each, other))
    },
    onEvent: listeners.add,
    onClose: (listener) => client.on('end', listener),
    close: () => client.terminate(),
  }
}

/** Returns the atoms for these names. */
export async function readAtoms<Name extends string>(display: Display, names: readonly Name[]) {
  const atoms = await Promise.all(names.map(display.atom))
  return Object.fromEntries(names.map((name, index) => [name, atoms[index]])) as Record<Name, number>
}
