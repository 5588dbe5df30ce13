const EDGE_ZONE_PX = 36
const TOP_SPEED_PX = 14
/** A hand that moves sideways sways by so much. */
const SWAY_PX = 12

/**
 * Pixels per frame, negative upwards. A pointer beyond an edge gives the top speed. `reach` is how far from each edge the
 * press has been: one that began near an edge scrolls only once it has moved towards it.
 */
export function edgeScrollSpeed(toTop: number, toBottom: number, reach: { top: number; bottom: number }): number {
  function speedAt(distance: number, farthest: number): number {
    const zone = Math.min(EDGE_ZONE_PX, Math.max(0, farthest - SWAY_PX))
    return distance < zone || distance < 0 ? Math.ceil(Math.min(1, (zone - distance) / EDGE_ZONE_PX) * TOP_SPEED_PX) : 0
  }
  return speedAt(toBottom, reach.bottom) || -speedAt(toTop, reach.top) || 0
}

/** Scrolls the container for as long as the pointer rests near its upper or lower edge. */
export function createEdgeAutoScroll(container: HTMLElement, onScrolled: () => void) {
  const reach = { top: 0, bottom: 0 }
  let speed = 0
  let isRunning = false

  function step(): void {
    isRunning = speed !== 0 && container.isConnected
    if (!isRunning) return
    container.scrollTop += speed
    onScrolled()
    requestAnimationFrame(step)
  }

  return {
    /** Call it for the press, too. */
    follow(y: number): void {
      const { top, bottom } = container.getBoundingClientRect()
      const [toTop, toBottom] = [y - top, bottom - y]
      reach.top = Math.max(reach.top, toTop)
      reach.bottom = Math.max(reach.bottom, toBottom)
      speed = edgeScrollSpeed(toTop, toBottom, reach)
      if (speed === 0 || isRunning) return
      isRunning = true
      requestAnimationFrame(step)
    },
    stop(): void {
      speed = 0
    },
  }
}
