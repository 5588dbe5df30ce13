import type { EventEmitter } from 'node:events'
import type { DevToolsSession } from '../browser/devtools'
import { emitPreventable } from '../host-object'
import type { UnloadReport } from '../preload/unload'

/** A page that works answers sooner. */
const HANGS_AFTER_MS = 1000

/**
 * Decides whether a page may unload. The preload runtime cancels every unload that the page did not start, so the
 * browser asks before it closes the window. The page's own objection arrives with the same prompt.
 */
export class PageUnload {
  /** Asked when the user closes the window. */
  mayClose = (): boolean => true
  /** The core itself is navigating or closing the page. */
  isExpected = false
  /** A navigation to another document is in progress, whoever started it. */
  private isNavigating = false
  private closeTimer: NodeJS.Timeout | undefined
  /** The core's decision about a close that the page has not answered yet. */
  private early: boolean | undefined
  private report: UnloadReport = { isHeld: false, isNavigating: false }

  constructor(private readonly contents: EventEmitter) {}

  follow(session: DevToolsSession, mainFrameId: string): void {
    session.on('Runtime.bindingCalled', ({ payload }) => {
      this.report = JSON.parse(payload)
    })
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return
      // The page may be gone before it is answered.
      session.send('Page.handleJavaScriptDialog', { accept: this.decide() }).catch(() => {})
    })
    session.on('Page.frameStartedNavigating', ({ frameId }) => {
      if (frameId === mainFrameId) this.isNavigating = true
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === mainFrameId) this.isNavigating = false
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId !== undefined) return
      this.isExpected = false
      // The browser prompts only for pages that have had a user gesture.
      session.send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {})
    })
  }

  /** The browser asks the page first. The core must know also when the page hangs. */
  noteCloseRequest(): void {
    clearTimeout(this.closeTimer)
    this.closeTimer = setTimeout(() => {
      this.early = this.mayClose()
    }, HANGS_AFTER_MS).unref()
  }

  private decide(): boolean {
    clearTimeout(this.closeTimer)
    const { early } = this
    this.early = undefined
    const isClosedByUser = !this.report.isNavigating && !this.isNavigating && !this.isExpected
    if (isClosedByUser && !(early ?? this.mayClose())) return false
    const mayLeave = !this.report.isHeld || emitPreventable(this.contents, 'will-prevent-unload')
    if (!mayLeave) {
      this.isExpected = false
      this.contents.emit('-kept')
    }
    return mayLeave
  }
}
