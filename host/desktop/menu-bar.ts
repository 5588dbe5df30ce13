import type { ShortcutPress } from '../preload/browser-keys'
import type { BrowserWindow } from '../windows/window'
import { windowEvents } from '../windows/window-events'
import { matchesAccelerator } from './accelerator'
import { Menu, type MenuItem, toMenuButton } from './menu'
import { askInPage } from './page-dialogs'
import { listTrayMenus } from './tray'

const windowsWithOpenMenu = new WeakSet<BrowserWindow>()

/** There is no menu bar and no tray here. F10 shows both menus in the window, and accelerators work with Ctrl. */
export function installMenuBar(): void {
  windowEvents.on('created', (window) => {
    if (window.isOverlay) return
    window.webContents.on('-shortcut', (press: ShortcutPress) => {
      if (matchesAccelerator('F10', press)) void openMenus(window)
      else findItem(press)?.click(window)
    })
  })
}

function findItem(press: ShortcutPress): MenuItem | undefined {
  const commands = Menu.getApplicationMenu()?.listCommands() ?? []
  return commands.find(({ enabled, accelerator }) => enabled && accelerator && matchesAccelerator(accelerator, press))
}

async function openMenus(window: BrowserWindow): Promise<void> {
  const bar = Menu.getApplicationMenu()?.items.filter(({ visible }) => visible) ?? []
  const menus = [
    ...bar.map(({ label, submenu }) => ({ title: label, items: submenu?.listCommands() ?? [] })),
    ...listTrayMenus().map((menu) => ({ title: '', items: menu.listCommands() })),
  ]
  const entries = menus.flatMap(({ title, items }) => items.map((item) => ({ title, item })))
  if (entries.length === 0 || windowsWithOpenMenu.has(window)) return

  windowsWithOpenMenu.add(window)
  const buttons = entries.map(({ title, item }) => ({ ...toMenuButton(item), group: title }))
  const answer = await askInPage(window, { message: '', buttons, menu: { x: 8, y: 8 } })
  windowsWithOpenMenu.delete(window)
  const chosen = answer?.button === undefined ? undefined : entries[answer.button]?.item
  if (chosen?.enabled && !window.isDestroyed()) chosen.click(window)
}
