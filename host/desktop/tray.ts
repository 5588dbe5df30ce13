import { assertReady } from '../app/readiness'
import { record, recordOnly, registerTarget } from '../control/recorder'
import { HostObject, refuseWhenDestroyed } from '../host-object'
import type { Menu } from './menu'

const trays = new Set<Tray>()
let lastNumber = 0

export function listTrayMenus(): Menu[] {
  return [...trays].flatMap(({ menu }) => menu ?? [])
}

/** No icon is shown. Its calls are recorded, and F10 opens its menu. */
export class Tray extends HostObject {
  private readonly name: string
  private destroyed = false
  menu: Menu | null = null

  constructor() {
    super()
    assertReady('Tray')
    trays.add(this)
    lastNumber += 1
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
    trays.delete(this)
    record('Tray.destroy', this.name)
  }

  isDestroyed(): boolean {
    return this.destroyed
  }
}

recordOnly(Tray, ['setImage', 'setPressedImage', 'setToolTip', 'setTitle', 'setIgnoreDoubleClickEvents'])
refuseWhenDestroyed(Tray, ['setContextMenu', 'setImage', 'setToolTip', 'setTitle'])
