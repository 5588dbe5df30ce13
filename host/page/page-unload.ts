import type { EventEmitter } from 'node:events'
import type { DevToolsSession } from '../browser/devtools'
import { emitPreventable } from '../host-object'
import type { UnloadReport } from '../preload/unload'

/**
 * Decides whether a page may end. Its preload runtime objects to every end that the page did not begin itself, so that
 * the browser asks before it closes the window; the page's own objection comes with the same question.
 */
export class PageUnload {
  /** Asked when the user closes the window. */
  mayClose = (): boolean => true
  /** The core itself sends the page elsewhere or closes it. */
  isExpected = false
  /** The browser is on its way to another document, whoever sent it there. */
  private isNavigating = false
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
      // The browser asks only about pages that the user has touched.
      session.send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {})
    })
  }

  private decide(): boolean {
    const isClosedByUser = !this.report.isNavigating && !this.isNavigating && !this.isExpected
    if (isClosedByUser && !this.mayClose()) return false
    const mayLeave = !this.report.isHeld || emitPreventable(this.contents, 'will-prevent-unload')
    if (!mayLeave) {
      this.isExpected = false
      this.contents.emit('-kept')
    }
    return mayLeave
  }
}
