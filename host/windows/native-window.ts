import { setTimeout as delay } from 'node:timers/promises'
import type { WindowBounds, WindowReport } from '../browser/browser'
import { runtime } from '../browser/runtime'
import { followCloseRequests } from '../x11/close-requests'
import type { Rectangle, WindowManners, X11Window } from '../x11/window'

export type WindowState = WindowReport['state']

interface WindowListener {
  /** The window could not be opened. */
  onFailure(error: Error): void
  onBounds(bounds: WindowBounds, state: WindowState): void
  onIconified(isIconified: boolean): void
  onTitle(title: string): void
  onZoom(factor: number): void
}

interface OpenWindow {
  id: number
  /** Only with a display. */
  x11: X11Window | undefined
}

const LET_GO_MS = 500
const listeners = new Map<number, WindowListener>()

/** The browser window behind a BrowserWindow, initially hidden. Commands run in order once it exists. */
export class NativeWindow {
  /** Its X11 window id, once known. */
  x11Id = 0
  private last: Promise<unknown>

  constructor(
    private readonly opening: Promise<OpenWindow>,
    listener: WindowListener,
  ) {
    this.last = opening.then(
      ({ id, x11 }) => {
        this.x11Id = x11?.id ?? 0
        listeners.set(id, listener)
        if (x11 !== undefined) x11.onIconified = listener.onIconified
      },
      (error) => {
        if (!runtime().browser.isClosing) listener.onFailure(error)
      },
    )
  }

  show(manners: WindowManners, takesFocus: boolean): void {
    this.enqueue(({ id, x11 }) => x11?.show(manners, takesFocus) ?? applyState(id, 'normal'))
  }

  /** @param isPaused whether the page is told that it is hidden, where the browser supports that */
  hide(isPaused: boolean): void {
    this.enqueue(async ({ id, x11 }) => {
      if (x11 !== undefined) {
        x11.hide()
        await untilResizable(id)
      } else if (isPaused) await applyState(id, 'minimized')
    })
  }

  changeManners(manners: WindowManners): void {
    this.enqueue(({ x11 }) => x11?.changeManners(manners))
  }

  setMouseThrough(isThrough: boolean): void {
    this.enqueue(({ x11 }) => x11?.setMouseThrough(isThrough))
  }

  setShape(parts: readonly Rectangle[]): void {
    this.enqueue(({ x11 }) => x11?.setShape(parts))
  }

  setBounds(bounds: WindowBounds): void {
    this.enqueue(({ id }) => applyBounds(id, bounds))
  }

  setMinimumSize(size: readonly [width: number, height: number]): void {
    this.enqueue(({ x11 }) => x11?.setMinimumSize(size))
  }

  setState(state: WindowState): void {
    this.enqueue(({ id }) => applyState(id, state))
  }

  setFocused(focused: boolean): void {
    this.enqueue(({ id }) => runtime().browser.call('windows.update', id, { focused }))
  }

  setZoomFactor(factor: number, isAlone: boolean): void {
    this.enqueue(async ({ id }) => {
      const tabId = await readTabId(id)
      await runtime().browser.call('tabs.setZoomSettings', tabId, { scope: isAlone ? 'per-tab' : 'per-origin' })
      await runtime().browser.call('tabs.setZoom', tabId, factor)
    })
  }

  /** Ends the reports about a window that has closed. */
  forget(): void {
    this.enqueue(({ id }) => listeners.delete(id))
  }

  private enqueue(command: (window: OpenWindow) => unknown): void {
    // Fails only when the window has closed meanwhile.
    this.last = this.last.then(async () => command(await this.opening)).catch(() => {})
  }
}

/** Opens a hidden window without browser controls. */
export async function openNativeWindow(address: string, bounds: WindowBounds): Promise<OpenWindow> {
  const { browser, windowCatcher } = runtime()
  const create = () => browser.call<WindowReport>('windows.create', { type: 'popup', url: address })
  const caught = await windowCatcher?.catchNew(create)
  const { id } = caught?.result ?? (await create())
  await applyBounds(id, bounds)
  return { id, x11: caught?.window }
}

/** Finds the window that a page opened. A tab is moved to a window of its own. */
export async function findNativeWindow(targetId: string, bounds: WindowBounds): Promise<OpenWindow> {
  const { browser, windowCatcher } = runtime()
  const { windowId } = await browser.devTools.send('Browser.getWindowForTarget', { targetId })
  const { type } = await browser.call<{ type: string }>('windows.get', windowId)
  const moveTab = async () =>
    browser.call<WindowReport>('windows.create', { type: 'popup', tabId: await readTabId(windowId) })
  const { id } = type === 'popup' ? { id: windowId } : await moveTab()
  await applyBounds(id, bounds)
  return { id, x11: await windowCatcher?.claimLatest() }
}

/** Forwards the browser's window events to their listeners. */
export function followNativeWindows(onCloseRequest: (x11Id: number) => void): void {
  const { browser, display, windowCatcher } = runtime()
  if (display !== undefined && windowCatcher !== undefined) {
    // Not every display can report these.
    followCloseRequests(display, windowCatcher.browserConnections, onCloseRequest).catch(() => {})
  }
  browser.onReport((event, value) => {
    if (event === 'bounds') {
      const { id, left, top, width, height, state } = value as WindowReport
      listeners.get(id)?.onBounds({ x: left, y: top, width, height }, state)
    }
    if (event === 'title') {
      const { id, title } = value as { id: number; title: string }
      listeners.get(id)?.onTitle(title)
    }
    if (event === 'zoom') {
      const { id, zoomFactor } = value as { id: number; zoomFactor: number }
      listeners.get(id)?.onZoom(zoomFactor)
    }
  })
}

async function applyBounds(windowId: number, { x: left, y: top, width, height }: WindowBounds): Promise<void> {
  // The extension API rejects bounds that are mostly off screen.
  const bounds = { left, top, width, height }
  await runtime().browser.devTools.send('Browser.setWindowBounds', { windowId, bounds })
}

/** The browser resizes no minimised window, and takes a hidden one for minimised until its window manager lets go of it. */
async function untilResizable(windowId: number): Promise<void> {
  const { devTools } = runtime().browser
  for (const start = performance.now(); performance.now() - start < LET_GO_MS; await delay(5)) {
    const { bounds } = await devTools.send('Browser.getWindowBounds', { windowId })
    if (bounds.windowState !== 'minimized') return
  }
}

async function applyState(windowId: number, windowState: WindowState): Promise<void> {
  await runtime().browser.devTools.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
}

async function readTabId(windowId: number): Promise<number> {
  const [tab] = await runtime().browser.call<{ id: number }[]>('tabs.query', { windowId, active: true })
  return Number(tab?.id)
}
