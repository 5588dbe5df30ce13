import type { IpcRenderer } from './ipc-renderer'

/** A dialog or menu that the core shows inside the page, in place of a system one. */
export interface PageDialog {
  id: number
  message: string
  detail?: string
  /** Adds a text field with this initial value. */
  text?: string
  checkboxLabel?: string
  buttons: PageDialogButton[]
  /** The button that has the focus at first. */
  defaultId?: number
  /** Shows the buttons as a menu, at this position or where the user right-clicked. */
  menu?: { x?: number; y?: number }
}

export interface PageDialogButton {
  label: string
  isEnabled: boolean
  sublabel?: string
  shortcut?: string
  /** Menu items of the same group are listed together under this title, which may be empty. */
  group?: string
}

export interface PageDialogAnswer {
  /** Undefined when the dialog was dismissed. */
  button: number | undefined
  text: string
  isChecked: boolean
}

const STYLE = `
  dialog { color-scheme: light dark; font: 14px system-ui, sans-serif; color: light-dark(#222, #eee);
    background: light-dark(#fff, #2b2b2f); border: 1px solid #8886; border-radius: 10px;
    box-shadow: 0 8px 30px rgb(0 0 0 / 30%); padding: 20px; max-width: 440px }
  h2 { font-size: 15px; margin: 0 0 8px }
  h3 { font-size: 12px; margin: 0; padding: 8px 12px 4px; opacity: 0.6 }
  p { margin: 0 0 16px; white-space: pre-wrap }
  input:not([type]) { width: 100%; box-sizing: border-box; padding: 6px; margin-bottom: 16px }
  div { display: flex; gap: 8px; justify-content: flex-end; margin-top: 16px }
  button { font: inherit; color: inherit; background: #8882; border: 0; border-radius: 6px; padding: 6px 12px; min-width: 72px }
  button:disabled { opacity: 0.45 }
  .menu { position: fixed; margin: 0; padding: 4px; max-width: 96vw }
  .menu::backdrop { background: none }
  .menu div { display: block; margin: 0 }
  .menu div:has(section:nth-child(3)) { columns: 3 290px; max-width: 920px }
  .menu section { break-inside: avoid; padding-bottom: 6px }
  .menu button { display: grid; grid-template-columns: 1fr auto; width: 100%; background: none; text-align: left; outline: 0 }
  .menu button:enabled:is(:hover, :focus-visible) { background: #8884 }
  kbd { font: inherit; opacity: 0.55; padding-left: 20px }
  small { grid-column: 1 / -1; opacity: 0.65; white-space: pre-line }`

export function showPageDialogs(ipcRenderer: IpcRenderer): void {
  let clicked = { x: 0, y: 0 }
  window.addEventListener(
    'contextmenu',
    ({ clientX, clientY }) => {
      clicked = { x: clientX, y: clientY }
    },
    true,
  )
  ipcRenderer.on('-dialog', (_, request: PageDialog) => {
    const menu = request.menu && { x: request.menu.x ?? clicked.x, y: request.menu.y ?? clicked.y }
    show({ ...request, menu }, (answer) => ipcRenderer.send('-dialog-answer', request.id, answer))
  })
}

function show(
  { message, detail, text, checkboxLabel, buttons, defaultId, menu }: PageDialog,
  onAnswer: (answer: PageDialogAnswer) => void,
) {
  const host = document.createElement('div')
  const dialog = document.createElement('dialog')
  const line = Object.assign(document.createElement('input'), { value: text ?? '' })
  const checkbox = Object.assign(document.createElement('input'), { type: 'checkbox' })
  const row = document.createElement('div')
  let button: number | undefined
  // The selection is lost with the focus, but menu commands need it, so it is restored afterwards.
  const selection = window.getSelection()
  const selected = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined
  const tellOfFocus = menu === undefined ? undefined : hideFocusEvents()

  const elements = buttons.map(createButton)
  for (const [index, element] of elements.entries()) {
    element.onclick = () => {
      button = index
      dialog.close()
    }
  }
  row.append(...groupButtons(buttons, elements))
  if (message !== '') dialog.append(create('h2', message))
  if (detail) dialog.append(create('p', detail))
  if (text !== undefined) dialog.append(line)
  if (checkboxLabel) {
    const label = create('label', ` ${checkboxLabel}`)
    label.prepend(checkbox)
    dialog.append(label)
  }
  dialog.append(row)
  if (menu !== undefined) {
    dialog.className = 'menu'
    dialog.style.inset = '0 auto auto 0'
    dialog.onclick = ({ target }) => target === dialog && dialog.close()
    dialog.onkeydown = (event) => moveFocus(elements, event)
  }
  dialog.onclose = () => {
    host.remove()
    tellOfFocus?.()
    // A text field has its own selection.
    if (selected !== undefined && !document.activeElement?.matches('input, textarea')) {
      selection?.removeAllRanges()
      selection?.addRange(selected)
    }
    onAnswer({ button, text: line.value, isChecked: checkbox.checked })
  }

  // The shadow root keeps the page's styles out.
  host.attachShadow({ mode: 'closed' }).append(create('style', STYLE), dialog)
  document.documentElement.append(host)
  // Keys and clicks in the dialog are not meant for the page.
  for (const name of ['keydown', 'pointerdown', 'mousedown', 'click']) {
    host.addEventListener(name, (event) => event.stopPropagation())
  }
  dialog.showModal()
  if (defaultId !== undefined) elements[defaultId]?.focus()
  if (menu !== undefined) {
    const left = Math.max(0, Math.min(menu.x ?? 0, innerWidth - dialog.offsetWidth))
    const top = Math.max(0, Math.min(menu.y ?? 0, innerHeight - dialog.offsetHeight))
    dialog.style.inset = `${top}px auto auto ${left}px`
  }
}

/** A system menu leaves the focus where it is, so the page is not told that this one borrows it. */
function hideFocusEvents(): () => void {
  const hide = (event: Event) => event.stopImmediatePropagation()
  const events = ['blur', 'focusout', 'focus', 'focusin']
  for (const name of events) window.addEventListener(name, hide, true)
  return () => {
    const { activeElement: owner } = document
    if (owner instanceof HTMLElement) {
      // The closed dialog has given the focus back, but a text field without its caret.
      owner.blur()
      owner.focus({ preventScroll: true })
    }
    for (const name of events) window.removeEventListener(name, hide, true)
  }
}

function createButton({ label, sublabel, shortcut, isEnabled }: PageDialogButton): HTMLButtonElement {
  const button = Object.assign(document.createElement('button'), { disabled: !isEnabled })
  button.append(create('span', label))
  // The keys of a German keyboard have names of their own.
  if (shortcut) button.append(create('kbd', document.body.lang === 'de' ? shortcut.replace('Ctrl', 'Strg') : shortcut))
  if (sublabel) button.append(create('small', sublabel))
  return button
}

function groupButtons(buttons: PageDialogButton[], elements: HTMLElement[]): HTMLElement[] {
  const titles = new Set(buttons.flatMap(({ group = [] }) => group))
  if (titles.size === 0) return elements
  return [...titles].map((title) => {
    const section = document.createElement('section')
    if (title !== '') section.append(create('h3', title))
    section.append(...elements.filter((_, index) => buttons[index]?.group === title))
    return section
  })
}

function moveFocus(buttons: HTMLButtonElement[], event: KeyboardEvent): void {
  const step = { ArrowDown: 1, ArrowUp: -1, ArrowRight: 1, ArrowLeft: -1 }[event.key]
  if (step === undefined) return
  event.preventDefault()
  const enabled = buttons.filter(({ disabled }) => !disabled)
  const index = enabled.findIndex((button) => button.matches(':focus'))
  const focused = enabled[index]
  const isSideways = event.key === 'ArrowRight' || event.key === 'ArrowLeft'
  const next = isSideways && focused ? findBeside(enabled, focused, step) : enabled.at((index + step) % enabled.length)
  next?.focus()
}

/** The button at the same height in the next column, or the nearest one there. */
function findBeside(buttons: HTMLButtonElement[], focused: HTMLButtonElement, step: number) {
  const distanceTo = ({ offsetLeft, offsetTop }: HTMLButtonElement) =>
    Math.abs(offsetLeft - focused.offsetLeft) * innerHeight + Math.abs(offsetTop - focused.offsetTop)
  return buttons
    .filter(({ offsetLeft }) => (offsetLeft - focused.offsetLeft) * step > 0)
    .sort((a, b) => distanceTo(a) - distanceTo(b))[0]
}

function create(tag: string, textContent: string): HTMLElement {
  return Object.assign(document.createElement(tag), { textContent })
}
