import type { BrowserWindow } from 'electron'
import type { MainLogger } from '#main/lib/logger'
import { onFirstPaint } from './first-paint'

export type ShowStrategy = 'ready-to-show' | 'did-finish-load'

const SHOW_FALLBACK_TIMEOUT_MS = 8000

export interface AutoShowOptions {
  readonly log: MainLogger
  onFirstShow(): void
  /** Called when a page never had anything to show. */
  onShowTimeout?(windowId: number): void
}

/** Shows a window once: when its page is ready, and at the latest when waiting longer would look like a failure. */
export function installAutoShow(window: BrowserWindow, strategy: ShowStrategy, options: AutoShowOptions): void {
  let done = false
  const timer = setTimeout(() => {
    if (show('timeout-fallback')) options.onShowTimeout?.(window.id)
  }, SHOW_FALLBACK_TIMEOUT_MS)

  function show(reason: string): boolean {
    if (done || window.isDestroyed()) return false
    done = true
    clearTimeout(timer)
    if (reason !== strategy) {
      const data = { windowId: window.id, reason, strategy }
      options.log.warn('window', 'window shown via fallback, primary never fired', data)
    }
    window.show()
    options.onFirstShow()
    return true
  }

  if (strategy === 'did-finish-load') window.webContents.once('did-finish-load', () => show('did-finish-load'))
  else onFirstPaint(window, (isPainted) => show(isPainted ? 'ready-to-show' : 'did-finish-load-fallback'))
  window.once('closed', () => {
    done = true
    clearTimeout(timer)
  })
}
