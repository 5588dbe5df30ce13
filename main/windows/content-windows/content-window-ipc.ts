import type { BrowserWindow, WebContents } from 'electron'
import type { IpcServer } from '#main/ipc/ipc-server'
import { sendToWindow } from '#main/ipc/push'
import type { Os } from '#main/lib/host-platform'
import { platformChannels } from '#shared/ipc/channels'
import type { ContentWindowController } from './content-window-controller'
import { installContentWindowInput, type WindowInput } from './content-window-input'

const channels = platformChannels.contentWindows

export interface ContentWindowIpcOptions {
  readonly ipc: IpcServer
  readonly os: Os
  readonly controller: ContentWindowController
  getWindows(): readonly BrowserWindow[]
  resolveScope(clientId: string): Promise<string>
  currentToken(): Promise<string | null>
  /** Shows a route in the main window, and rejects when its page does not take it. */
  navigate(route: string): Promise<void>
}

/** Serves the content-window channels to the window manager's windows; overlays have no part in them. */
export function registerContentWindowIpc(options: ContentWindowIpcOptions): void {
  const { ipc, controller, getWindows } = options

  const findWindow = (page: WebContents) =>
    getWindows().find((window) => !window.isDestroyed() && window.webContents === page)

  function requireWindow(page: WebContents): BrowserWindow {
    const window = findWindow(page)
    if (window === undefined) throw new Error('Permission denied for content window sender')
    return window
  }

  const inputs = new WeakMap<BrowserWindow, WindowInput>()

  function findInput(page: WebContents): WindowInput | undefined {
    const window = findWindow(page)
    if (window === undefined || options.os !== 'mac') return undefined
    if (!inputs.has(window)) inputs.set(window, installContentWindowInput(window))
    return inputs.get(window)
  }

  ipc.createIpcListener(channels.inputRegions, (page, regions) => findInput(page)?.regions(regions))
  ipc.createIpcListener(channels.resolveInput, (page, point, input) => void findInput(page)?.resolve(point, input))
  ipc.createSyncIpcHandler(channels.getSync, (page) => {
    const window = findWindow(page)
    return window === undefined ? null : controller.snapshot(window)
  })
  ipc.createIpcListener(channels.received, (page, requestId, answering) => {
    const window = findWindow(page)
    if (window !== undefined) controller.received(window, requestId, answering)
  })
  ipc.createSenderIpcHandler(channels.reply, (page, requestId, allowed) =>
    controller.reply(requireWindow(page), requestId, allowed),
  )
  ipc.createSenderIpcHandler(channels.ready, (page) => controller.ready(requireWindow(page)))
  ipc.createSenderIpcHandler(channels.open, async (page, target, clientId) => {
    requireWindow(page)
    if (options.os !== 'mac') throw new Error('Invalid platform for content windows')
    return controller.open(await options.resolveScope(clientId), target)
  })
  ipc.createSenderIpcHandler(channels.navigate, (page, route) => {
    requireWindow(page)
    return options.navigate(route)
  })
  ipc.createSenderIpcHandler(channels.notifyChange, async (page, change, token) => {
    const sender = requireWindow(page)
    if (token !== (await options.currentToken())) return
    for (const window of getWindows()) if (window !== sender) sendToWindow(window, channels.contentChanged, change)
  })
}
