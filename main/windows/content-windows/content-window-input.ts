import type { BrowserWindow, MouseInputEvent } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import { platformChannels } from '#shared/ipc/channels'
import type { ContentWindowInput } from '#shared/ipc/content-windows'

type Point = ContentWindowInput['point']
type Bounds = ContentWindowInput['bounds']

type Gesture =
  | { readonly kind: 'idle' }
  /** A first click in a list. The page has not said yet whether it was on a card, so a second press is held back. */
  | { readonly kind: 'awaiting'; readonly point: Point; readonly route: string; readonly held: MouseInputEvent[] }
  | { readonly kind: 'armed'; readonly input: ContentWindowInput }
  /** The second press was taken from the page. Its release is taken too, even when the gesture is no longer live. */
  | { readonly kind: 'claimed'; readonly input: ContentWindowInput; readonly live: boolean }

export interface WindowInput {
  /** The visible rectangles of the page's lists. */
  regions(regions: readonly Bounds[]): void
  /** The page's answer about a click: the card that it was on, or null. Returns whether the gesture is now armed. */
  resolve(point: Point, input: ContentWindowInput | null): boolean
}

const IDLE: Gesture = { kind: 'idle' }

const isNear = (a: Point, b: Point) => Math.abs(a.x - b.x) <= 1 && Math.abs(a.y - b.y) <= 1

function contains(bounds: Bounds, { x, y }: Point): boolean {
  return x >= bounds.x && y >= bounds.y && x < bounds.x + bounds.width && y < bounds.y + bounds.height
}

function isLeftPress({ type, button, clickCount }: MouseInputEvent, count: number): boolean {
  return type === 'mouseDown' && button === 'left' && clickCount === count
}

/** Lets the first click of a double click on a card reach the page, and turns the second into a request to detach. */
export function installContentWindowInput(window: BrowserWindow): WindowInput {
  const page = window.webContents
  let gesture = IDLE
  let regions: readonly Bounds[] = []
  let isReplaying = false

  function currentRoute(): string {
    const url = page.getURL()
    if (!URL.canParse(url)) return ''
    const { pathname, search, hash } = new URL(url)
    return pathname + search + hash
  }

  const isAtRouteOf = (input: ContentWindowInput) =>
    [input.sourceRoute, input.destinationRoute].includes(currentRoute())

  function cssPoint({ x, y }: MouseInputEvent): Point {
    const zoom = page.getZoomFactor()
    return { x: x / zoom, y: y / zoom }
  }

  /** The position of an event in a guest view is relative to that view. */
  function isTopLevel({ x, y, globalX = Number.NaN, globalY = Number.NaN }: MouseInputEvent): boolean {
    const origin = window.getContentBounds()
    return isNear({ x: globalX, y: globalY }, { x: origin.x + x, y: origin.y + y })
  }

  function targets(mouse: MouseInputEvent, input: ContentWindowInput): boolean {
    return isAtRouteOf(input) && contains(input.bounds, cssPoint(mouse))
  }

  /** Returns whether the event is withheld from the page. */
  function take(mouse: MouseInputEvent): boolean {
    if (gesture.kind === 'awaiting') {
      if (mouse.type !== 'mouseDown' || isLeftPress(mouse, 2)) return hold(gesture.held, mouse)
      changeTo(IDLE)
    }
    if (mouse.type === 'mouseDown') return press(mouse)
    if (mouse.type !== 'mouseUp' || gesture.kind !== 'claimed') return false
    const { input, live } = gesture
    gesture = IDLE
    if (live && mouse.button === 'left' && targets(mouse, input)) {
      sendToWindow(window, platformChannels.contentWindows.inputOpen, input.target)
    }
    return true
  }

  function hold(held: MouseInputEvent[], mouse: MouseInputEvent): boolean {
    if (held.length === 0 && mouse.type !== 'mouseDown') return false
    if (mouse.type === 'mouseMove' && held.at(-1)?.type === 'mouseMove') held.pop()
    held.push(mouse)
    return true
  }

  function press(mouse: MouseInputEvent): boolean {
    const before = gesture
    gesture = IDLE
    if (before.kind === 'armed' && isLeftPress(mouse, 2) && targets(mouse, before.input)) {
      gesture = { kind: 'claimed', input: before.input, live: true }
      return true
    }
    const point = cssPoint(mouse)
    if (isLeftPress(mouse, 1) && regions.some((region) => contains(region, point)) && isTopLevel(mouse)) {
      gesture = { kind: 'awaiting', point, route: currentRoute(), held: [] }
      // One key ends the gesture, so typing does not have to pass through here afterwards.
      page.off('before-input-event', interrupt).once('before-input-event', interrupt)
    }
    return false
  }

  /** Handles the held events under the new state, and gives the page those that it does not take. */
  function changeTo(next: Gesture): void {
    const held = gesture.kind === 'awaiting' ? gesture.held : []
    gesture = next
    for (const mouse of held) if (!take(mouse)) replay(mouse)
  }

  function replay(mouse: MouseInputEvent): void {
    isReplaying = true
    try {
      page.sendInputEvent(mouse)
    } finally {
      isReplaying = false
    }
  }

  const interrupted = (): Gesture => (gesture.kind === 'claimed' ? { ...gesture, live: false } : IDLE)

  function interrupt(): void {
    changeTo(interrupted())
  }

  /** Held events are discarded: they were meant for a page that looked different. */
  function drop(): void {
    gesture = interrupted()
  }

  page.on('before-mouse-event', (event, mouse) => {
    if (!isReplaying && take(mouse)) event.preventDefault()
  })
  page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) drop()
  })
  page.on('zoom-changed', drop)
  window.on('blur', drop)
  window.on('resize', drop)

  return {
    regions(next) {
      regions = next
    },
    resolve(point, input) {
      if (gesture.kind === 'idle') return false
      if (gesture.kind !== 'awaiting') {
        if (input === null && isNear(point, gesture.input.point)) interrupt()
        return false
      }
      if (!isNear(point, gesture.point)) return false
      const isAccepted =
        input?.sourceRoute === gesture.route &&
        isNear(input.point, point) &&
        contains(input.bounds, point) &&
        isAtRouteOf(input)
      changeTo(isAccepted ? { kind: 'armed', input } : IDLE)
      return isAccepted
    },
  }
}
