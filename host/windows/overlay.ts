import type { WindowBounds } from '../browser/browser'
import type { DevToolsSession } from '../browser/devtools'
import { runtime } from '../browser/runtime'
import type { Point } from '../x11/pointer'
import type { Rectangle } from '../x11/window'

/**
 * Without a compositor, whatever is transparent inside a window's shape shows as white. This translucent backdrop
 * darkens it, so a card has an edge and a fading capsule does not flash.
 */
export const OVERLAY_BACKDROP = { r: 24, g: 24, b: 27, a: 0.75 }

/** The alpha of a half-opaque pixel over the backdrop. */
const DRAWN_ALPHA = Math.round((255 * (1 + OVERLAY_BACKDROP.a)) / 2)

/**
 * Reports what a page draws, for cutting its window to it: a display without a compositor shows no transparency.
 * The browser sends a picture of the page whenever it has changed.
 */
export function followOutline(page: DevToolsSession, onOutline: (outline: Rectangle[]) => void): void {
  let lastOutline = ''

  async function read(picture: string, sessionId: number): Promise<void> {
    const outline = await runtime().browser.extension.evaluate(`readOutline('${picture}', ${DRAWN_ALPHA})`)
    const text = JSON.stringify(outline)
    if (text !== lastOutline) onOutline(outline as Rectangle[])
    lastOutline = text
    await page.send('Page.screencastFrameAck', { sessionId })
  }

  // The page may close at any moment.
  page.on('Page.screencastFrame', ({ data, sessionId }) => void read(data, sessionId).catch(() => {}))
  page.send('Page.startScreencast', { format: 'png' }).catch(() => {})
}

/** Turns moves on the display into moves over a window, the last of which leaves it. */
export function trackPointer(
  readBounds: () => WindowBounds,
  onMove: (x: number, y: number) => void,
): (pointer: Point) => void {
  let wasInside = false
  return (pointer) => {
    const bounds = readBounds()
    const [x, y] = [pointer.x - bounds.x, pointer.y - bounds.y]
    const isInside = x >= 0 && y >= 0 && x < bounds.width && y < bounds.height
    if (isInside) onMove(x, y)
    else if (wasInside) onMove(-1, -1)
    wasInside = isInside
  }
}
