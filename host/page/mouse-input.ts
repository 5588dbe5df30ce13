import type { CommandParams } from '../browser/devtools'
import { HostEvent } from '../host-object'

export interface MouseInput {
  type: string
  x: number
  y: number
  button?: 'left' | 'middle' | 'right'
  clickCount?: number
}

interface MouseInputOptions {
  emit(event: HostEvent, mouse: MouseInput): void
  dispatch(params: CommandParams<'Input.dispatchMouseEvent'>): void
  readZoom(): number
  readOrigin(): { x: number; y: number }
}

const BROWSER_TYPES: Record<string, 'mousePressed' | 'mouseReleased' | 'mouseMoved'> = {
  mouseDown: 'mousePressed',
  mouseUp: 'mouseReleased',
  mouseMove: 'mouseMoved',
}

/** "before-mouse-event" and `sendInputEvent`. The application counts in window pixels, the browser in CSS pixels. */
export function createMouseInput({ emit, dispatch, readZoom, readOrigin }: MouseInputOptions) {
  /** Sent events come back from the page like the user's own, but have been announced already. */
  const sent: MouseInput[] = []

  function isPrevented(mouse: MouseInput): boolean {
    const event = new HostEvent()
    emit(event, mouse)
    return event.defaultPrevented
  }

  return {
    /** Returns whether the page must not see the event. */
    offer(inPage: MouseInput): boolean {
      const [x, y] = [inPage.x * readZoom(), inPage.y * readZoom()]
      const echo = sent.findIndex((mouse) => mouse.type === inPage.type && Math.hypot(mouse.x - x, mouse.y - y) <= 1)
      if (echo !== -1) {
        sent.splice(0, echo + 1)
        return false
      }
      const origin = readOrigin()
      const mouse = { ...inPage, x, y, globalX: origin.x + x, globalY: origin.y + y }
      return isPrevented(mouse)
    },

    send(mouse: MouseInput): void {
      const type = BROWSER_TYPES[mouse.type]
      if (type === undefined) throw new Error(`host: sendInputEvent is not available for "${mouse.type}"`)
      if (isPrevented(mouse)) return
      if (type !== 'mouseMoved') sent.push(mouse)
      const { x, y, button = 'none', clickCount = 0 } = mouse
      dispatch({ type, x: x / readZoom(), y: y / readZoom(), button, clickCount })
    },
  }
}
