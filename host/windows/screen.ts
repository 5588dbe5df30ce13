/*
 * Keeps a list of the displays, as the browser reports them, and answers questions about it
 * without asking again. follow() must have finished its first read before there is a primary
 * display; later reports replace the list and emit the differences as events. Positions are in the
 * browser's pixels, and the scale factor relates them to those of the X server.
 */
import type { Display } from 'electron'
import { assertReady } from '../app/readiness'
import type { WindowBounds } from '../browser/browser'
import { runtime } from '../browser/runtime'
import { HostEvent, HostObject } from '../host-object'
import { ask } from '../x11/display'
import type { Point } from '../x11/pointer'

interface BrowserDisplay {
  id: string
  name: string
  bounds: BrowserBounds
  workArea: BrowserBounds
  rotation: number
  isPrimary: boolean
  isInternal: boolean
}
interface BrowserBounds {
  left: number
  top: number
  width: number
  height: number
}

class Screen extends HostObject {
  private displays: Display[] = []
  private primaryId = 0

  constructor() {
    super()
    // Puts subscribing to events under the same check as the getters.
    this.on('newListener', () => assertReady('screen'))
  }

  getAllDisplays(): Display[] {
    assertReady('screen')
    return this.displays
  }

  getPrimaryDisplay(): Display {
    assertReady('screen')
    const display = this.displays.find(({ id }) => id === this.primaryId)
    if (display === undefined) throw new Error('host: there is no primary display')
    return display
  }

  getCursorScreenPoint(): Point {
    assertReady('screen')
    const { x, y } = runtime().pointer?.position ?? { x: 0, y: 0 }
    // The pointer position comes in the X server's pixels: at a scale of 2, 3000 becomes 1500.
    // Without a pointer source the point is 0, 0.
    const { scaleFactor } = this.getPrimaryDisplay()
    return { x: Math.round(x / scaleFactor), y: Math.round(y / scaleFactor) }
  }

  getDisplayNearestPoint({ x, y }: Point): Display {
    // nearest() picks the largest value, so the distance is negated.
    return this.nearest(({ bounds }) => -distanceToPoint(bounds, x, y))
  }

  getDisplayMatching(rectangle: WindowBounds): Display {
    return this.nearest(({ bounds }) => sharedArea(bounds, rectangle))
  }

  /** Reads the displays now, and again whenever the browser reports a change. */
  async follow(): Promise<void> {
    await this.read()
    runtime().browser.onReport((event) => {
      if (event === 'displays') void this.read()
    })
  }

  private async read(): Promise<void> {
    const found: BrowserDisplay[] = await runtime().browser.call('system.display.getInfo')
    // Both answers are awaited before anything is stored, so until then callers get the old list,
    // and the list and primaryId change together.
    const scaleFactor = await readScaleFactor(found)
    const before = this.displays
    this.displays = found.map((display) => toDisplay(display, scaleFactor))
    // Without a primary display this is NaN, which equals no id, and getPrimaryDisplay() throws.
    this.primaryId = Number(found.find(({ isPrimary }) => isPrimary)?.id)
    // The first read has nothing to compare with and emits nothing.
    if (before.length > 0) this.reportChanges(before)
  }

  private reportChanges(before: Display[]): void {
    for (const display of this.displays) {
      const known = before.find(({ id }) => id === display.id)
      if (known === undefined) this.emit('display-added', new HostEvent(), display)
      else if (JSON.stringify(known) !== JSON.stringify(display)) {
        this.emit('display-metrics-changed', new HostEvent(), display, ['bounds', 'workArea'])
      }
    }
    for (const display of before) {
      if (this.displays.every(({ id }) => id !== display.id)) this.emit('display-removed', new HostEvent(), display)
    }
  }

  private nearest(closeness: (display: Display) => number): Display {
    // Starts from the primary display and moves on only for a strictly greater value, so a tie
    // stays with it. A rectangle that touches no display therefore gets the primary one.
    return this.displays.reduce(
      (best, display) => (closeness(display) > closeness(best) ? display : best),
      this.getPrimaryDisplay(),
    )
  }
}

/** The browser knows sizes in its own pixels only, the X server in the screen's. All displays share one scale. */
async function readScaleFactor(displays: BrowserDisplay[]): Promise<number> {
  const { display } = runtime()
  if (display === undefined) return 1
  const { width } = await ask<{ width: number }>((done) => display.client.GetGeometry(display.root, done))
  // Divides the width of the whole X screen by the rightmost edge that the browser knows. Two
  // displays of 1920 side by side end at 3840; with an X screen of 7680 the scale is 2.
  return width / Math.max(...displays.map(({ bounds }) => bounds.left + bounds.width))
}

function toDisplay(display: BrowserDisplay, scaleFactor: number): Display {
  const bounds = toBounds(display.bounds)
  const workArea = toBounds(display.workArea)
  // Values such as the frequency and colour depth are constants, not read from the browser.
  return {
    id: Number(display.id),
    label: display.name,
    bounds,
    workArea,
    size: { width: bounds.width, height: bounds.height },
    workAreaSize: { width: workArea.width, height: workArea.height },
    scaleFactor,
    rotation: display.rotation,
    internal: display.isInternal,
    detected: true,
    displayFrequency: 60,
    maximumCursorSize: { width: 64, height: 64 },
    nativeOrigin: { x: bounds.x, y: bounds.y },
    colorDepth: 24,
    depthPerComponent: 8,
    colorSpace: '',
    monochrome: false,
    accelerometerSupport: 'unknown',
    touchSupport: 'unknown',
  }
}

function toBounds({ left, top, width, height }: BrowserBounds): WindowBounds {
  return { x: left, y: top, width, height }
}

function distanceToPoint({ x, y, width, height }: WindowBounds, pointX: number, pointY: number): number {
  // The last pixel is start + size - 1. For a start of 0 and a size of 1920, point 1919 is 0 away
  // and 1925 is 6 away, so a point on the edge between two displays belongs to just one.
  const away = (point: number, start: number, size: number) => Math.max(start - point, 0, point - (start + size - 1))
  return Math.hypot(away(pointX, x, width), away(pointY, y, height))
}

function sharedArea(one: WindowBounds, other: WindowBounds): number {
  const shared = (start: number, size: number, otherStart: number, otherSize: number) =>
    Math.max(0, Math.min(start + size, otherStart + otherSize) - Math.max(start, otherStart))
  // Each side is cut off at 0, or two negative overlaps would multiply to a positive area. A
  // window from 1800 to 2600 shares 120 columns with a display 1920 wide; with 600 common rows
  // that makes 72000.
  return shared(one.x, one.width, other.x, other.width) * shared(one.y, one.height, other.y, other.height)
}

export const screen = new Screen()
