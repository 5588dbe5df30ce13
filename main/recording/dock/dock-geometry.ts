import type { Point, Rectangle } from 'electron'
import { clampBoundsToWorkArea } from '#shared/geometry/clamp-bounds'

export const DOCK_SIZE = { width: 136, height: 208 } as const

/** From the window's left and top edges to the capsule. The transparent margin holds the shadow. */
const INSET = 48
const CAPSULE_WIDTH = 40
const CAPSULE_HEIGHT = 102

export function defaultDockPosition({ x, y, width }: Rectangle): Point {
  return { x: x + width - 16 - CAPSULE_WIDTH - INSET, y: y + 8 - INSET }
}

/** Keeps the capsule inside the work area that is nearest to the window's centre. The margin may leave it. */
export function clampDockPosition({ x, y }: Point, workAreaNear: (point: Point) => Rectangle): Point {
  const area = workAreaNear({ x: x + DOCK_SIZE.width / 2, y: y + DOCK_SIZE.height / 2 })
  const capsule = { x: x + INSET, y: y + INSET, width: CAPSULE_WIDTH, height: CAPSULE_HEIGHT }
  const inside = clampBoundsToWorkArea(capsule, area)
  return { x: inside.x - INSET, y: inside.y - INSET }
}
