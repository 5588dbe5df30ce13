import * as m from '#renderer/messages/updates'
import { UPDATE_CHECK_TIMEOUT_MESSAGE, UPDATE_WINDOW_CLOSE_MESSAGE, type UpdaterSnapshot } from '#shared/ipc/updater'

export function readyText({ availableVersion }: UpdaterSnapshot): string {
  return availableVersion === undefined ? m.updatesReady() : m.updatesVersionReady({ version: availableVersion })
}

function failureText(reason = ''): string {
  if (reason === UPDATE_CHECK_TIMEOUT_MESSAGE) return m.updatesTimedOut()
  if (reason === UPDATE_WINDOW_CLOSE_MESSAGE) return m.updatesWindowsOpen()
  return m.updatesFailed({ reason })
}

/** What the updater is doing, in a sentence. */
export function updateStatusText(snapshot: UpdaterSnapshot): string {
  switch (snapshot.phase) {
    case 'idle':
      return snapshot.updatesEnabled ? m.updatesIdle() : m.updatesUnavailable()
    case 'checking':
      return m.updatesChecking()
    case 'downloading':
      return m.updatesDownloading()
    case 'downloaded':
      return readyText(snapshot)
    case 'installing':
      return m.updatesInstalling()
    case 'up-to-date':
      return m.updatesNewest()
    case 'error':
      return failureText(snapshot.lastError)
  }
}
