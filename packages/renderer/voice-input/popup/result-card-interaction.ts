import { type RefObject, useEffect, useMemo } from 'react'
import { createFlagReport } from '../overlay/flag-report'
import type { PopupCallbacks } from './popup-callbacks'

function hasSelectionIn(element: HTMLElement): boolean {
  const selection = document.getSelection()
  if (selection === null || selection.isCollapsed || selection.rangeCount === 0) return false
  return selection.getRangeAt(0).intersectsNode(element)
}

interface InteractionOptions {
  readonly card: RefObject<HTMLElement | null>
  readonly body: RefObject<HTMLElement | null>
  readonly isVisible: boolean
  /** New for each presentation of the window. */
  readonly callbacks: Pick<PopupCallbacks, 'onHoverChange' | 'onInteractionChange'>
}

/**
 * Tells the core while the user interacts with the card, so that it stays open: the pointer is over it or pressed, or
 * text is selected. A selection in an unfocused window does not count.
 */
export function useResultCardInteraction({ card, body, isVisible, callbacks }: InteractionOptions) {
  const hover = useMemo(() => createFlagReport(callbacks.onHoverChange), [callbacks])

  useEffect(() => {
    const [cardElement, bodyElement] = [card.current, body.current]
    if (!isVisible || cardElement === null || bodyElement === null) return
    const interaction = createFlagReport(callbacks.onInteractionChange)
    const ended = new AbortController()
    let isPressed = false
    let isSuspended = false

    function listen(target: EventTarget, types: readonly string[], listener: () => void): void {
      for (const type of types) target.addEventListener(type, listener, { signal: ended.signal, passive: true })
    }
    const evaluate = () => interaction.set(isPressed || (!isSuspended && hasSelectionIn(bodyElement)))

    function suspend(): void {
      isSuspended = true
      isPressed = false
      hover.set(false)
      evaluate()
    }

    listen(cardElement, ['pointerdown'], () => {
      isSuspended = false
      isPressed = true
      hover.set(true)
      evaluate()
    })
    listen(cardElement, ['wheel'], () => hover.set(true))
    listen(document, ['selectionchange'], () => {
      isSuspended = false
      evaluate()
    })
    listen(window, ['pointerup', 'pointercancel'], () => {
      isPressed = false
      evaluate()
    })
    listen(window, ['blur'], suspend)
    listen(document, ['visibilitychange'], () => {
      if (document.hidden) suspend()
    })
    return () => {
      ended.abort()
      hover.release()
      interaction.release()
    }
  }, [card, body, isVisible, callbacks, hover])

  return { setHovering: hover.set }
}
