import type { EventEmitter } from 'node:events'
import type { DevToolsSession } from '../browser/devtools'

const ASK_EVERY_MS = 10_000

/** Pings the page periodically, and emits "unresponsive" and "responsive". */
export function watchResponsiveness(page: DevToolsSession, contents: EventEmitter): void {
  let isWaiting = false
  let isSilent = false

  async function ask(): Promise<void> {
    isWaiting = true
    await page.send('Runtime.evaluate', { expression: '0' })
    isWaiting = false
    if (isSilent) contents.emit('responsive')
    isSilent = false
  }

  const timer = setInterval(() => {
    // The ping fails when the page closes meanwhile.
    if (!isWaiting) void ask().catch(() => {})
    else if (!isSilent) {
      isSilent = true
      contents.emit('unresponsive')
    }
  }, ASK_EVERY_MS)
  timer.unref()
  page.onEnd(() => clearInterval(timer))
}
