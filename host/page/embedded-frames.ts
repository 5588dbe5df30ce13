import type { DevToolsSession } from '../browser/devtools'

export interface EmbeddedFrameListener {
  /** Returns what to call when the frame is gone. */
  onFrame(): () => void
  onWindowOpen(url: string): void
}

/** A foreign or sandboxed frame runs in a process of its own, so its page does not report the windows it opens. */
export async function watchEmbeddedFrames(parent: DevToolsSession, listener: EmbeddedFrameListener): Promise<void> {
  parent.on('Target.attachedToTarget', ({ sessionId }) => {
    const frame = parent.child(sessionId)
    frame.onEnd(listener.onFrame())
    frame.on('Page.windowOpen', ({ url }) => listener.onWindowOpen(url))
    // Fails only when the frame is gone.
    frame.send('Page.enable').catch(() => {})
  })
  await parent.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
    filter: [{ type: 'iframe' }],
  })
}
