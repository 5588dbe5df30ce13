/*
 * Builds trees of menus and items from templates, records them as plain descriptions and runs
 * clicks. Opening a popup flattens the tree into a list of buttons for the page, whose answer is
 * an index into that list. Chosen items go through the same click method as direct calls, which
 * runs either a role or the caller's handler.
 */
import { HostObject } from './host-object'
import { runMenuRole } from './menu-roles'
import { askInPage } from './page-dialogs'
import { record, registerTarget } from './recorder'
import { BrowserWindow } from './window'

interface MenuItemOptions {
  id?: string
  label?: string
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

/**
 * Counts up across all menus, so opening the same menu twice gives two targets, Menu:1 and Menu:2.
 */
let popups = 0

export class MenuItem extends HostObject {
  readonly id: string
  readonly role: string | undefined
  readonly type: string
  readonly accelerator: string | undefined
  readonly submenu: Menu | undefined
  label: string
  enabled: boolean
  visible: boolean
  checked: boolean
  private readonly onClick: MenuItemOptions['click']

  constructor(options: MenuItemOptions) {
    super()
    const { submenu } = options
    this.role = options.role
    // An item with only the role 'copy' gets 'copy' as its label and, through the label, as its
    // id.
    this.label = options.label ?? options.role ?? ''
    this.id = options.id ?? this.label
    // A ready-made Menu is kept by reference; a template array is built here, which recurses
    // through nested submenus.
    this.submenu = submenu === undefined || submenu instanceof Menu ? submenu : Menu.buildFromTemplate(submenu)
    this.type = options.type ?? (submenu === undefined ? 'normal' : 'submenu')
    this.accelerator = options.accelerator
    this.enabled = options.enabled ?? true
    this.visible = options.visible ?? true
    this.checked = options.checked ?? false
    this.onClick = options.click
  }

  click(): void {
    if (!this.enabled) throw new Error(`The menu item "${this.label}" is disabled`)
    const window = BrowserWindow.getFocusedWindow() ?? undefined
    // Toggled before the handler runs, so the handler already sees the new state.
    if (this.type === 'checkbox') this.checked = !this.checked
    // A role takes precedence: the item's own click handler isn't called then.
    if (this.role !== undefined) runMenuRole(this.role, window)
    else this.onClick?.(this, window, {})
  }

  describe(): object {
    const { id, label, role, type, accelerator, enabled, visible, checked, submenu } = this
    return { id, label, role, type, accelerator, enabled, visible, checked, submenu: submenu?.describe() }
  }
}

export class Menu extends HostObject {
  private static application: Menu | null = null
  /** The menu itself, where any target is asked for its menu. */
  readonly menu = this
  items: MenuItem[] = []

  static buildFromTemplate(template: (MenuItemOptions | MenuItem)[]): Menu {
    const menu = new Menu()
    // Finished items are adopted as they are, not copied.
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item))
    return menu
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.application = menu
    record('Menu.setApplicationMenu', menu?.describe())
  }

  static getApplicationMenu(): Menu | null {
    return Menu.application
  }

  append(item: MenuItem): void {
    this.items.push(item)
  }

  insert(position: number, item: MenuItem): void {
    // Follows splice: a position past the end appends, and -1 inserts before the last item.
    this.items.splice(position, 0, item)
  }

  getMenuItemById(id: string): MenuItem | null {
    // Searches depth first, so a match inside an earlier item's submenu wins over a later item at
    // this level.
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id)
      if (found) return found
    }
    return null
  }

  /** The item at the end of a way of labels: "View/Reload". */
  findByLabels(way: string): MenuItem | undefined {
    // "View/Reload" finds "View" here, then looks for "Reload" in its submenu. The slash separates
    // levels, so it can't be part of a label.
    const [label, ...rest] = way.split('/')
    const item = this.items.find((candidate) => candidate.label === label)
    return rest.length === 0 ? item : item?.submenu?.findByLabels(rest.join('/'))
  }

  /** Opens in the window's page; its items can also be clicked from outside, under the name that is recorded. */
  popup({ window, x, y, callback }: PopupOptions = {}): void {
    popups += 1
    const target = `Menu:${popups}`
    registerTarget(target, this)
    record('Menu.popup', { target, items: this.describe() })

    // Taken once, before the page is asked: the answer's index must refer to the same list that
    // the buttons came from, even if the menu changes meanwhile.
    const items = this.flatten()
    const buttons = items.map(({ label, enabled }) => ({ label, isEnabled: enabled }))
    // The popup doesn't wait for the answer. The callback follows the click, and also runs when no
    // button was chosen.
    void askInPage(window, { message: '', buttons, menu: { x, y } }).then((answer) => {
      if (answer?.button !== undefined) items[answer.button]?.click()
      callback?.()
    })
  }

  closePopup(): void {
    record('Menu.closePopup')
  }

  /** The items that can be seen and clicked, those of submenus included. */
  private flatten(): MenuItem[] {
    // A hidden item takes its whole submenu with it.
    const visible = this.items.filter((item) => item.visible && item.type !== 'separator')
    // An item with a submenu is replaced by that submenu's items: File with Open and Close,
    // followed by Help, gives Open, Close, Help at indexes 0 to 2.
    return visible.flatMap((item) => item.submenu?.flatten() ?? [item])
  }

  describe(): object[] {
    return this.items.map((item) => item.describe())
  }
}
