import type { WebContents } from '../page/web-contents'
import type { PageDialog, PageDialogAnswer } from '../preload/page-dialogs'
import { BrowserWindow } from '../windows/window'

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
  }
  return ask(window.webContents, question)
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
