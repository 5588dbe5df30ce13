import { EventEmitter } from 'node:events'
import type { BrowserWindow, Screen } from 'electron'
import type { HudWindowManagerOptions } from './hud-window-manager'

/** A fake window. User-visible calls are recorded in `shown`. */
export class FakeWindow extends EventEmitter {
  readonly shown: string[] = []
  isPageBroken = false
  private visible = false
  private focused = false
  private destroyed = false
  private bounds = { x: 0, y: 0, width: 0, height: 0 }
  readonly webContents = Object.assign(new EventEmitter(), {
    setWindowOpenHandler() {},
    getZoomFactor: () => 1,
    insertCSS: async () => '',
  })

  async loadURL(): Promise<void> {
    if (!this.isPageBroken) return
    this.webContents.emit('did-fail-load', {}, -102, 'ERR_CONNECTION_REFUSED', '', true)
    throw new Error('ERR_CONNECTION_REFUSED')
  }

  isVisible = () => this.visible
  isFocused = () => this.focused
  isDestroyed = () => this.destroyed
  getBounds = () => this.bounds

  setBounds(bounds: typeof this.bounds): void {
    this.bounds = bounds
  }

  showInactive(): void {
    this.visible = true
    this.shown.push('shown')
  }

  hide(): void {
    if (this.visible) this.shown.push('hidden')
    this.visible = false
  }

  focus(): void {
    this.focused = true
    this.emit('focus')
  }

  setIgnoreMouseEvents(ignore: boolean): void {
    if (this.visible) this.shown.push(ignore ? 'clicks pass through' : 'takes clicks')
  }

  destroy(): void {
    this.destroyed = true
    this.emit('closed')
  }

  setAlwaysOnTop(): void {}
  setVisibleOnAllWorkspaces(): void {}
  setFocusable(): void {}

  asBrowserWindow = () => this as unknown as BrowserWindow
}

export const area = { x: 0, y: 0, width: 1280, height: 900 }
const display = { id: 7, bounds: area, workArea: area, scaleFactor: 2 }

/** A screen, and the windows that are opened on it. */
export function createFakeScreen() {
  const windows: FakeWindow[] = []
  const cursor = { x: 0, y: 0 }
  const page = { isBroken: false }
  let version = 0
  const screen = Object.assign(new EventEmitter(), {
    getAllDisplays: () => [display],
    getPrimaryDisplay: () => display,
    getDisplayNearestPoint: () => display,
    getCursorScreenPoint: () => cursor,
  })
  const options = {
    baseUrl: 'http://localhost',
    bridgePath: '',
    platform: { os: 'mac', nativeOs: 'mac', osVersion: '', isPackaged: false },
    screen: screen as unknown as Screen,
    log: { info() {}, warn() {}, error() {} },
    createWindow() {
      const window = new FakeWindow()
      window.isPageBroken = page.isBroken
      windows.push(window)
      return window.asBrowserWindow()
    },
    adoptWindow() {},
    showCopyMenu() {},
    nextPresentationVersion() {
      version += 1
      return version
    },
  } satisfies Partial<HudWindowManagerOptions>
  return { windows, cursor, page, options }
}
