import type { DevToolsSession } from '../browser/devtools'

/** A foreign or sandboxed frame runs in a process of its own, so its page does not report the windows it opens. */
export async function watchFrameWindows(parent: DevToolsSession, onWindowOpen: (url: string) => void): Promise<void> {
  parent.on('Target.attachedToTarget', ({ sessionId }) => {
    const frame = parent.child(sessionId)
    frame.on('Page.windowOpen', ({ url }) => onWindowOpen(url))
    // These fail only when the frame is gone.
    Promise.all([frame.send('Page.enable'), watchFrameWindows(frame, onWindowOpen)]).catch(() => {})
  })
  await parent.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
    filter: [{ type: 'iframe' }],
  })
}
