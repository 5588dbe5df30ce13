import { tmpdir } from 'node:os'
import { BrowserWindow, session, shell, type WebContents } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import type { Core } from '#main/lib/core'
import { platformChannels } from '#shared/ipc/channels'
import { createDownloads } from './downloads'

export function wireTransfers(core: Core): void {
  registerDownloads(core)
}

function registerDownloads({ ipc, log }: Core): void {
  const channels = platformChannels.downloads
  const downloads = createDownloads({
    log,
    shell,
    tempFolder: tmpdir(),
    progressSenderOf(page: WebContents) {
      const window = BrowserWindow.fromWebContents(page)
      return window && ((progress) => sendToWindow(window, channels.progress, progress))
    },
  })
  session.defaultSession.on('will-download', (_, item, page) => downloads.adopt(item, page))
  ipc.createSenderIpcHandler(channels.save, downloads.save)
  ipc.createSenderIpcHandler(channels.openDocument, downloads.openDocument)
  ipc.createIpcHandler(channels.reveal, downloads.reveal)
}
