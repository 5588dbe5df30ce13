import type { DevToolsSession } from '../browser/devtools'
import { runtime } from '../browser/runtime'

const visitors = new WeakMap<DevToolsSession, Promise<DevToolsSession>>()

async function visit(targetId: string): Promise<DevToolsSession> {
  const { devTools } = runtime().browser
  // What the main connection attaches to counts as a new page.
  const { sessionId: browserId } = await devTools.send('Target.attachToBrowserTarget')
  const browser = devTools.child(browserId)
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
  return browser.child(sessionId)
}

/**
 * Lets a page count as visible, and run on, while its window is covered or minimised. The browser does that only for a
 * page that it also gives the focus. A second session takes the focus back, and the page stays awake. That session lasts
 * as long as the page: its end would also take away the colours that the page was given, such as an overlay's backdrop.
 */
export async function keepAwake(page: DevToolsSession, targetId: string, isAwake: boolean): Promise<void> {
  await page.send('Emulation.setFocusEmulationEnabled', { enabled: isAwake })
  if (!isAwake) return
  const visitor = visitors.get(page) ?? visit(targetId)
  visitors.set(page, visitor)
  await (await visitor).send('Emulation.setFocusEmulationEnabled', { enabled: false })
}
