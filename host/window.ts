import { EventEmitter } from 'node:events'
import type { BrowserPage, WindowBounds } from './browser'
import { emitPreventable, HostEvent, HostObject } from './host-object'
import {
  findNativeWindow,
  followNativeWindows,
  NativeWindow,
  openNativeWindow,
  type WindowState,
} from './native-window'
import { runtime } from './runtime'
import { WebContents, type WebPreferences } from './web-contents'
import type { WindowRequest } from './window-requests'

export interface WindowOptions {
  x?: number
  y?: number
  width?: number
  height?: number
  minWidth?: number
  minHeight?: number
  title?: string
  show?: boolean
  webPreferences?: WebPreferences
}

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

const STATE_EVENTS: Partial<Record<WindowState, { entered: string; left: string }>> = {
  minimized: { entered: 'minimize', left: 'restore' },
  maximized: { entered: 'maximize', left: 'unmaximize' },
  fullscreen: { entered: 'enter-full-screen', left: 'leave-full-screen' },
}

const windows = new Map<number, BrowserWindow>()
let focused: BrowserWindow | undefined
let lastId = 0

/**
 * The browser's window appears a moment after the object; until then, and while commands are on their way,
 * the object answers from its own state. To the browser a hidden window is a minimised one.
 */
export class BrowserWindow extends HostObject {
  readonly id: number
  readonly webContents: WebContents
  private readonly native: NativeWindow
  private bounds: WindowBounds
  private normalBounds: WindowBounds
  private minimumSize: [number, number]
  private state: WindowState = 'normal'
  private visible: boolean
  private title: string
  private destroyed = false

  /** @param popup the page of a window that another page has opened already */
  constructor(options: WindowOptions = {}, popup?: BrowserPage) {
    super()
    lastId += 1
    this.id = lastId
    const { x = 60, y = 60, width = 800, height = 600 } = options
    this.bounds = { x, y, width, height }
    this.normalBounds = this.bounds
    this.minimumSize = [options.minWidth ?? 0, options.minHeight ?? 0]
    this.title = options.title ?? ''
    this.visible = options.show !== false
    this.webContents = new WebContents(options.webPreferences ?? {})
    this.followPage()
    this.native = new NativeWindow(popup === undefined ? this.open() : findNativeWindow(popup.targetId), {
      onBounds: (reported, state) => this.receiveBounds(reported, state),
      onFocus: () => moveFocus(this),
    })
    if (popup !== undefined) this.webContents.adopt(popup)
    windows.set(this.id, this)
    windowEvents.emit('created', this)
    if (this.visible) this.expectFocus()
  }

  static getAllWindows(): BrowserWindow[] {
    return [...windows.values()]
  }

  static getFocusedWindow(): BrowserWindow | null {
    return focused ?? null
  }

  static fromId(id: number): BrowserWindow | null {
    return windows.get(id) ?? null
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null
  }

  loadURL(address: string): Promise<void> {
    return this.webContents.loadURL(address)
  }

  reload(): void {
    this.webContents.reload()
  }

  show(): void {
    this.reveal()
    this.focus()
  }

  showInactive(): void {
    this.reveal()
  }

  hide(): void {
    if (!this.visible) return
    this.visible = false
    this.native.setState('minimized')
    this.expectBlur()
    this.emit('hide')
  }

  focus(): void {
    if (!this.visible) return
    this.native.setFocused(true)
    this.expectFocus()
  }

  blur(): void {
    this.native.setFocused(false)
    this.expectBlur()
  }

  minimize(): void {
    this.native.setState('minimized')
    this.enterState('minimized')
    this.expectBlur()
  }

  restore(): void {
    this.native.setState('normal')
    this.enterState('normal')
  }

  maximize(): void {
    this.native.setState('maximized')
    this.enterState('maximized')
  }

  unmaximize(): void {
    this.restore()
  }

  setFullScreen(isFullScreen: boolean): void {
    const state = isFullScreen ? 'fullscreen' : 'normal'
    this.native.setState(state)
    this.enterState(state)
  }

  isVisible(): boolean {
    return this.visible
  }

  isFocused(): boolean {
    return focused === this
  }

  isMinimized(): boolean {
    return this.state === 'minimized'
  }

  isMaximized(): boolean {
    return this.state === 'maximized'
  }

  isFullScreen(): boolean {
    return this.state === 'fullscreen'
  }

  isDestroyed(): boolean {
    return this.destroyed
  }

  getBounds(): WindowBounds {
    return { ...this.bounds }
  }

  getContentBounds(): WindowBounds {
    return this.getBounds()
  }

  getNormalBounds(): WindowBounds {
    return { ...this.normalBounds }
  }

  setBounds(changes: Partial<WindowBounds>): void {
    const [minWidth, minHeight] = this.minimumSize
    const { x, y, width, height } = { ...this.bounds, ...changes }
    const bounds = { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) }
    this.native.setBounds(bounds)
    this.moveTo(bounds)
  }

  setContentBounds(bounds: WindowBounds): void {
    this.setBounds(bounds)
  }

  getSize(): [number, number] {
    return [this.bounds.width, this.bounds.height]
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height })
  }

  setContentSize(width: number, height: number): void {
    this.setSize(width, height)
  }

  getContentSize(): [number, number] {
    return this.getSize()
  }

  getPosition(): [number, number] {
    return [this.bounds.x, this.bounds.y]
  }

  setPosition(x: number, y: number): void {
    this.setBounds({ x, y })
  }

  getMinimumSize(): [number, number] {
    return this.minimumSize
  }

  setMinimumSize(width: number, height: number): void {
    this.minimumSize = [width, height]
  }

  getTitle(): string {
    return this.title
  }

  setTitle(title: string): void {
    this.title = title
  }

  close(): void {
    if (this.agreesToClose()) this.webContents.close()
  }

  /** Closes without asking anybody. */
  destroy(): void {
    this.webContents.destroy()
  }

  private open(): Promise<number> {
    return openNativeWindow(this.webContents.startAddress, this.bounds, this.startsMinimized())
  }

  /** Without a display nobody sees a window, so it need not be minimised to be hidden. */
  private startsMinimized(): boolean {
    return !this.visible && !runtime().isHeadless
  }

  private followPage(): void {
    const contents = this.webContents
    contents.once('destroyed', () => this.end())
    // A minimised window does not paint.
    const readyEvent = this.startsMinimized() ? 'dom-ready' : '-first-paint'
    contents.once(readyEvent, () => this.emit('ready-to-show', new HostEvent()))
    contents.on('-zoom', (factor: number) => this.native.setZoomFactor(factor))
    contents.on('-popup', (popup: BrowserPage, request: WindowRequest, options: WindowOptions) => {
      const window = new BrowserWindow(options, popup)
      contents.emit('did-create-window', window, { ...request, options, referrer: { url: '', policy: 'default' } })
    })
    contents.on('page-title-updated', (event, title: string) => {
      this.title = title
      this.emit('page-title-updated', event, title)
    })
    contents.unload.mayClose = () => this.agreesToClose()
    contents.on('-kept', () => windowEvents.emit('kept', this))
  }

  private agreesToClose(): boolean {
    const agrees = !emitPreventable(this, 'close')
    if (!agrees) windowEvents.emit('kept', this)
    return agrees
  }

  private reveal(): void {
    if (this.visible) return
    this.visible = true
    this.native.setState(this.state)
    this.emit('show')
  }

  private receiveBounds(bounds: WindowBounds, state: WindowState): void {
    // A hidden window is minimised without the application's knowing.
    if (!this.visible) return
    this.enterState(state)
    if (state !== 'minimized') this.moveTo(bounds)
  }

  private enterState(state: WindowState): void {
    if (state === this.state) return
    const before = STATE_EVENTS[this.state]
    this.state = state
    if (before !== undefined) this.emit(before.left)
    const now = STATE_EVENTS[state]
    if (now !== undefined) this.emit(now.entered)
  }

  private moveTo(bounds: WindowBounds): void {
    const { x, y, width, height } = this.bounds
    this.bounds = bounds
    if (this.state === 'normal') this.normalBounds = bounds
    if (x !== bounds.x || y !== bounds.y) this.emit('move')
    if (width !== bounds.width || height !== bounds.height) this.emit('resize')
  }

  /** Without a window manager nobody reports the focus, so it goes where the application sends it. */
  private expectFocus(): void {
    if (runtime().isHeadless) moveFocus(this)
  }

  private expectBlur(): void {
    if (runtime().isHeadless && focused === this) moveFocus(undefined)
  }

  private end(): void {
    this.destroyed = true
    windows.delete(this.id)
    if (focused === this) moveFocus(undefined)
    this.emit('closed')
    windowEvents.emit('closed', this)
  }
}

export function followWindows(): void {
  followNativeWindows(() => moveFocus(undefined))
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
