import { BrowserWindow } from 'electron'
import type { IpcServer } from '#main/ipc/ipc-server'
import { platformChannels } from '#shared/ipc/channels'
import { parseWindowId, validateWindowOpenSpec, validateWindowRoute } from '#shared/ipc/windows'
import { activateWindow, type WindowManager } from './window-manager'

const { windows } = platformChannels

export function registerWindowIpcHandlers(ipc: IpcServer, manager: WindowManager): void {
  ipc.createIpcHandler(windows.open, async (spec) => {
    const window = await manager.open(validateWindowOpenSpec(spec))
    return String(window.id)
  })
  ipc.createIpcHandler(windows.close, (id) => manager.close(parseWindowId(id)))
  ipc.createSenderIpcHandler(windows.focus, (page, id) => {
    if (id !== undefined) {
      manager.focus(parseWindowId(id))
      return
    }
    const window = BrowserWindow.fromWebContents(page)
    if (window !== null) activateWindow(window)
  })
  ipc.createIpcHandler(windows.navigate, (id, route) => manager.navigate(parseWindowId(id), validateWindowRoute(route)))
  ipc.createIpcHandler(windows.list, () => manager.list())
}
