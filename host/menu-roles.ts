/*
 * Carries out a menu role by calling the matching method of a window or of its web contents.
 * Quitting needs no window and is handled apart; the other roles are looked up in a table of
 * actions.
 */
import { app } from './app'
import type { BrowserWindow } from './window'

type RoleAction = (window: BrowserWindow) => void

/**
 * Steps multiply the current zoom: two steps in from 1 give 1.44, and a step out undoes a step in,
 * apart from rounding.
 */
const zoom =
  (factor: number): RoleAction =>
  ({ webContents }) =>
    webContents.setZoomFactor(webContents.getZoomFactor() * factor)

const ACTIONS: Record<string, RoleAction> = {
  close: (window) => window.close(),
  minimize: (window) => window.minimize(),
  togglefullscreen: (window) => window.setFullScreen(!window.isFullScreen()),
  reload: ({ webContents }) => webContents.reload(),
  forceReload: ({ webContents }) => webContents.reloadIgnoringCache(),
  resetZoom: ({ webContents }) => webContents.setZoomFactor(1),
  zoomIn: zoom(1.2),
  zoomOut: zoom(1 / 1.2),
  undo: ({ webContents }) => webContents.undo(),
  redo: ({ webContents }) => webContents.redo(),
  cut: ({ webContents }) => webContents.cut(),
  copy: ({ webContents }) => webContents.copy(),
  paste: ({ webContents }) => webContents.paste(),
  delete: ({ webContents }) => webContents.delete(),
  selectAll: ({ webContents }) => webContents.selectAll(),
}

/** Does what a menu item of this role stands for, in the window that has the focus. */
export function runMenuRole(role: string, window: BrowserWindow | undefined): void {
  if (role === 'quit') {
    app.quit()
    return
  }
  // The role is checked before the window, so an unknown role throws even without a focused
  // window, where a known one does nothing.
  const action = ACTIONS[role]
  if (action === undefined) throw new Error(`host: the menu role ${role} is not available`)
  if (window !== undefined) action(window)
}
