const EDGE_ZONE_PX = 36
const TOP_SPEED_PX = 14

/** Pixels per frame, negative upwards. A pointer beyond an edge gives the top speed. */
export function edgeScrollSpeed(y: number, { top, bottom }: { top: number; bottom: number }): number {
  const speedAt = (distance: number) => Math.ceil(Math.min(1, (EDGE_ZONE_PX - distance) / EDGE_ZONE_PX) * TOP_SPEED_PX)
  if (y - top < EDGE_ZONE_PX) return -speedAt(y - top)
  return bottom - y < EDGE_ZONE_PX ? speedAt(bottom - y) : 0
}

/** Scrolls the container for as long as the pointer rests near its upper or lower edge. */
export function createEdgeAutoScroll(container: HTMLElement, onScrolled: () => void) {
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
    follow(y: number): void {
      speed = edgeScrollSpeed(y, container.getBoundingClientRect())
      if (speed === 0 || isRunning) return
      isRunning = true
      requestAnimationFrame(step)
    },
    stop(): void {
      speed = 0
    },
  }
}
