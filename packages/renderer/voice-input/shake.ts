import { type RefObject, useEffect, useRef } from 'react'
import { prefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

const OFFSETS_PX = [0, -3.5, 3, -1.8, 0]
const SHAKE_MS = 320

/** Shakes the element whenever `value` changes; null and 0 mean none. */
export function useShake(element: RefObject<HTMLElement | null>, value: string | number | null): void {
  const last = useRef(value)
  useEffect(() => {
    if (last.current === value) return
    last.current = value
    if (!value || prefersReducedMotion()) return
    element.current?.animate(
      OFFSETS_PX.map((offset) => ({ translate: `${offset}px` })),
      { duration: SHAKE_MS, easing: 'ease-in-out' },
    )
  }, [element, value])
}
