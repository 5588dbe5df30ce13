import { EventEmitter } from 'node:events'
import { emitOnApp } from '../app/app-events'
import { runtime } from '../browser/runtime'
import type { BrowserWindow } from './window'

interface WindowEvents {
  created: [window: BrowserWindow]
  closed: [window: BrowserWindow]
  focus: [window: BrowserWindow]
  blur: [window: BrowserWindow]
  /** The window was asked to close and stays. */
  kept: [window: BrowserWindow]
}

/** Window events for the application object. */
export const windowEvents = new EventEmitter<WindowEvents>()

/** Focus that moves between two of our windows is nowhere for a moment. */
const RESIGN_DELAY_MS = 100

let isActive = false
let resigning: NodeJS.Timeout | undefined
let focused: BrowserWindow | undefined
let isReported = false

export function focusedWindow(): BrowserWindow | undefined {
  return focused
}

/** With a window manager, the focus follows its active window. */
export async function followFocus(findWindow: (x11Id: number) => BrowserWindow | undefined): Promise<void> {
  await runtime().display?.followActiveWindow((id) => {
    isReported = true
    moveFocus(findWindow(id))
  })
}

/** Without one, the focus is where the application last put it. */
export function expectFocus(window: BrowserWindow): void {
  if (!isReported) moveFocus(window)
}

export function expectBlur(window: BrowserWindow): void {
  if (!isReported) dropFocus(window)
}

export function dropFocus(window: BrowserWindow): void {
  if (focused === window) moveFocus(undefined)
}

/** The application is active while one of its windows has the focus. */
function followActivity(): void {
  clearTimeout(resigning)
  if (focused !== undefined) setActive(true)
  else resigning = setTimeout(setActive, RESIGN_DELAY_MS, false).unref()
}

function setActive(active: boolean): void {
  if (active === isActive) return
  isActive = active
  emitOnApp(active ? 'did-become-active' : 'did-resign-active')
}

function moveFocus(window: BrowserWindow | undefined): void {
  const before = focused
  if (before === window) return
  focused = window
  followActivity()
  if (before !== undefined && !before.isDestroyed()) {
    before.emit('blur')
    windowEvents.emit('blur', before)
  }
  if (window !== undefined) {
    window.emit('focus')
    windowEvents.emit('focus', window)
  }
}
