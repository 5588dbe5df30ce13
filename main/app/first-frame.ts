import type { BrowserWindow } from 'electron'
import { onFirstPaint } from '#main/windows/first-paint'
import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'

const FIRST_FRAME_TIMEOUT_MS = 5000

export interface FirstFrameGate {
  /** Follows the first main window; later ones change nothing. */
  attach(window: BrowserWindow): void
  /** Resolves on the main window's first frame, or after a timeout. */
  waitForFirstFrame(): Promise<unknown>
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
    waitForFirstFrame: () => withinBudget(promise, FIRST_FRAME_TIMEOUT_MS),
  }
}
