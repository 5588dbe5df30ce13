/*
 * Gives the application a window object that answers at once while the browser's real window
 * follows behind. Commands such as setBounds() go to NativeWindow and change the object's own
 * state in the same call. Reports from the browser arrive through the callbacks set in the
 * constructor and pass through the same enterState() and moveTo(), which emit only on a
 * difference. The page belongs to WebContents, whose 'destroyed' event ends the window. Open
 * windows are kept in one map by id, and the focus is shared through the functions of
 * window-events.
 */
import type { BrowserPage, WindowBounds } from './browser'
import { emitPreventable, HostEvent, HostObject } from './host-object'
import {
  findNativeWindow,
  followNativeWindows,
  NativeWindow,
  openNativeWindow,
  type WindowState,
} from './native-window'
import { recordOnly, registerTarget, removeTarget } from './recorder'
import { screen } from './screen'
import { WebContents, type WebPreferences } from './web-contents'
import { dropFocus, expectBlur, expectFocus, focusedWindow, followFocus, windowEvents } from './window-events'
import type { WindowRequest } from './window-requests'
import type { Rectangle, WindowManners } from './x11/window'

export interface WindowOptions {
  x?: number
  y?: number
  width?: number
  height?: number
  minWidth?: number
  minHeight?: number
  title?: string
  show?: boolean
  frame?: boolean
  /** The page's own background counts: where it draws nothing the window is not there. */
  transparent?: boolean
  focusable?: boolean
  alwaysOnTop?: boolean
  skipTaskbar?: boolean
  webPreferences?: WebPreferences
}

/**
 * The normal state has no entry: entering it emits only the 'left' event of the state before.
 */
const STATE_EVENTS: Partial<Record<WindowState, { entered: string; left: string }>> = {
  minimized: { entered: 'minimize', left: 'restore' },
  maximized: { entered: 'maximize', left: 'unmaximize' },
  fullscreen: { entered: 'enter-full-screen', left: 'leave-full-screen' },
}

const windows = new Map<number, BrowserWindow>()
let lastId = 0

/**
 * The browser's window appears a moment after the object; until then, and while commands are on their way,
 * the object answers from its own state.
 */
export class BrowserWindow extends HostObject {
  readonly id: number
  readonly webContents: WebContents
  private readonly native: NativeWindow
  private bounds: WindowBounds
  /**
   * Where the window was when last in the normal state; moveTo() leaves it alone in the other
   * states.
   */
  private normalBounds: WindowBounds
  /**
   * Lower limits that setBounds() applies to width and height; 0 sets no limit.
   */
  private minimumSize: [number, number]
  private state: WindowState = 'normal'
  private visible: boolean
  private title: string
  private manners: WindowManners
  /**
   * Starts as an empty function so that setIgnoreMouseEvents() can call it without a check.
   */
  private stopForwardingMouse = () => {}
  private destroyed = false

  /** @param popup the page of a window that another page has opened already */
  constructor(options: WindowOptions = {}, popup?: BrowserPage) {
    super()
    lastId += 1
    this.id = lastId
    const { width = 800, height = 600 } = options
    const { x, y } = centerOnScreen(width, height)
    // A coordinate that is given wins on its own: with only x set, y is still centred.
    this.bounds = { x: options.x ?? x, y: options.y ?? y, width, height }
    this.normalBounds = this.bounds
    this.minimumSize = [options.minWidth ?? 0, options.minHeight ?? 0]
    this.title = options.title ?? ''
    this.visible = options.show !== false
    this.manners = readManners(options)
    const { webPreferences = {}, transparent = false } = options
    this.webContents = new WebContents(webPreferences, transparent)
    const { startAddress } = this.webContents
    // A popup's window exists already and is looked up by its page's target; otherwise a new one
    // is opened at the start address. Either way this is a promise, and the constructor does not
    // wait for it.
    const opening =
      popup === undefined ? openNativeWindow(startAddress, this.bounds) : findNativeWindow(popup.targetId, this.bounds)
    this.native = new NativeWindow(opening, {
      onFailure: () => this.destroy(),
      onBounds: (bounds, state) => this.receiveBounds(bounds, state),
      onTitle: (title) => this.receiveTitle(title),
      onZoom: (factor) => this.webContents.receiveZoomFactor(factor),
    })
    this.followPage()
    if (popup !== undefined) this.webContents.adopt(popup)
    // The window is in the map and registered before 'created' goes out, so a listener can already
    // find it with fromId().
    windows.set(this.id, this)
    registerTarget(`BrowserWindow:${this.id}`, this)
    registerTarget(`WebContents:${this.webContents.id}`, this.webContents)
    windowEvents.emit('created', this)
    // Calls the native window directly because reveal() would return at once: visible is already
    // true here. So no 'show' event is emitted for a window that starts visible.
    if (this.visible) {
      this.native.show(this.manners, true)
      expectFocus(this)
    }
  }

  static getAllWindows(): BrowserWindow[] {
    // A new array, so a caller can close windows while going through it.
    return [...windows.values()]
  }

  static getFocusedWindow(): BrowserWindow | null {
    return focusedWindow() ?? null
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
    // For a window that is already visible reveal() does nothing, but focus() still brings it
    // forward as the focused one.
    this.reveal(true)
    this.focus()
  }

  showInactive(): void {
    this.reveal(false)
  }

  hide(): void {
    if (!this.visible) return
    // Cleared first, because receiveBounds() ignores reports about a window that is not visible.
    this.visible = false
    this.native.hide(this.webContents.isThrottled)
    expectBlur(this)
    this.emit('hide')
  }

  focus(): void {
    if (!this.visible) return
    this.native.setFocused(true)
    expectFocus(this)
  }

  blur(): void {
    this.native.setFocused(false)
    expectBlur(this)
  }

  minimize(): void {
    this.native.setState('minimized')
    // The state changes without waiting for the browser. When its report of 'minimized' arrives,
    // enterState() finds no difference and emits nothing twice.
    this.enterState('minimized')
    expectBlur(this)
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
    return focusedWindow() === this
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
    // A copy, so that a caller who changes it does not move the window's own record.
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
    // Fields missing from the changes keep their present value, then the minimum size applies.
    // With a minimum of 300 by 200, a request for 250 by 400 gives 300 by 400.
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

  isAlwaysOnTop(): boolean {
    return this.manners.states.includes('_NET_WM_STATE_ABOVE')
  }

  setAlwaysOnTop(isOnTop: boolean): void {
    this.setManner('_NET_WM_STATE_ABOVE', isOnTop)
  }

  setVisibleOnAllWorkspaces(isEverywhere: boolean): void {
    this.setManner('_NET_WM_STATE_STICKY', isEverywhere)
  }

  setSkipTaskbar(isSkipped: boolean): void {
    this.setManner('_NET_WM_STATE_SKIP_TASKBAR', isSkipped)
  }

  isFocusable(): boolean {
    return this.manners.isFocusable
  }

  setFocusable(isFocusable: boolean): void {
    this.changeManners({ ...this.manners, isFocusable })
  }

  setIgnoreMouseEvents(isIgnored: boolean, { forward = false } = {}): void {
    // The earlier forwarding has to end first, or its stop function would be overwritten and two
    // could run together. The bounds are passed as a function so that later moves of the window
    // are seen.
    this.stopForwardingMouse()
    this.native.setMouseThrough(isIgnored)
    this.stopForwardingMouse = this.webContents.forwardMouse(isIgnored && forward, () => this.bounds)
  }

  /** Names the window on the X display for other programs; 0 while it is being opened. */
  getMediaSourceId(): string {
    return `window:${this.native.x11Id}:0`
  }

  isOnDisplay(x11Id: number): boolean {
    return this.native.x11Id === x11Id
  }

  getTitle(): string {
    return this.title
  }

  setTitle(title: string): void {
    // Holds until the page reports a title, which replaces it unless a 'page-title-updated'
    // listener prevents that.
    this.title = title
  }

  close(): void {
    if (this.agreesToClose()) this.webContents.close()
  }

  /** Closes without asking anybody. */
  destroy(): void {
    // The window's own cleanup is not done here but in end(), once the contents emit 'destroyed'.
    this.webContents.destroy()
  }

  private setManner(state: WindowManners['states'][number], isOn: boolean): void {
    // Taking the state out before adding it keeps it from appearing twice when it is switched on
    // again.
    const others = this.manners.states.filter((known) => known !== state)
    this.changeManners({ ...this.manners, states: isOn ? [...others, state] : others })
  }

  private changeManners(manners: WindowManners): void {
    this.manners = manners
    this.native.changeManners(manners)
  }

  private followPage(): void {
    const contents = this.webContents
    contents.once('destroyed', () => this.end())
    contents.once('-first-paint', () => this.emit('ready-to-show', new HostEvent()))
    contents.on('unresponsive', () => this.emit('unresponsive'))
    contents.on('responsive', () => this.emit('responsive'))
    contents.on('-outline', (outline: Rectangle[]) => this.native.setShape(outline))
    contents.on('-zoom', (factor: number) => this.native.setZoomFactor(factor))
    // The new window is built around the page that is already open, with the options decided for
    // it. Only then does the opener's contents announce it, so listeners receive a complete
    // object.
    contents.on('-popup', (popup: BrowserPage, request: WindowRequest, options: WindowOptions) => {
      const window = new BrowserWindow(options, popup)
      contents.emit('did-create-window', window, { ...request, options, referrer: { url: '', policy: 'default' } })
    })
    // The contents put the question of closing to the same 'close' event that close() uses, so a
    // listener can object on either way.
    contents.unload.mayClose = () => this.agreesToClose()
    contents.on('-kept', () => windowEvents.emit('kept', this))
  }

  private agreesToClose(): boolean {
    // A prevented 'close' event means no. Windows that stay are also announced as 'kept', for
    // those who wait for the outcome.
    const agrees = !emitPreventable(this, 'close')
    if (!agrees) windowEvents.emit('kept', this)
    return agrees
  }

  private reveal(takesFocus: boolean): void {
    if (this.visible) return
    this.visible = true
    this.native.show(this.manners, takesFocus)
    this.emit('show')
  }

  /** A window bears the name of its page, unless the application objects. */
  private receiveTitle(title: string): void {
    // The contents take the new title even if the application then keeps the window from showing
    // it.
    this.webContents.receiveTitle(title)
    const event = new HostEvent()
    this.emit('page-title-updated', event, title, true)
    if (!event.defaultPrevented) this.title = title
  }

  private receiveBounds(bounds: WindowBounds, state: WindowState): void {
    // What happens to a hidden window is the browser's own business.
    if (!this.visible) return
    // The state must change before the bounds. For a report of a maximised window of 1920 by 1040,
    // moveTo() then sees 'maximized' and leaves normalBounds at, say, 800 by 600. The bounds of a
    // minimised window are not taken over.
    this.enterState(state)
    if (state !== 'minimized') this.moveTo(bounds)
  }

  private enterState(state: WindowState): void {
    if (state === this.state) return
    const before = STATE_EVENTS[this.state]
    // Set before the events, so listeners see the new state. Going from maximised to full screen
    // emits 'unmaximize' and then 'enter-full-screen'.
    this.state = state
    if (before !== undefined) this.emit(before.left)
    const now = STATE_EVENTS[state]
    if (now !== undefined) this.emit(now.entered)
  }

  private moveTo(bounds: WindowBounds): void {
    const { x, y, width, height } = this.bounds
    this.bounds = bounds
    if (this.state === 'normal') this.normalBounds = bounds
    // Compared with the old values, so the browser's echo of a setBounds() call stays silent. One
    // change can emit both events.
    if (x !== bounds.x || y !== bounds.y) this.emit('move')
    if (width !== bounds.width || height !== bounds.height) this.emit('resize')
  }

  private end(): void {
    // The window is marked and out of the map before any event, so a 'closed' listener no longer
    // finds it among the open ones. dropFocus() emits 'blur' first if this window had the focus.
    this.destroyed = true
    windows.delete(this.id)
    removeTarget(`BrowserWindow:${this.id}`)
    removeTarget(`WebContents:${this.webContents.id}`)
    dropFocus(this)
    this.emit('closed')
    windowEvents.emit('closed', this)
  }
}

function centerOnScreen(width: number, height: number): { x: number; y: number } {
  // Centres within the work area but never starts left of it or above it. In 1920 by 1040 at 0, 0
  // a window of 800 by 600 goes to 560, 220; one 2000 wide would start at -40 and goes to 0.
  const { workArea } = screen.getPrimaryDisplay()
  return {
    x: Math.max(workArea.x, Math.round(workArea.x + (workArea.width - width) / 2)),
    y: Math.max(workArea.y, Math.round(workArea.y + (workArea.height - height) / 2)),
  }
}

/**
 * The defaults differ: frame and focusable hold unless they are false, while the two states are
 * off unless asked for.
 */
function readManners({ frame, focusable, alwaysOnTop, skipTaskbar }: WindowOptions): WindowManners {
  return {
    hasFrame: frame !== false,
    isFocusable: focusable !== false,
    states: [
      ...(alwaysOnTop ? (['_NET_WM_STATE_ABOVE'] as const) : []),
      ...(skipTaskbar ? (['_NET_WM_STATE_SKIP_TASKBAR'] as const) : []),
    ],
  }
}

export async function followWindows(): Promise<void> {
  followNativeWindows()
  // An X11 id that belongs to none of these windows finds undefined, which takes the focus from
  // the window that had it.
  await followFocus((x11Id) => BrowserWindow.getAllWindows().find((window) => window.isOnDisplay(x11Id)))
}

// Looks and habits of other systems, without which a window is still a window.
const COSMETIC_METHODS = `
  setVibrancy setBackgroundMaterial setBackgroundColor setHasShadow setOpacity setIcon
  setWindowButtonPosition setWindowButtonVisibility setTitleBarOverlay setHiddenInMissionControl setContentProtection
  setMenu removeMenu setAutoHideMenuBar setMenuBarVisibility setDocumentEdited setRepresentedFilename
  setResizable setMovable setMinimizable setMaximizable setFullScreenable setClosable setProgressBar flashFrame moveTop`

// Without trim() the line break at the start would give an empty first name.
recordOnly(BrowserWindow, COSMETIC_METHODS.trim().split(/\s+/))
