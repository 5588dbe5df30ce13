import type { Off } from '#shared/state/disposables'

export interface PointerPoint {
  readonly x: number
  readonly y: number
}

interface PointerHandlers {
  onMove(point: PointerPoint): void
  onRelease(): void
  /** Escape, or the pointer was lost. */
  onCancel(): void
}

const HOLD_MS = 400
const HOLD_TRAVEL_PX = 8

/** While a finger drags something. Otherwise it scrolls the page. */
let isFingerDragging = false

/** Call it before the first press: browsers do not ask a listener that is added during one. */
export function keepFingerDragsFromScrolling(): Off {
  const hold = (event: Event) => isFingerDragging && event.cancelable && event.preventDefault()
  document.addEventListener('touchmove', hold, { passive: false })
  return () => document.removeEventListener('touchmove', hold)
}

/** Follows one press until it ends. A finger has to rest before it drags. Returns the function that cancels it. */
export function trackPointer(press: PointerEvent, { onMove, onRelease, onCancel }: PointerHandlers): () => void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  const ownPointer = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === press.pointerId) handle(event)
  }

  const isFinger = press.pointerType === 'touch'
  const startDragging = () => {
    isFingerDragging = true
  }
  const holdTimer = isFinger ? setTimeout(startDragging, HOLD_MS) : undefined

  function end(then: () => void): void {
    if (listening.signal.aborted) return
    listening.abort()
    clearTimeout(holdTimer)
    isFingerDragging = false
    then()
  }

  function onKeyDown(event: KeyboardEvent): void {
    // No shortcut may turn the page under the pointer.
    event.stopPropagation()
    if (event.key !== 'Escape') return
    swallowNextClick()
    end(onCancel)
  }

  window.addEventListener(
    'pointermove',
    ownPointer(({ clientX: x, clientY: y }) => {
      if (!isFinger || isFingerDragging) onMove({ x, y })
      else if (Math.hypot(x - press.clientX, y - press.clientY) > HOLD_TRAVEL_PX) end(onCancel)
    }),
    options,
  )
  window.addEventListener(
    'pointerup',
    ownPointer(() => end(onRelease)),
    options,
  )
  window.addEventListener(
    'pointercancel',
    ownPointer(() => end(onCancel)),
    options,
  )
  window.addEventListener('keydown', onKeyDown, options)
  // A long press asks for a menu, which would take the finger away from the drag.
  if (isFinger) window.addEventListener('contextmenu', (event) => event.preventDefault(), options)
  return () => end(onCancel)
}

/** Drops the click that ends the current press. If there is none, the next press or key disarms it. */
export function swallowNextClick(): void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  function swallow(event: Event): void {
    event.preventDefault()
    event.stopPropagation()
    listening.abort()
  }
  window.addEventListener('click', swallow, options)
  window.addEventListener('pointerdown', () => listening.abort(), options)
  window.addEventListener('keydown', ({ key }) => key !== 'Escape' && listening.abort(), options)
}

export function isPrimaryPress(event: PointerEvent): boolean {
  return event.isPrimary && event.button === 0 && !event.ctrlKey
}
