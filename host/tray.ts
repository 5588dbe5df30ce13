/*
 * Keeps a tray's menu and destroyed flag, and records what the application does with it. Each tray
 * registers under a numbered name, so that several can be told apart.
 */
import { HostObject } from './host-object'
import type { Menu } from './menu'
import { record, recordOnly, registerTarget } from './recorder'

let lastNumber = 0

/** There is no tray to show it in: its icon, texts and menu are recorded. */
export class Tray extends HostObject {
  private readonly name: string
  private destroyed = false
  menu: Menu | null = null

  constructor() {
    super()
    lastNumber += 1
    // Numbers start at 1 and are not reused: the second tray is "Tray:2" even after the first is
    // destroyed.
    this.name = `Tray:${lastNumber}`
    registerTarget(this.name, this)
    record('Tray', this.name)
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu
    record('Tray.setContextMenu', menu?.describe())
  }

  destroy(): void {
    this.destroyed = true
    record('Tray.destroy', this.name)
  }

  isDestroyed(): boolean {
    return this.destroyed
  }
}

recordOnly(Tray, ['setImage', 'setPressedImage', 'setToolTip', 'setTitle', 'setIgnoreDoubleClickEvents'])
