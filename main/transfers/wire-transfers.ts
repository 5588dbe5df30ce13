/*
 * Registers the transfer features on the app's core at startup: downloads, image import and, on
 * macOS, audio import. For downloads it also supplies the Electron parts, namely the save dialog,
 * the progress messages and the session's download event, and hands the requests of pages to one
 * shared downloads object.
 */
import { tmpdir } from 'node:os'
import { BrowserWindow, dialog, session, shell, type WebContents } from 'electron'
import type { Auth } from '#main/auth/wire-auth'
import { sendToWindow } from '#main/ipc/push'
import type { Core } from '#main/lib/core'
import type { Windows } from '#main/windows/wire-windows'
import { platformChannels } from '#shared/ipc/channels'
import { registerAudioImport } from './audio-import/register-audio-import'
import { createDownloads } from './downloads'
import { registerImageImport } from './image-import/register-image-import'

export function wireTransfers(core: Core, { windows, auth }: { windows: Windows; auth: Auth }): void {
  const getWindows = windows.manager.getAll
  registerDownloads(core)
  registerImageImport(core, getWindows)
  if (core.platform.os === 'mac') registerAudioImport(core, { auth, getWindows })
}

function registerDownloads({ ipc, log, onQuit }: Core): void {
  const channels = platformChannels.downloads
  const downloads = createDownloads({
    log,
    shell,
    tempFolder: tmpdir(),
    // Null means that no path was chosen: the page has no window, or the user closed the dialog.
    async chooseSavePath(page, name) {
      const window = BrowserWindow.fromWebContents(page)
      if (window === null) return null
      const { canceled, filePath } = await dialog.showSaveDialog(window, { defaultPath: name })
      return canceled || filePath === '' ? null : filePath
    },
    // The window is looked up once, and the returned sender keeps it for later progress. Without a
    // window there is no sender.
    progressSenderOf(page: WebContents) {
      const window = BrowserWindow.fromWebContents(page)
      return window && ((progress) => sendToWindow(window, channels.progress, progress))
    },
  })
  // This event covers downloads that start in the default session by any route, including a plain
  // link in a page.
  session.defaultSession.on('will-download', (_, item, page) => downloads.adopt(item, page))
  ipc.createSenderIpcHandler(channels.save, downloads.save)
  ipc.createSenderIpcHandler(channels.openDocument, downloads.openDocument)
  ipc.createIpcHandler(channels.reveal, downloads.reveal)
  onQuit({ finalize: downloads.stop })
}
