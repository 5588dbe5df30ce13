import { app } from '../app/app'
import type { BrowserWindow } from '../windows/window'

/** What a menu item gets from its role. A role without `run` exists only on a Mac. */
export interface MenuRole {
  readonly label: string
  readonly accelerator?: string
  run?(window: BrowserWindow | undefined): void
}

function inWindow(label: string, accelerator: string | undefined, run: (window: BrowserWindow) => void): MenuRole {
  return { label, accelerator, run: (window) => window && run(window) }
}

function zoomBy(factor: number) {
  return ({ webContents }: BrowserWindow) => webContents.setZoomFactor(webContents.getZoomFactor() * factor)
}

/** By role in lower case, since Electron ignores the case. */
const ROLES: Record<string, MenuRole> = {
  quit: { label: 'Quit', accelerator: 'Command+Q', run: () => app.quit() },
  close: inWindow('Close Window', 'Command+W', (window) => window.close()),
  minimize: inWindow('Minimize', 'Command+M', (window) => window.minimize()),
  zoom: inWindow('Zoom', undefined, (window) => (window.isMaximized() ? window.unmaximize() : window.maximize())),
  togglefullscreen: inWindow('Toggle Full Screen', 'F11', (window) => window.setFullScreen(!window.isFullScreen())),
  reload: inWindow('Reload', 'Command+R', ({ webContents }) => webContents.reload()),
  forcereload: inWindow('Force Reload', 'Command+Shift+R', ({ webContents }) => webContents.reloadIgnoringCache()),
  toggledevtools: inWindow('Toggle Developer Tools', 'F12', ({ webContents }) => webContents.openDevTools()),
  resetzoom: inWindow('Actual Size', 'Command+0', ({ webContents }) => webContents.setZoomFactor(1)),
  zoomin: inWindow('Zoom In', 'Command+Plus', zoomBy(1.1)),
  zoomout: inWindow('Zoom Out', 'Command+-', zoomBy(1 / 1.1)),
  undo: inWindow('Undo', 'Command+Z', ({ webContents }) => webContents.undo()),
  redo: inWindow('Redo', 'Command+Shift+Z', ({ webContents }) => webContents.redo()),
  cut: inWindow('Cut', 'Command+X', ({ webContents }) => webContents.cut()),
  copy: inWindow('Copy', 'Command+C', ({ webContents }) => webContents.copy()),
  paste: inWindow('Paste', 'Command+V', ({ webContents }) => webContents.paste()),
  pasteandmatchstyle: inWindow('Paste and Match Style', 'Command+Shift+V', ({ webContents }) =>
    webContents.pasteAndMatchStyle(),
  ),
  selectall: inWindow('Select All', 'Command+A', ({ webContents }) => webContents.selectAll()),

  about: { label: 'About' },
  services: { label: 'Services' },
  hide: { label: 'Hide' },
  hideothers: { label: 'Hide Others' },
  unhide: { label: 'Show All' },
  front: { label: 'Bring All to Front' },
  help: { label: 'Help' },
}

export function findMenuRole(name: string): MenuRole {
  const role = ROLES[name.toLowerCase()]
  if (role === undefined) throw new Error(`host: the menu role ${name} is not available`)
  return role
}
