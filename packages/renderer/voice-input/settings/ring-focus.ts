import { useEffect, useRef } from 'react'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

const FLASH_MS = 1600

/** Scrolls to the block, focuses it and flashes its outline. Returns a function that ends the flash. */
export function focusAndFlashRingTarget(
  target: HTMLElement,
  highlight: HTMLElement | null,
  reducedMotion: boolean,
): () => void {
  target.scrollIntoView({ block: 'start', behavior: 'instant' })
  target.focus({ preventScroll: true })
  const fade = [{ opacity: 1 }, { opacity: 1, offset: 0.45, easing: 'cubic-bezier(0.23, 1, 0.32, 1)' }, { opacity: 0 }]
  const flash = highlight?.animate(reducedMotion ? { opacity: [1, 1] } : fade, FLASH_MS)
  return () => flash?.cancel()
}

/** Serves each of the panel's ring focus requests once, as soon as the block is ready. */
export function useRingFocusTarget(request: number, isReady: boolean) {
  const ringTarget = useRef<HTMLDivElement>(null)
  const ringHighlight = useRef<HTMLDivElement>(null)
  const served = useRef(0)
  const reducedMotion = usePrefersReducedMotion()

  useEffect(() => {
    if (request === 0 || !isReady || request === served.current || ringTarget.current === null) return
    served.current = request
    return focusAndFlashRingTarget(ringTarget.current, ringHighlight.current, reducedMotion)
  }, [request, isReady, reducedMotion])

  return { ringTarget, ringHighlight }
}
