import { type ComponentProps, type RefObject, useCallback, useEffect, useRef } from 'react'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

export interface FollowOptions {
  activePartId: string | null
  /** Changes when the user jumps with the player or a marker. The playing line is then shown, also when not following. */
  seekSignal: number
  followPlayback: boolean
  /** The height that the player covers at the bottom. */
  bottomInset: number
  onFollowChange(isFollowing: boolean): void
}

const SCROLL_KEYS = new Set(['PageUp', 'PageDown', 'Home', 'End', 'ArrowUp', 'ArrowDown'])
/** Where the playing line is put, as a part of the visible height. */
const READING_POSITION = 0.3
/** The rows around a distant line are measured only once they are rendered, which moves the line. */
const SETTLE_FRAMES = 6

/** How far to scroll for the playing line; 0 when it is readable where it is. */
function distanceToActiveLine(viewport: HTMLElement, bottomInset: number): number | undefined {
  const line = viewport.querySelector('[data-part-id][data-active]')?.getBoundingClientRect()
  if (line === undefined) return undefined
  const { top, height } = viewport.getBoundingClientRect()
  const visibleHeight = height - bottomInset
  const isReadable = line.top >= top && line.bottom <= top + visibleHeight
  return isReadable ? 0 : line.top - top - visibleHeight * READING_POSITION
}

/** Keeps the playing line in view until the user scrolls by hand. */
export function useFollowPlayback(viewport: RefObject<HTMLElement | null>, options: FollowOptions) {
  const { activePartId, seekSignal, followPlayback, bottomInset, onFollowChange } = options
  const isStill = usePrefersReducedMotion()
  const shownSignal = useRef(seekSignal)
  const clickedPartId = useRef<string>(null)

  useEffect(() => {
    const isJump = shownSignal.current !== seekSignal
    shownSignal.current = seekSignal
    // A clicked line must not move away between the two clicks of a double click.
    const isClicked = clickedPartId.current === activePartId
    clickedPartId.current = null
    const element = viewport.current
    if (element === null || activePartId === null) return
    const isInUse = element.querySelector('[contenteditable], [aria-expanded="true"]') !== null
    if (!isJump && (!followPlayback || isClicked || isInUse)) return

    let frame = 0
    const reveal = (framesLeft: number) => {
      const top = distanceToActiveLine(element, bottomInset)
      if (top === 0 && framesLeft === SETTLE_FRAMES) return
      const isSmooth = top !== undefined && !isStill && Math.abs(top) < element.clientHeight
      if (top) element.scrollBy({ top, behavior: isSmooth ? 'smooth' : 'instant' })
      if (!(top && isSmooth) && framesLeft > 0) frame = requestAnimationFrame(() => reveal(framesLeft - 1))
    }
    reveal(SETTLE_FRAMES)
    return () => cancelAnimationFrame(frame)
  }, [viewport, activePartId, seekSignal, followPlayback, bottomInset, isStill])

  /** Events from a row's popups arrive here too, through React's tree. */
  function stopFollowing(target: EventTarget, within = '[data-slot="scroll-area"]'): void {
    if (followPlayback && target instanceof Element && target.closest(within)) onFollowChange(false)
  }

  const scrollHandlers = {
    onWheel: ({ ctrlKey, target }) => !ctrlKey && stopFollowing(target),
    onTouchMove: ({ target }) => stopFollowing(target),
    onKeyDown: ({ key, target }) => SCROLL_KEYS.has(key) && stopFollowing(target),
    onPointerDownCapture: ({ target }) => stopFollowing(target, '[data-slot="scroll-area-scrollbar"]'),
  } satisfies ComponentProps<'div'>

  const stayAt = useCallback((partId: string) => {
    clickedPartId.current = partId
  }, [])
  return { scrollHandlers, stayAt }
}
