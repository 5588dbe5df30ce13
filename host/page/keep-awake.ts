import type { DevToolsSession } from '../browser/devtools'
import { runtime } from '../browser/runtime'

/**
 * Lets a page count as visible, and run on, while its window is covered or minimised. The browser does that only for a
 * page that it also gives the focus. A second session takes the focus back, and the page stays awake.
 */
export async function keepAwake(page: DevToolsSession, targetId: string, isAwake: boolean): Promise<void> {
  await page.send('Emulation.setFocusEmulationEnabled', { enabled: isAwake })
  if (!isAwake) return
  const { devTools } = runtime().browser
  // What the main connection attaches to counts as a new page.
  const { sessionId: visitorId } = await devTools.send('Target.attachToBrowserTarget')
  const visitor = devTools.child(visitorId)
  const { sessionId } = await visitor.send('Target.attachToTarget', { targetId, flatten: true })
  await visitor.child(sessionId).send('Emulation.setFocusEmulationEnabled', { enabled: false })
  await devTools.send('Target.detachFromTarget', { sessionId: visitorId })
}
