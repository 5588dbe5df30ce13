import { HostObject } from './host-object'
import { askInPage } from './page-dialogs'
import type { PageDialog, PageDialogAnswer } from './preload/page-dialogs'
import { record, recordQuestion } from './recorder'

interface MessageBoxOptions {
  message: string
  detail?: string
  buttons?: string[]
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

/** The window that a dialog belongs to may come before its options. */
type DialogArguments<Options> = [Options] | [object | null, Options]

/** A dialog can always be answered from outside; otherwise the user answers it in the window's page. */
class Dialog extends HostObject {
  async showMessageBox(...args: DialogArguments<MessageBoxOptions>) {
    const { signal, ...options } = optionsOf(args)
    const { buttons = ['OK'], cancelId = 0 } = options
    const aborted = new Promise<object>((resolve) => {
      signal?.addEventListener('abort', () => resolve({ response: cancelId }))
    })
    const answered = ask('dialog.showMessageBox', args, { ...options, buttons: buttons.map(enable) }, (answer) => ({
      response: answer.button ?? cancelId,
      checkboxChecked: answer.isChecked,
    }))
    return { response: 0, checkboxChecked: false, ...(await Promise.race([answered, aborted])) }
  }

  async showOpenDialog(...args: DialogArguments<FileDialogOptions>) {
    const answer = await askForPath('dialog.showOpenDialog', args, 'Open', (path) => ({ filePaths: [path] }))
    return { canceled: false, filePaths: [], ...answer }
  }

  async showSaveDialog(...args: DialogArguments<FileDialogOptions>) {
    const answer = await askForPath('dialog.showSaveDialog', args, 'Save', (filePath) => ({ filePath }))
    return { canceled: false, filePath: '', ...answer }
  }

  showErrorBox(title: string, content: string): void {
    console.error(`${title}: ${content}`)
    record('dialog.showErrorBox', { title, content })
    void askInPage(null, { message: title, detail: content, buttons: [enable('OK')] })
  }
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
