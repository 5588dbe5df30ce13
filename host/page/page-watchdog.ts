import type { EventEmitter } from 'node:events'
import type { DevToolsSession } from '../browser/devtools'

const ASK_EVERY_MS = 10_000

/** Asks the page for a sign of life now and then, and tells when it stays silent and when it is back. */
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
    // A page that ends while it is asked has nothing to answer.
    if (!isWaiting) void ask().catch(() => {})
    else if (!isSilent) {
      isSilent = true
      contents.emit('unresponsive')
    }
  }, ASK_EVERY_MS)
  timer.unref()
  page.onEnd(() => clearInterval(timer))
}
