import { useEffect, useLayoutEffect, useRef } from 'react'

interface Anchor {
  readonly row: Element
  /** From the top of the scrolled content, so that scrolling itself does not change it. */
  readonly offset: number
}

function offsetOf(row: Element, viewport: HTMLElement): number {
  return row.getBoundingClientRect().top - viewport.getBoundingClientRect().top + viewport.scrollTop
}

function captureAnchor(viewport: HTMLElement): Anchor | null {
  if (viewport.scrollTop === 0) return null
  const { top } = viewport.getBoundingClientRect()
  const rows = [...viewport.querySelectorAll('[data-timeline-row]')]
  const row = rows.find((candidate) => candidate.getBoundingClientRect().bottom > top)
  return row === undefined ? null : { row, offset: offsetOf(row, viewport) }
}

/** Keeps the first visible row in place when a render of the caller changes what is above it. */
export function useScrollAnchor(viewport: HTMLElement | null): void {
  const anchor = useRef<Anchor | null>(null)

  useEffect(() => {
    if (viewport === null) return
    const capture = () => {
      anchor.current = captureAnchor(viewport)
    }
    viewport.addEventListener('scroll', capture, { passive: true })
    return () => viewport.removeEventListener('scroll', capture)
  }, [viewport])

  useLayoutEffect(() => {
    if (viewport === null) return
    const { row, offset = 0 } = anchor.current ?? {}
    const shift = row?.isConnected ? offsetOf(row, viewport) - offset : 0
    if (Math.abs(shift) >= 1) viewport.scrollTop += shift
    anchor.current = captureAnchor(viewport)
  })
}
