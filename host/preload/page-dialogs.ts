import type { IpcRenderer } from './ipc-renderer'

/** A question that the core asks in the page, since there is no system dialog to ask it with. */
export interface PageDialog {
  id: number
  message: string
  detail?: string
  /** A line to type into, with this text at first. */
  text?: string
  checkboxLabel?: string
  buttons: { label: string; isEnabled: boolean }[]
  /** A menu has its buttons one below the other, at this place or where the user asked for it. */
  menu?: { x?: number; y?: number }
}

export interface PageDialogAnswer {
  /** Nothing when the dialog was left without a choice. */
  button: number | undefined
  text: string
  isChecked: boolean
}

const STYLE = `
  dialog { font: 14px system-ui, sans-serif; color: #222; background: #fff; border: 1px solid #bbb; border-radius: 10px;
    box-shadow: 0 8px 30px rgb(0 0 0 / 30%); padding: 20px; max-width: 440px; color-scheme: light }
  h2 { font-size: 15px; margin: 0 0 8px } p { margin: 0 0 16px; white-space: pre-wrap }
  input:not([type]) { width: 100%; box-sizing: border-box; padding: 6px; margin-bottom: 16px }
  div { display: flex; gap: 8px; justify-content: flex-end; margin-top: 16px }
  dialog.menu { position: fixed; margin: 0; padding: 4px } .menu::backdrop { background: none } .menu div { flex-direction: column; gap: 0; margin: 0 }
  .menu button { border: 0; background: none; text-align: left; padding: 6px 12px } .menu button:enabled:hover { background: #e6e6e6 }`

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
  { message, detail, text, checkboxLabel, buttons, menu }: PageDialog,
  onAnswer: (answer: PageDialogAnswer) => void,
) {
  const host = document.createElement('div')
  const dialog = document.createElement('dialog')
  const line = Object.assign(document.createElement('input'), { value: text ?? '' })
  const checkbox = Object.assign(document.createElement('input'), { type: 'checkbox' })
  const row = document.createElement('div')
  let button: number | undefined
  // What the user has selected goes with the focus, and is what a menu is about.
  const selection = window.getSelection()
  const selected = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined

  row.append(
    ...buttons.map(({ label, isEnabled }, index) => {
      const element = Object.assign(document.createElement('button'), { textContent: label, disabled: !isEnabled })
      element.onclick = () => {
        button = index
        dialog.close()
      }
      return element
    }),
  )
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
    dialog.style.inset = `${menu.y}px auto auto ${menu.x}px`
    dialog.onclick = ({ target }) => target === dialog && dialog.close()
  }
  dialog.onclose = () => {
    host.remove()
    if (selected !== undefined) {
      selection?.removeAllRanges()
      selection?.addRange(selected)
    }
    onAnswer({ button, text: line.value, isChecked: checkbox.checked })
  }

  // The page's own styles stay out.
  host.attachShadow({ mode: 'closed' }).append(create('style', STYLE), dialog)
  document.documentElement.append(host)
  dialog.showModal()
}

function create(tag: string, textContent: string): HTMLElement {
  return Object.assign(document.createElement(tag), { textContent })
}
