import { clamp } from './clamp'

export interface Rectangle {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

interface MinimumSize {
  readonly width: number
  readonly height: number
}

/**
 * Moves and shrinks a window's bounds until it is in the work area; bounds that already fit come back unchanged. Where
 * the minimum is larger than the work area, the minimum holds and the top left corner stays visible.
 */
export function clampBoundsToWorkArea<Bounds extends Rectangle>(
  bounds: Bounds,
  workArea: Rectangle,
  minimum: MinimumSize = { width: 0, height: 0 },
): Rectangle {
  const width = Math.max(Math.min(bounds.width, workArea.width), minimum.width)
  const height = Math.max(Math.min(bounds.height, workArea.height), minimum.height)
  return {
    x: clamp(bounds.x, workArea.x, Math.max(workArea.x, workArea.x + workArea.width - width)),
    y: clamp(bounds.y, workArea.y, Math.max(workArea.y, workArea.y + workArea.height - height)),
    width,
    height,
  }
}
