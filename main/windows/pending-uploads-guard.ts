import type { BrowserWindow, MessageBoxOptions, WebContents } from 'electron'
import type { AppLocale } from '#shared/identity/app-locale'
import { PENDING_UPLOADS_TEXTS } from './pending-uploads-texts'

const STAY = 0
const LEAVE = 1

export interface PendingUploadsGuardOptions {
  getLocale(): AppLocale
  /** Brings the window to the front, shows the box on it, and resolves with the index of the chosen button. */
  showMessageBox(window: BrowserWindow, box: MessageBoxOptions): Promise<number>
}

export interface PendingUploadsGuard {
  setPending(window: BrowserWindow, isPending: boolean): void
  /** Whether leaving may go on: asks the user when this page, or without one any page, is uploading. */
  confirmPendingUploads(page?: WebContents): Promise<boolean>
}

/** Knows which pages have unfinished uploads, and asks the user before those are cut off. */
export function createPendingUploadsGuard(options: PendingUploadsGuardOptions): PendingUploadsGuard {
  const uploading = new Map<WebContents, BrowserWindow>()
  const watched = new WeakSet<BrowserWindow>()

  async function confirmPendingUploads(page?: WebContents): Promise<boolean> {
    const window = page === undefined ? [...uploading.values()][0] : uploading.get(page)
    if (window === undefined) return true
    const { message, detail, stay, leave } = PENDING_UPLOADS_TEXTS[options.getLocale()]
    const box = { message, detail, buttons: [stay, leave], defaultId: STAY, cancelId: STAY, noLink: true }
    return (await options.showMessageBox(window, { type: 'warning', ...box })) === LEAVE
  }

  function watch(window: BrowserWindow): void {
    const page = window.webContents
    watched.add(window)
    window.once('closed', () => uploading.delete(page))
    page.on('render-process-gone', () => uploading.delete(page))
  }

  return {
    setPending(window, isPending) {
      if (!watched.has(window)) watch(window)
      if (isPending) uploading.set(window.webContents, window)
      else uploading.delete(window.webContents)
    },
    confirmPendingUploads,
  }
}
