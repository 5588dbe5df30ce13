import { HostObject } from './host-object'
import { record, recordQuestion } from './recorder'

interface MessageBoxOptions {
  message: string
  buttons?: string[]
  cancelId?: number
  signal?: AbortSignal
}

/** The window that a dialog belongs to may come before its options. */
type DialogArguments<Options> = [Options] | [object | null, Options]

/** Dialogs are recorded, and stay open until somebody answers them. */
class Dialog extends HostObject {
  async showMessageBox(...args: DialogArguments<MessageBoxOptions>) {
    const { signal, ...options } = optionsOf(args)
    const answer = recordQuestion('dialog.showMessageBox', options)
    const aborted = new Promise((resolve) => {
      signal?.addEventListener('abort', () => resolve({ response: options.cancelId ?? 0 }))
    })
    return { response: 0, checkboxChecked: false, ...((await Promise.race([answer, aborted])) as object) }
  }

  async showOpenDialog(...args: DialogArguments<object>) {
    const answer = await recordQuestion('dialog.showOpenDialog', optionsOf(args))
    return { canceled: false, filePaths: [], ...(answer as object) }
  }

  async showSaveDialog(...args: DialogArguments<object>) {
    const answer = await recordQuestion('dialog.showSaveDialog', optionsOf(args))
    return { canceled: false, filePath: '', ...(answer as object) }
  }

  showErrorBox(title: string, content: string): void {
    console.error(`${title}: ${content}`)
    record('dialog.showErrorBox', { title, content })
  }
}

function optionsOf<Options>(args: DialogArguments<Options>): Options {
  return args.length === 2 ? args[1] : args[0]
}

export const dialog = new Dialog()
