import path from 'node:path'
import { assertReady } from '../app/readiness'
import { isOnDesktop, runtime } from '../browser/runtime'
import { record, recordQuestion } from '../control/recorder'
import { HostObject } from '../host-object'
import { defaultSession } from '../network/session'
import type { PageDialog, PageDialogAnswer } from '../preload/page-dialogs'
import { askSystemForFiles, type OpenDialogOptions } from './open-dialog'
import { askInPage, chooseWindow } from './page-dialogs'

interface MessageBoxOptions {
  message: string
  detail?: string
  buttons?: string[]
  defaultId?: number
  cancelId?: number
  checkboxLabel?: string
  signal?: AbortSignal
}

interface FileDialogOptions {
  title?: string
  message?: string
  defaultPath?: string
  buttonLabel?: string
}

/** The parent window is an optional first argument. */
type DialogArguments<Options> = [Options] | [object | null, Options]

/** A dialog is answered through the control socket, or else by the user in the window's page. */
class Dialog extends HostObject {
  async showMessageBox(...args: DialogArguments<MessageBoxOptions>) {
    const { signal, ...options } = optionsOf(args)
    const { buttons = ['OK'], cancelId = Math.max(0, buttons.findIndex(isCancelLabel)) } = options
    const aborted = new Promise<object>((resolve) => {
      signal?.addEventListener('abort', () => resolve({ response: cancelId }))
    })
    const answered = ask('dialog.showMessageBox', args, { ...options, buttons: buttons.map(enable) }, (answer) => ({
      response: answer.button ?? cancelId,
      checkboxChecked: answer.isChecked,
    }))
    return { response: 0, checkboxChecked: false, ...(await Promise.race([answered, aborted])) }
  }

  async showOpenDialog(...args: DialogArguments<FileDialogOptions & OpenDialogOptions>) {
    assertReady('dialog')
    const options = optionsOf(args)
    const window = isOnDesktop() ? chooseWindow(args[0]) : undefined
    if (window !== undefined && !options.properties?.includes('openDirectory')) {
      window.show()
      const filePaths = await askSystemForFiles(window.webContents, options)
      return { canceled: filePaths.length === 0, filePaths }
    }
    const answer = await askForPath('dialog.showOpenDialog', args, 'Open', (file) => ({ filePaths: [file] }))
    return { canceled: false, filePaths: [], ...answer }
  }

  async showSaveDialog(...args: DialogArguments<FileDialogOptions>) {
    assertReady('dialog')
    if (isOnDesktop()) return askSystemForSavePath(optionsOf(args))
    const answer = await askForPath('dialog.showSaveDialog', args, 'Save', (filePath) => ({ filePath }))
    return { canceled: false, filePath: '', ...answer }
  }

  showErrorBox(title: string, content: string): void {
    console.error(`${title}: ${content}`)
    record('dialog.showErrorBox', { title, content })
    void askInPage(null, { message: title, detail: content, buttons: [enable('OK')] })
  }
}

/** The browser opens the system's save dialog only for a download, which is cancelled once the path is known. */
async function askSystemForSavePath({ defaultPath = '' }: FileDialogOptions) {
  const { browser, endlessDownloadUrl } = runtime()
  // The browser rejects names that are not portable.
  const filename = path.basename(defaultPath).replace(/[<>:"\\|?*~\p{C}]|^[.\s]+|[.\s]+$/gu, '_') || 'Untitled'
  const download = JSON.stringify({ url: endlessDownloadUrl, filename })
  const filePath = String(await browser.extension.evaluate(`chooseSavePath(${download})`))
  return { canceled: filePath === '', filePath }
}

function isCancelLabel(label: string): boolean {
  return /^(cancel|no)$/i.test(label)
}

function askForPath(
  name: string,
  args: DialogArguments<FileDialogOptions>,
  verb: string,
  toResult: (path: string) => object,
): Promise<object> {
  const { title, message = '', defaultPath = '', buttonLabel = verb } = optionsOf(args)
  const question = {
    message: title ?? verb,
    detail: message,
    text: defaultPath,
    buttons: ['Cancel', buttonLabel].map(enable),
  }
  return ask(name, args, question, ({ button, text }) =>
    button === 1 && text !== '' ? toResult(text) : { canceled: true },
  )
}

async function ask(
  name: string,
  args: DialogArguments<object>,
  question: Omit<PageDialog, 'id'>,
  toResult: (answer: PageDialogAnswer) => object,
): Promise<object> {
  assertReady('dialog')
  const { signal: _, ...options } = optionsOf(args) as { signal?: AbortSignal }
  const fromOutside = recordQuestion(name, options) as Promise<object>
  const inPage = askInPage(args[0], question).then((answer) => (answer === undefined ? fromOutside : toResult(answer)))
  return Promise.race([fromOutside, inPage])
}

function enable(label: string): { label: string; isEnabled: boolean } {
  return { label, isEnabled: true }
}

function optionsOf<Options>(args: DialogArguments<Options>): Options {
  return args.length === 2 ? args[1] : args[0]
}

export const dialog = new Dialog()

// A download without a path asks for one. An empty path cancels it.
defaultSession.on('-choose-save-path', (answer: (filePath: string) => void) => {
  dialog.showSaveDialog({}).then(
    ({ filePath }) => answer(filePath),
    () => answer(''),
  )
})
