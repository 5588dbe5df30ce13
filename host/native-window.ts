import type { WindowBounds, WindowReport } from './browser'
import { runtime } from './runtime'

export type WindowState = WindowReport['state']

export interface WindowListener {
  onBounds(bounds: WindowBounds, state: WindowState): void
  onFocus(): void
}

const listeners = new Map<number, WindowListener>()

/** The browser's window behind a BrowserWindow. Commands are carried out in order, once it exists. */
export class NativeWindow {
  private last: Promise<unknown>

  constructor(
    private readonly opening: Promise<number>,
    listener: WindowListener,
  ) {
    this.last = opening.then((id) => listeners.set(id, listener))
  }

  setBounds(bounds: WindowBounds): void {
    this.enqueue((id) => applyBounds(id, bounds))
  }

  setState(windowState: WindowState): void {
    this.enqueue((windowId) =>
      runtime().browser.devTools.send('Browser.setWindowBounds', { windowId, bounds: { windowState } }),
    )
  }

  setFocused(focused: boolean): void {
    this.enqueue((id) => runtime().browser.call('windows.update', id, { focused }))
  }

  setZoomFactor(factor: number): void {
    this.enqueue(async (id) => runtime().browser.call('tabs.setZoom', await readTabId(id), factor))
  }

  private enqueue(command: (id: number) => Promise<unknown>): void {
    // A window that was closed meanwhile needs no command.
    this.last = this.last.then(async () => command(await this.opening)).catch(() => {})
  }
}

/** A window without the browser's own controls. */
export async function openNativeWindow(address: string, bounds: WindowBounds, isHidden: boolean): Promise<number> {
  const state = isHidden ? { state: 'minimized' } : {}
  const { id } = await runtime().browser.call<WindowReport>('windows.create', { type: 'popup', url: address, ...state })
  await applyBounds(id, bounds)
  return id
}

async function applyBounds(windowId: number, { x: left, y: top, width, height }: WindowBounds): Promise<void> {
  // The extension's own function refuses bounds that lie mostly outside of the screen.
  const bounds = { left, top, width, height }
  await runtime().browser.devTools.send('Browser.setWindowBounds', { windowId, bounds })
}

/** The window that a page opened by itself. What the browser would show as a tab moves to a window of its own. */
export async function findNativeWindow(targetId: string): Promise<number> {
  const { browser } = runtime()
  const { windowId } = await browser.devTools.send('Browser.getWindowForTarget', { targetId })
  const { type } = await browser.call<{ type: string }>('windows.get', windowId)
  if (type === 'popup') return windowId
  const moved = await browser.call<WindowReport>('windows.create', { type: 'popup', tabId: await readTabId(windowId) })
  return moved.id
}

/** Passes on what the browser tells of its windows: their bounds, and which has the focus. */
export function followNativeWindows(onFocusLost: () => void): void {
  runtime().browser.onReport((event, value) => {
    if (event === 'bounds') {
      const { id, left, top, width, height, state } = value as WindowReport
      listeners.get(id)?.onBounds({ x: left, y: top, width, height }, state)
    }
    if (event === 'focus') {
      const listener = listeners.get(value as number)
      if (listener === undefined) onFocusLost()
      else listener.onFocus()
    }
  })
}

async function readTabId(windowId: number): Promise<number> {
  const [tab] = await runtime().browser.call<{ id: number }[]>('tabs.query', { windowId, active: true })
  return Number(tab?.id)
}
