import { type TransitionEvent, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'

const COLUMN_WIDTH_TRANSITION = 'width var(--motion-column) var(--curve-panel)'

// A transition that is interrupted, or runs in a hidden window, reports no end.
const SETTLE_FALLBACK_MS = 300

interface WidthTransitionOptions {
  /** Applies changes at once, as during a drag. */
  snap?: boolean
  /** A width that changes together with this one is applied at once. */
  viewportWidth?: number
  collapsedWidth?: number
  node?: HTMLElement | null
  onToggleStart?(fromWidth: number, toWidth: number): void
  onSettled?(width: number): void
}

/** Animates a column's width. Spread the result on the column's element. */
export function useWidthTransition(width: number, options: WidthTransitionOptions = {}) {
  const { viewportWidth, collapsedWidth = 0, node, onToggleStart, onSettled } = options
  const snap = usePrefersReducedMotion() || options.snap === true
  const immediate = useImmediate(width, snap, viewportWidth)
  const previous = useRef({ width, immediate })
  const isRunning = useRef(false)

  function settle(): void {
    if (!isRunning.current) return
    isRunning.current = false
    onSettled?.(width)
  }
  const settleLatest = useEffectEvent(settle)

  const begin = useEffectEvent((last: { width: number; immediate: boolean }) => {
    isRunning.current = true
    const togglesCollapse = (last.width === collapsedWidth) !== (width === collapsedWidth)
    if (immediate || !(last.immediate || togglesCollapse)) return
    const measured = node ? Number.parseFloat(getComputedStyle(node).width) : Number.NaN
    onToggleStart?.(Number.isNaN(measured) ? last.width : measured, width)
  })

  useLayoutEffect(() => {
    const last = previous.current
    previous.current = { width, immediate }
    if (last.width !== width) begin(last)
    if (!isRunning.current) return
    if (immediate) return settleLatest()
    const timer = setTimeout(settleLatest, SETTLE_FALLBACK_MS)
    return () => clearTimeout(timer)
  }, [width, immediate])

  return {
    style: { width, transition: immediate ? 'none' : COLUMN_WIDTH_TRANSITION },
    onTransitionEnd(event: TransitionEvent): void {
      if (event.target === event.currentTarget && event.propertyName === 'width') settle()
    },
  }
}

function useImmediate(width: number, snap: boolean, viewportWidth: number | undefined): boolean {
  const [seen, setSeen] = useState({ width, snap, viewportWidth, immediate: snap })
  if (seen.width === width && seen.snap === snap && seen.viewportWidth === viewportWidth) return seen.immediate
  const viewportChanged = Boolean(viewportWidth && seen.viewportWidth) && viewportWidth !== seen.viewportWidth
  const immediate = snap || viewportChanged
  setSeen({ width, snap, viewportWidth, immediate })
  return immediate
}
