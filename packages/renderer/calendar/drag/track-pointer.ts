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

/** Follows one press until it ends. Returns the function that cancels it. */
export function trackPointer(press: PointerEvent, { onMove, onRelease, onCancel }: PointerHandlers): () => void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  const ownPointer = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === press.pointerId) handle(event)
  }

  function end(then: () => void): void {
    if (listening.signal.aborted) return
    listening.abort()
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
    ownPointer(({ clientX: x, clientY: y }) => onMove({ x, y })),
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
