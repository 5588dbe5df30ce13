import type { App, BrowserWindow } from 'electron'

const UPDATE_WINDOW_CLOSE_TIMEOUT_MS = 5000

export interface CloseMacWindowsOptions {
  readonly app: Pick<App, 'once' | 'off'>
  getAllWindows(): readonly BrowserWindow[]
}

/** Closes every window, which macOS needs before an install. False when one stays open. */
export function closeMacWindowsForUpdate({ app, getAllWindows }: CloseMacWindowsOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const answer = (isClosed: boolean) => {
      clearTimeout(timer)
      app.off('window-all-closed', onAllClosed)
      resolve(isClosed)
    }
    // Other listeners of the event run first.
    const onAllClosed = () => void setImmediate(answer, true)
    const timer = setTimeout(answer, UPDATE_WINDOW_CLOSE_TIMEOUT_MS, false)

    const windows = getAllWindows()
    if (windows.length === 0) {
      onAllClosed()
      return
    }
    app.once('window-all-closed', onAllClosed)
    try {
      for (const window of windows) if (!window.isDestroyed()) window.close()
    } catch {
      answer(false)
    }
  })
}
