import { suppressNoteOpen } from '../multi-select'
import { noteDropTarget } from './note-drop-target'

const START_DISTANCE = 8
const SCROLL_EDGE = 40
const MAX_SCROLL_STEP = 14

interface Point {
  readonly x: number
  readonly y: number
}

interface NoteDragHandlers {
  onStart(): void
  onMove(pointer: Point): void
  /** `dropId` is null when the drag was cancelled or ended on nothing. */
  onEnd(dropId: string | null): void
}

/**
 * Follows a press on a card until its release. The cards are virtual and the rows that take them load later, so neither
 * registers anywhere: the row is looked up under the pointer. Returns a function that abandons the drag.
 */
export function followNoteDrag(press: Point, { onStart, onMove, onEnd }: NoteDragHandlers): () => void {
  const listening = new AbortController()
  let phase: 'pressed' | 'dragging' | 'ended' = 'pressed'
  let pointer = press
  let frame = 0

  function aim(): Element | null {
    const element = document.elementFromPoint(pointer.x, pointer.y)
    noteDropTarget.set(element?.closest('[data-note-drop]')?.getAttribute('data-note-drop') ?? null)
    return element
  }

  function onFrame(): void {
    onMove(pointer)
    const sidebar = aim()?.closest('[data-sidebar-scroll-area]')
    if (sidebar) sidebar.scrollTop += scrollStep(sidebar.getBoundingClientRect(), pointer.y)
    frame = requestAnimationFrame(onFrame)
  }

  function move({ clientX: x, clientY: y }: PointerEvent): void {
    pointer = { x, y }
    if (phase !== 'pressed' || Math.hypot(x - press.x, y - press.y) < START_DISTANCE) return
    phase = 'dragging'
    suppressNoteOpen.set(true)
    onStart()
    onFrame()
  }

  function end(isDropped: boolean): void {
    if (phase === 'dragging') {
      cancelAnimationFrame(frame)
      aim()
      const dropId = isDropped ? noteDropTarget.get() : null
      noteDropTarget.set(null)
      onEnd(dropId)
    }
    phase = 'ended'
  }

  function release(isDropped: boolean): void {
    end(isDropped)
    listening.abort()
    // The click that follows the release must not open the card.
    setTimeout(() => suppressNoteOpen.set(false))
  }

  const abandon = () => release(false)
  const options = { signal: listening.signal }
  window.addEventListener('pointermove', move, options)
  window.addEventListener('pointerup', () => release(true), options)
  for (const name of ['pointercancel', 'contextmenu', 'blur']) window.addEventListener(name, abandon, options)
  window.addEventListener('keydown', ({ key }) => key === 'Escape' && end(false), options)
  return abandon
}

/** Faster the closer the pointer is to the upper or lower edge. */
function scrollStep({ top, bottom }: DOMRect, y: number): number {
  const closeness = (distance: number) => Math.max(0, 1 - distance / SCROLL_EDGE)
  return Math.round((closeness(bottom - y) - closeness(y - top)) * MAX_SCROLL_STEP)
}
