import { setTimeout as wait } from 'node:timers/promises'
import { ask, type Display } from './display'

const NO_WINDOW = 0
/** The focus value when focus follows the pointer and no window has it. */
const POINTER_ROOT = 1
/** While a window manager changes to another window, it names none. */
const CHANGE_MS = 100

async function readActiveWindow(display: Display): Promise<number | null> {
  const active = await display.readProperty(display.root, await display.atom('_NET_ACTIVE_WINDOW'))
  // If no window manager maintains this property, use the input focus.
  const window =
    active.data.length >= 4
      ? active.data.readUInt32LE(0)
      : (await ask<{ focus: number }>((done) => display.client.GetInputFocus(done))).focus
  return window === NO_WINDOW || window === POINTER_ROOT || window === display.root ? null : window
}

/** The active window, or null for an empty desktop or a program without a window. */
export async function readFrontWindow(display: Display): Promise<number | null> {
  const window = await readActiveWindow(display)
  if (window !== null) return window
  await wait(CHANGE_MS)
  return readActiveWindow(display)
}

export interface WindowClass {
  /** The program's own name for the window, such as "xterm". */
  readonly instance: string
  /** The name of the program, such as "XTerm". */
  readonly className: string
}

export async function readWindowClass(display: Display, window: number): Promise<WindowClass> {
  const property = await display.readProperty(window, await display.atom('WM_CLASS'))
  const [instance = '', className = ''] = property.data.toString('latin1').split('\0')
  return { instance, className }
}
