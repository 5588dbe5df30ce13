import type { IpcRenderer } from './ipc-renderer'

/** Returns the path on disk of a file that the user chose or dropped. */
export interface WebUtils {
  getPathForFile(file: File): string
}

/**
 * Only the core can ask the browser for a file's path, but pages read it synchronously. So an event that carries files
 * is held back until their paths are known, and then dispatched again.
 */
export function createWebUtils(ipcRenderer: IpcRenderer): WebUtils {
  const paths = new WeakMap<File, string>()
  let lastTransfer = 0

  async function learnPaths(files: File[]): Promise<void> {
    lastTransfer += 1
    // The core reaches the files only through the page's window.
    const name = `hostFiles${lastTransfer}`
    Object.defineProperty(window, name, { value: files, configurable: true })
    const found = (await ipcRenderer.invoke('-file-paths', name, files.length)) as string[]
    Reflect.deleteProperty(window, name)
    for (const [index, file] of files.entries()) paths.set(file, found[index] ?? '')
  }

  function holdBack(event: Event, files: FileList | null | undefined, repeat: () => Event): void {
    const unknown = [...(files ?? [])].filter((file) => !paths.has(file))
    const { target } = event
    if (unknown.length === 0 || target === null) return
    event.stopImmediatePropagation()
    void learnPaths(unknown).then(() => target.dispatchEvent(repeat()))
  }

  window.addEventListener(
    'change',
    (event) => {
      const input = event.target
      if (input instanceof HTMLInputElement) holdBack(event, input.files, () => new Event('change', { bubbles: true }))
    },
    true,
  )
  window.addEventListener(
    'drop',
    (event) => {
      const files = event.dataTransfer?.files
      // A transfer's data is readable only during its event.
      const copy = new DataTransfer()
      for (const file of files ?? []) copy.items.add(file)
      holdBack(event, copy.files, () => new DragEvent('drop', { ...describeDrop(event), dataTransfer: copy }))
      // Without this the browser itself opens the file.
      if (copy.files.length > 0) event.preventDefault()
    },
    true,
  )

  return { getPathForFile: (file) => paths.get(file) ?? '' }
}

function describeDrop({ clientX, clientY, screenX, screenY }: DragEvent): DragEventInit {
  return { bubbles: true, cancelable: true, composed: true, clientX, clientY, screenX, screenY }
}
