import type { BrowserWindow } from 'electron'
import { onFirstPaint } from '#main/windows/first-paint'
import { createDeferred } from '#shared/async/deferred'

const FIRST_FRAME_TIMEOUT_MS = 5000

export interface FirstFrameGate {
  /** Follows the first main window; later ones change nothing. */
  attach(window: BrowserWindow): void
  /** Resolves on the main window's first frame, or after a timeout. */
  waitForFirstFrame(timeoutMs?: number): Promise<void>
}

export function createFirstFrameGate(onPresented: () => void): FirstFrameGate {
  const { promise, resolve } = createDeferred()
  let attached = false

  const present = () => {
    resolve()
    onPresented()
  }

  return {
    attach(window) {
      if (attached) return
      attached = true
      onFirstPaint(window, present)
    },
    async waitForFirstFrame(timeoutMs = FIRST_FRAME_TIMEOUT_MS) {
      const { promise: timeout, resolve: giveUp } = createDeferred()
      const timer = setTimeout(giveUp, timeoutMs)
      timer.unref()
      await Promise.race([promise, timeout])
      clearTimeout(timer)
    },
  }
}
