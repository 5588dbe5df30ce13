export const ZOOM = { min: 1, max: 4, step: 1.25 }

/** A trackpad pinch arrives as small wheel steps with the Control key. */
const ZOOM_PER_PINCH_PX = 0.01
const KEY_FACTORS: Readonly<Record<string, number>> = { '+': ZOOM.step, '=': ZOOM.step, '-': 1 / ZOOM.step, '0': 0 }

/** By how much a key or a pinch zooms a preview; undefined for any other. */
export function zoomFactorOf(event: KeyboardEvent | WheelEvent): number | undefined {
  if (event.altKey || !(event.ctrlKey || event.metaKey)) return undefined
  return 'deltaY' in event ? Math.exp(-event.deltaY * ZOOM_PER_PINCH_PX) : KEY_FACTORS[event.key]
}

export function zoomedBy(zoom: number, factor: number): number {
  return Math.min(ZOOM.max, Math.max(ZOOM.min, zoom * factor))
}
