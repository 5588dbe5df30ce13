import type { BrowserWindow } from 'electron'

/** The load is reported before the first paint, and a page that shows nothing never paints. */
const PAINT_AFTER_LOAD_MS = 1000

/** Calls back once: when the window's page has painted, or else a second after it has loaded. */
export function onFirstPaint(window: BrowserWindow, callback: (isPainted: boolean) => void): void {
  let timer: NodeJS.Timeout | undefined
  let isDone = false

  function finish(isPainted: boolean): void {
    if (isDone) return
    isDone = true
    clearTimeout(timer)
    if (!window.isDestroyed()) callback(isPainted)
  }

  window.once('ready-to-show', () => finish(true))
  window.webContents.once('did-finish-load', () => {
    if (!isDone) timer = setTimeout(finish, PAINT_AFTER_LOAD_MS, false)
  })
}
