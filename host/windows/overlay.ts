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

const SETTLE_MS = 300
export const DOUBLE_CLICK_MS = 500
/** A hand moves a little between two clicks. */
const POINT_PX = 8

/** The alpha of a half-opaque pixel over the backdrop. */
const DRAWN_ALPHA = Math.round((255 * (1 + OVERLAY_BACKDROP.a)) / 2)

/**
 * Reports the outline of what a page draws, so that its window can be shaped to it: a display without a compositor has
 * no transparency. The browser sends a screenshot whenever the page changes.
 */
export function followOutline(page: DevToolsSession, onOutline: (outline: Rectangle[]) => void): void {
  let lastOutline = ''
  let isOver = false
  let settling: NodeJS.Timeout | undefined
  const start = () => page.send('Page.startScreencast', { format: 'png' })

  async function startAgain(): Promise<void> {
    await page.send('Page.stopScreencast')
    await start()
  }

  function startAgainSoon(): void {
    clearTimeout(settling)
    if (isOver) return
    // The browser refuses while it replaces the page. Without another try the window would keep its outline for good.
    settling = setTimeout(() => void startAgain().catch(startAgainSoon), SETTLE_MS).unref()
  }

  async function read(picture: string, sessionId: number): Promise<void> {
    const outline = await runtime().browser.extension.evaluate(`readOutline('${picture}', ${DRAWN_ALPHA})`)
    const text = JSON.stringify(outline)
    if (text !== lastOutline) {
      onOutline(outline as Rectangle[])
      // While some pictures wait to be read the browser leaves out others, maybe the last one. A new start sends it.
      startAgainSoon()
    }
    lastOutline = text
    await page.send('Page.screencastFrameAck', { sessionId })
  }

  page.onEnd(() => {
    isOver = true
  })
  // The page may close at any moment.
  page.on('Page.screencastFrame', ({ data, sessionId }) => void read(data, sessionId).catch(() => {}))
  start().catch(startAgainSoon)
}

/**
 * What to shape a window to that takes clicks and now draws only `outline`. A point that fades under the pointer stays
 * for a moment: outside its shape a window gets no clicks, and the second half of a double click is not meant for the
 * window behind.
 */
export function keepPoint(
  { x, y }: Point,
  shape: readonly Rectangle[],
  outline: readonly Rectangle[],
): readonly Rectangle[] {
  const isInside = ([left, top, width, height]: Rectangle) =>
    x >= left && x < left + width && y >= top && y < top + height
  if (!shape.some(isInside) || outline.some(isInside)) return outline
  return [...outline, [x - POINT_PX / 2, y - POINT_PX / 2, POINT_PX, POINT_PX]]
}

/** Converts pointer moves on the display to window coordinates, with a final move when the pointer leaves. */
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
