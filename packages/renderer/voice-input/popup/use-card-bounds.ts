import { type RefObject, useLayoutEffect } from 'react'
import type { Rectangle } from '#shared/geometry/clamp-bounds'
import { isSameData } from '../snapshot/snapshot-equality'

function measureCard({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): Rectangle {
  return { x: offsetLeft, y: offsetTop, width: offsetWidth, height: offsetHeight }
}

/**
 * Reports the card's size to the core. Its window is shown only after that, so the first measurement is immediate.
 * `onChange` is a new function for each presentation of the window.
 */
export function useCardBounds(
  card: RefObject<HTMLElement | null>,
  isVisible: boolean,
  onChange: (bounds: Rectangle | null) => void,
): void {
  useLayoutEffect(() => {
    const element = card.current
    if (!isVisible || element === null) return
    let reported: Rectangle | null = null
    function report(): void {
      const bounds = element && measureCard(element)
      if (bounds === null || bounds.width === 0 || bounds.height === 0 || isSameData(reported, bounds)) return
      reported = bounds
      onChange(bounds)
    }
    // The core refuses what was measured in a window of another size.
    function reportAgain(): void {
      reported = null
      report()
    }
    report()
    const size = new ResizeObserver(report)
    size.observe(element)
    window.addEventListener('resize', reportAgain)
    return () => {
      size.disconnect()
      window.removeEventListener('resize', reportAgain)
      onChange(null)
    }
  }, [card, isVisible, onChange])
}
