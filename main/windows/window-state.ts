import { BrowserWindow } from 'electron'
import type { IpcServer } from '#main/ipc/ipc-server'
import { sendToWindow } from '#main/ipc/push'
import { platformChannels } from '#shared/ipc/channels'
import type { WindowState } from '#shared/ipc/window-state'

const WINDOW_STATE_EVENTS = ['show', 'hide', 'focus', 'blur', 'minimize', 'restore'] as const

const readWindowState = (window: BrowserWindow): WindowState => ({
  visible: window.isVisible() && !window.isMinimized(),
  focused: window.isFocused(),
})

/** Tells every page about its own window whenever one of them changes. */
export function watchWindowState(window: BrowserWindow): void {
  const tellAll = () => {
    for (const each of BrowserWindow.getAllWindows()) {
      if (!each.isDestroyed())
        sendToWindow(each, platformChannels.notification.windowStateChanged, readWindowState(each))
    }
  }
  for (const event of WINDOW_STATE_EVENTS) window.on(event as 'show', tellAll)
}

export function registerWindowStateSyncHandler(ipc: IpcServer): void {
  ipc.createSyncIpcHandler(platformChannels.notification.getWindowStateSync, (page) => {
    const window = BrowserWindow.fromWebContents(page)
    return window === null ? { visible: false, focused: false } : readWindowState(window)
  })
}
