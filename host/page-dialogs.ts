import type { PageDialog, PageDialogAnswer } from './preload/page-dialogs'
import type { WebContents } from './web-contents'
import { BrowserWindow } from './window'

let lastId = 0

/**
 * Asks in a window's page what a system dialog would ask. Nothing when the application is controlled from outside,
 * which then answers, or when there is no window to ask in.
 */
export async function askInPage(
  window: unknown,
  question: Omit<PageDialog, 'id'>,
): Promise<PageDialogAnswer | undefined> {
  const visible = BrowserWindow.getAllWindows().filter((candidate) => candidate.isVisible())
  const asked = window instanceof BrowserWindow ? window : (BrowserWindow.getFocusedWindow() ?? visible[0])
  return process.env.HOST_CONTROL || asked === undefined ? undefined : ask(asked.webContents, question)
}

function ask(contents: WebContents, question: Omit<PageDialog, 'id'>): Promise<PageDialogAnswer> {
  lastId += 1
  const id = lastId
  contents.send('-dialog', { ...question, id })
  return new Promise((resolve) => {
    contents.on('-dialog-answer', function listener(answered: number, answer: PageDialogAnswer) {
      if (answered !== id) return
      contents.off('-dialog-answer', listener)
      resolve(answer)
    })
  })
}
