import { setTimeout as delay } from 'node:timers/promises'
import type { WebContents } from '../page/web-contents'
import type { PageDialog, PageDialogAnswer } from '../preload/page-dialogs'
import { BrowserWindow } from '../windows/window'
import { askSystem } from './system-question'

const HANGING_PAGE_MS = 1000

const DISMISSED: PageDialogAnswer = { button: undefined, text: '', isChecked: false }

/** After any of these, the dialog is gone with its document. */
const PAGE_LOSSES = ['destroyed', 'render-process-gone', 'did-navigate']

let lastId = 0

/**
 * Shows a dialog or menu inside a window's page, and brings that window forward first. Returns undefined under
 * HOST_CONTROL, where the controlling program replies. With no page to ask in, the dialog counts as dismissed.
 */
export async function askInPage(
  parent: unknown,
  question: Omit<PageDialog, 'id'>,
): Promise<PageDialogAnswer | undefined> {
  if (process.env.HOST_CONTROL) return undefined
  const window = chooseWindow(parent)
  if (window === undefined) return DISMISSED
  if (question.menu === undefined) {
    if (window.isMinimized()) window.restore()
    window.show()
    if (question.text === undefined && !(await isResponsive(window.webContents))) {
      const { message, detail = '', buttons } = question
      const labels = buttons.map(({ label }) => label)
      return { ...DISMISSED, button: await askSystem(message, detail, labels) }
    }
  }
  return ask(window.webContents, question)
}

/** A page that hangs cannot show anything. */
async function isResponsive({ page }: WebContents): Promise<boolean> {
  const session = await page
  const pong = session.send('Runtime.evaluate', { expression: '0' }).then(
    () => true,
    () => false,
  )
  return Promise.race([pong, delay(HANGING_PAGE_MS, false)])
}

export function chooseWindow(parent: unknown): BrowserWindow | undefined {
  const usable = BrowserWindow.getAllWindows().filter(
    ({ webContents }) => !webContents.isCrashed() && webContents.mainFrame.browserOrigin.startsWith('http'),
  )
  const ordinary = usable.filter(({ isOverlay }) => !isOverlay)
  return (
    usable.find((window) => window === parent) ??
    ordinary.find((window) => window.isFocused()) ??
    ordinary.find((window) => window.isVisible()) ??
    ordinary[0]
  )
}

function ask(contents: WebContents, question: Omit<PageDialog, 'id'>): Promise<PageDialogAnswer> {
  lastId += 1
  const id = lastId
  contents.send('-dialog', { ...question, id })
  return new Promise((resolve) => {
    const dismiss = () => finish(id, DISMISSED)
    function finish(answeredId: number, answer: PageDialogAnswer): void {
      if (answeredId !== id) return
      contents.off('-dialog-answer', finish)
      for (const loss of PAGE_LOSSES) contents.off(loss, dismiss)
      resolve(answer)
    }
    contents.on('-dialog-answer', finish)
    for (const loss of PAGE_LOSSES) contents.on(loss, dismiss)
  })
}
