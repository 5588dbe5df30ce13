import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'

/** Emits an event as Electron does, and returns whether a listener prevented its default. */
export function emitPreventable(target: Pick<EventEmitter, 'emit'>, name: string): boolean {
  let isPrevented = false
  target.emit(name, {
    preventDefault() {
      isPrevented = true
    },
  })
  return isPrevented
}

/** A window that closes, reloads and is destroyed as Electron's does. `onSend` plays its page. */
export function createFakeWindow(id: number, onSend: (channel: string, payload: unknown) => void = () => {}) {
  const state = { destroyed: false, crashed: false, reloads: 0 }
  const webContents = Object.assign(new EventEmitter(), {
    send: onSend,
    isDestroyed: () => state.destroyed,
    isCrashed: () => state.crashed,
    reload() {
      state.reloads += 1
    },
  })
  const fake = Object.assign(new EventEmitter(), {
    id,
    webContents,
    isDestroyed: () => state.destroyed,
    close() {
      if (!emitPreventable(fake, 'close')) fake.destroy()
    },
    destroy() {
      state.destroyed = true
      fake.emit('closed')
    },
  })
  return { window: fake as unknown as BrowserWindow, state }
}
