import { EventEmitter } from 'node:events'
import { runtime } from './runtime'
import type { BrowserWindow } from './window'

interface WindowEvents {
  created: [window: BrowserWindow]
  closed: [window: BrowserWindow]
  focus: [window: BrowserWindow]
  blur: [window: BrowserWindow]
  /** The window was asked to close and stays. */
  kept: [window: BrowserWindow]
}

/** Tells the application object what happens to its windows. */
export const windowEvents = new EventEmitter<WindowEvents>()

let focused: BrowserWindow | undefined
let isReported = false

export function focusedWindow(): BrowserWindow | undefined {
  return focused
}

/** With a window manager the focus is where that says. */
export async function followFocus(findWindow: (x11Id: number) => BrowserWindow | undefined): Promise<void> {
  await runtime().display?.followActiveWindow((id) => {
    isReported = true
    moveFocus(findWindow(id))
  })
}

/** Without one, it is where the application sends it. */
export function expectFocus(window: BrowserWindow): void {
  if (!isReported) moveFocus(window)
}

export function expectBlur(window: BrowserWindow): void {
  if (!isReported) dropFocus(window)
}

export function dropFocus(window: BrowserWindow): void {
  if (focused === window) moveFocus(undefined)
}

function moveFocus(window: BrowserWindow | undefined): void {
  const before = focused
  if (before === window) return
  focused = window
  if (before !== undefined) {
    before.emit('blur')
    windowEvents.emit('blur', before)
  }
  if (window !== undefined) {
    window.emit('focus')
    windowEvents.emit('focus', window)
  }
}
