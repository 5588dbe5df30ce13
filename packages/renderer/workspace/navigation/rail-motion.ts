import { type RefObject, useLayoutEffect, useRef } from 'react'

export type NavigationPhase = 'idle' | 'drag' | 'animating'

/** The way from a rail item to the same icon in the expanded sidebar. */
interface RailOffset {
  readonly node: HTMLElement
  readonly source: HTMLElement | undefined
  readonly x: number
  readonly y: number
}

const centreOf = ({ left, top, width, height }: DOMRect) => ({ x: left + width / 2, y: top + height / 2 })

/** Measures every icon once. No offsets may be applied meanwhile. */
function captureRailFlipOffsets(root: HTMLElement, railLayer: Element): RailOffset[] {
  const areas = new Map<Element, DOMRect>()
  const sources = new Map<string | undefined, { source: HTMLElement; x: number; y: number }>()
  for (const source of root.querySelectorAll<HTMLElement>('[data-sidebar-motion-source]')) {
    const box = source.getBoundingClientRect()
    const area = source.closest('[data-sidebar-scroll-area]')
    if (area !== null && !areas.has(area)) areas.set(area, area.getBoundingClientRect())
    const view = area === null ? undefined : areas.get(area)
    const isScrolledAway = view !== undefined && (box.bottom <= view.top || box.top >= view.bottom)
    if (box.height > 0 && !isScrolledAway) sources.set(source.dataset.sidebarMotionSource, { source, ...centreOf(box) })
  }

  return [...railLayer.querySelectorAll<HTMLElement>('[data-sidebar-rail-item]')].map((node) => {
    const own = centreOf(node.getBoundingClientRect())
    const { source, x, y } = sources.get(node.dataset.sidebarRailItem) ?? { source: undefined, ...own }
    return { node, source, x: x - own.x, y: y - own.y }
  })
}

/** Puts each pair of icons at the same point of its way, so that the cross-fade looks like one icon moving. */
function applyOffsets(offsets: readonly RailOffset[], progress: number | null): void {
  for (const { node, source, x, y } of offsets) {
    node.style.translate = progress === null ? '' : `${x * progress}px ${y * progress}px`
    if (source) source.style.translate = progress === null ? '' : `${x * (progress - 1)}px ${y * (progress - 1)}px`
  }
}

/** Carries the icons between the rail and the expanded sidebar while the navigation opens or closes. */
export function useRailFlipMotion(
  root: RefObject<HTMLElement | null>,
  { openness, phase }: { openness: number; phase: NavigationPhase },
): void {
  const offsets = useRef<readonly RailOffset[]>([])
  const isMoving = phase !== 'idle'

  useLayoutEffect(() => {
    const railLayer = root.current?.querySelector('[data-sidebar-rail-layer]')
    if (!isMoving || !root.current || !railLayer) return
    offsets.current = captureRailFlipOffsets(root.current, railLayer)
    return () => applyOffsets(offsets.current, null)
  }, [root, isMoving])

  useLayoutEffect(() => {
    const columnLayer = root.current?.querySelector('[data-sidebar-column-layer]')
    if (phase === 'idle' || !columnLayer) return
    if (phase === 'drag') return applyOffsets(offsets.current, openness)

    // The column's opacity is in a CSS transition, so following it gives the icons the same timing.
    const style = getComputedStyle(columnLayer)
    let frame = 0
    function step(): void {
      applyOffsets(offsets.current, Number(style.opacity))
      frame = requestAnimationFrame(step)
    }
    step()
    return () => cancelAnimationFrame(frame)
  }, [root, openness, phase])
}
