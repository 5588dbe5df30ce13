/*
 * Tells a row when to play its icon's animation: entering starts a 90 ms timer, and leaving
 * cancels it and ends the play at once.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react'

const HOVER_INTENT_MS = 90

/** Attributes for a row whose icon animates once the pointer rests on it. */
export function useIconHoverPlay() {
  const [playing, setPlaying] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Stops a timer that is still pending when the row unmounts.
  useEffect(() => () => clearTimeout(timer.current), [])

  return {
    'data-anim-icon-play': playing ? '' : undefined,
    onPointerEnter({ pointerType }: PointerEvent): void {
      if (pointerType === 'touch') return
      clearTimeout(timer.current)
      timer.current = setTimeout(() => setPlaying(true), HOVER_INTENT_MS)
    },
    onPointerLeave(): void {
      clearTimeout(timer.current)
      setPlaying(false)
    },
  }
}
