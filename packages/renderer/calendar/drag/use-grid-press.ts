import { useEffect, useEffectEvent } from 'react'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import { isPrimaryPress, keepFingerDragsFromScrolling, type PointerPoint } from './track-pointer'

/** Starts a gesture for a press, and returns the function that cancels it, or nothing when the press is not its own. */
type StartGesture = (press: PointerEvent, target: Element) => (() => void) | undefined

/** Sees a press before an open popup does: the press that closes one starts nothing. */
export function useGridPress(startGesture: StartGesture): void {
  const start = useEffectEvent(startGesture)
  useEffect(() => {
    let cancel: (() => void) | undefined
    function onPointerDown(press: PointerEvent): void {
      if (!isPrimaryPress(press) || !(press.target instanceof Element) || isEscapeOwnedElsewhere()) return
      cancel?.()
      cancel = start(press, press.target)
    }
    const stopKeeping = keepFingerDragsFromScrolling()
    document.addEventListener('pointerdown', onPointerDown, true)
    return () => {
      document.removeEventListener('pointerdown', onPointerDown, true)
      stopKeeping()
      cancel?.()
    }
  }, [])
}

/** The index of the part that a position falls into, when a length is cut into equal parts. */
export function partAt(position: number, start: number, length: number, parts: number): number {
  return Math.min(parts - 1, Math.max(0, Math.floor(((position - start) / length) * parts)))
}

/** Who drops an event beside the grid has not chosen a day for it. */
export function isOver(view: Element, { x, y }: PointerPoint): boolean {
  const { left, right, top, bottom } = view.getBoundingClientRect()
  return x >= left && x <= right && y >= top && y <= bottom
}
