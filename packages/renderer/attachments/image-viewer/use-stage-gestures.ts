import { type MouseEvent, type PointerEvent, type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import type { Point } from './stage-geometry'
import type { Stage } from './use-stage-transform'

const CONSUMED_EVENTS = ['wheel', 'gesturestart', 'gesturechange', 'gestureend']
const CLICK_SLACK_PX = 4
const DOUBLE_CLICK_ZOOM = 2.5
/** A trackpad pinch arrives as small wheel steps with the Control key. */
const ZOOM_PER_WHEEL_PX = { wheel: 0.002, pinch: 0.01 }

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)
const midpoint = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** The wheel and a pinch zoom, a drag pans, a double click toggles the zoom, and a click beside the image dismisses. */
export function useStageGestures(element: RefObject<HTMLElement | null>, stage: Stage, onDismiss: () => void) {
  const pointers = useRef(new Map<number, Point>())
  const press = useRef({ isOnImage: false, travel: 0 })

  function pointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
    const box = element.current?.getBoundingClientRect() ?? new DOMRect()
    return { x: clientX - box.left - box.width / 2, y: clientY - box.top - box.height / 2 }
  }

  const consume = useEffectEvent((event: Event) => {
    event.preventDefault()
    event.stopPropagation()
    if (!(event instanceof WheelEvent)) return
    if (Math.abs(event.deltaX) > Math.abs(event.deltaY)) stage.pan({ x: -event.deltaX, y: 0 })
    else
      stage.zoom(Math.exp(-event.deltaY * ZOOM_PER_WHEEL_PX[event.ctrlKey ? 'pinch' : 'wheel']), {
        from: pointOf(event),
      })
  })

  // React's wheel listeners are passive and could not keep the page from zooming.
  useEffect(() => {
    const listening = new AbortController()
    for (const type of CONSUMED_EVENTS) {
      element.current?.addEventListener(type, consume, { passive: false, signal: listening.signal })
    }
    return () => listening.abort()
  }, [element])

  const release = ({ pointerId }: PointerEvent) => void pointers.current.delete(pointerId)

  return {
    onPointerDown(event: PointerEvent) {
      if (event.button !== 0) return
      if (pointers.current.size === 0) press.current = { isOnImage: event.target !== event.currentTarget, travel: 0 }
      event.currentTarget.setPointerCapture(event.pointerId)
      pointers.current.set(event.pointerId, pointOf(event))
    },
    onPointerMove(event: PointerEvent) {
      const before = pointers.current.get(event.pointerId)
      if (before === undefined) return
      const now = pointOf(event)
      const other = [...pointers.current].find(([id]) => id !== event.pointerId)?.[1]
      pointers.current.set(event.pointerId, now)
      press.current.travel += distance(before, now)
      if (other === undefined) return stage.pan({ x: now.x - before.x, y: now.y - before.y })
      const factor = distance(now, other) / Math.max(1, distance(before, other))
      stage.zoom(factor, { from: midpoint(before, other), to: midpoint(now, other) })
    },
    onPointerUp: release,
    onPointerCancel: release,
    onClick() {
      if (!press.current.isOnImage && press.current.travel < CLICK_SLACK_PX) onDismiss()
    },
    onDoubleClick(event: MouseEvent) {
      stage.zoom(stage.isFitted ? DOUBLE_CLICK_ZOOM : 0, { from: pointOf(event), animated: true })
    },
  }
}
