import { record, registerTarget } from '../control/recorder'
import { HostObject } from '../host-object'
import type { PageDialogButton } from '../preload/page-dialogs'
import { BrowserWindow } from '../windows/window'
import { formatAccelerator } from './accelerator'
import { findMenuRole, type MenuRole } from './menu-roles'
import { askInPage } from './page-dialogs'

interface MenuItemOptions {
  id?: string
  label?: string
  sublabel?: string
  role?: string
  type?: string
  accelerator?: string
  enabled?: boolean
  visible?: boolean
  checked?: boolean
  submenu?: Menu | (MenuItemOptions | MenuItem)[]
  click?(item: MenuItem, window: BrowserWindow | undefined, event: object): void
}

interface PopupOptions {
  window?: BrowserWindow
  x?: number
  y?: number
  callback?(): void
}

let popups = 0

export class MenuItem extends HostObject {
  readonly id: string
  readonly role: string | undefined
  readonly type: string
  readonly accelerator: string | undefined
  readonly submenu: Menu | undefined
  label: string
  sublabel: string
  enabled: boolean
  visible: boolean
  checked: boolean
  private readonly defaults: MenuRole | undefined
  private readonly onClick: MenuItemOptions['click']

  constructor(options: MenuItemOptions) {
    super()
    this.role = options.role
    this.defaults = options.role === undefined ? undefined : findMenuRole(options.role)
    const { submenu } = options
    this.label = options.label ?? this.defaults?.label ?? ''
    this.sublabel = options.sublabel ?? ''
    this.id = options.id ?? options.label ?? options.role ?? ''
    this.submenu = submenu === undefined || submenu instanceof Menu ? submenu : Menu.buildFromTemplate(submenu)
    this.type = options.type ?? (submenu === undefined ? 'normal' : 'submenu')
    this.accelerator = options.accelerator ?? this.defaults?.accelerator
    this.enabled = options.enabled ?? true
    this.visible = options.visible ?? true
    this.checked = options.checked ?? false
    this.onClick = options.click
  }

  /** Whether choosing it does something on this system. */
  get isCommand(): boolean {
    return this.type !== 'separator' && (this.defaults === undefined || this.defaults.run !== undefined)
  }

  click(window = BrowserWindow.getFocusedWindow() ?? undefined): void {
    if (!this.enabled) throw new Error(`The menu item "${this.label}" is disabled`)
    if (this.type === 'checkbox') this.checked = !this.checked
    if (this.defaults === undefined) this.onClick?.(this, window, {})
    else if (this.defaults.run === undefined) record('MenuItem.click', { role: this.role })
    else this.defaults.run(window)
  }

  describe(): object {
    const { id, label, sublabel, role, type, accelerator, enabled, visible, checked, submenu } = this
    return { id, label, sublabel, role, type, accelerator, enabled, visible, checked, submenu: submenu?.describe() }
  }
}

export function toMenuButton({ label, sublabel, accelerator, enabled, checked }: MenuItem): PageDialogButton {
  const shortcut = accelerator && formatAccelerator(accelerator)
  return { label: checked ? `✓ ${label}` : label, sublabel, shortcut, isEnabled: enabled }
}

export class Menu extends HostObject {
  private static application: Menu | null = null
  /** Lets the control socket treat a menu like any target that has one. */
  readonly menu = this
  items: MenuItem[] = []

  static buildFromTemplate(template: (MenuItemOptions | MenuItem)[]): Menu {
    const menu = new Menu()
    for (const item of template) {
      if (item.label === undefined && item.role === undefined && item.type !== 'separator') {
        throw new TypeError('Invalid template for MenuItem: must have at least one of label, role or type')
      }
      menu.items.push(item instanceof MenuItem ? item : new MenuItem(item))
    }
    return menu
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.application = menu
    record('Menu.setApplicationMenu', menu?.describe())
  }

  static getApplicationMenu(): Menu | null {
    return Menu.application
  }

  getMenuItemById(id: string): MenuItem | null {
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id)
      if (found) return found
    }
    return null
  }

  /** Finds an item by its path of labels: "View/Reload". */
  findByLabels(way: string): MenuItem | undefined {
    const [label, ...rest] = way.split('/')
    const item = this.items.find((candidate) => candidate.label === label || candidate.role === label)
    return rest.length === 0 ? item : item?.submenu?.findByLabels(rest.join('/'))
  }

  /** Opens in the window's page. The control socket can also click its items, under the recorded target name. */
  popup({ window, x, y, callback }: PopupOptions = {}): void {
    popups += 1
    const target = `Menu:${popups}`
    registerTarget(target, this)
    record('Menu.popup', { target, items: this.describe() })

    const items = this.listCommands()
    const buttons = items.map(toMenuButton)
    void askInPage(window, { message: '', buttons, menu: { x, y } }).then((answer) => {
      if (answer?.button !== undefined) items[answer.button]?.click()
      callback?.()
    })
  }

  /** The visible commands, including those of submenus. */
  listCommands(): MenuItem[] {
    const visible = this.items.filter((item) => item.visible)
    return visible.flatMap((item) => item.submenu?.listCommands() ?? (item.isCommand ? [item] : []))
  }

  describe(): object[] {
    return this.items.map((item) => item.describe())
  }
}
