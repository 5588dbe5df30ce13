interface Point {
  readonly x: number
  readonly y: number
}

type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>

const MIN_TRAVEL_PX = 4

/** Whether the pointer is on its way from the origin into a side menu: inside the triangle to the menu's near edge. */
export function isPointerHeadingInto(pointer: Point, origin: Point, target: Box, padding = 12): boolean {
  const isToTheRight = (target.left + target.right) / 2 >= origin.x
  if ((pointer.x - origin.x) * (isToTheRight ? 1 : -1) < MIN_TRAVEL_PX) return false
  const x = isToTheRight ? target.left : target.right
  const top = { x, y: target.top - padding }
  const bottom = { x, y: target.bottom + padding }
  const sideOf = (from: Point, to: Point) =>
    (to.x - from.x) * (pointer.y - from.y) - (to.y - from.y) * (pointer.x - from.x)
  const sides = [sideOf(origin, top), sideOf(top, bottom), sideOf(bottom, origin)]
  return sides.every((side) => side >= 0) || sides.every((side) => side <= 0)
}
