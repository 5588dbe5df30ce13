/**
 * The pen that our glyphs are drawn with. A glyph is written down as the few lines and circular arcs that a hand would
 * draw, and the pen gives the outline of that stroke. So every glyph is one filled shape, and its drawing stays short
 * enough to be read and changed in the code. The build replaces each call whose arguments it knows by its result.
 */

interface Point {
  readonly x: number
  readonly y: number
}

interface Segment {
  readonly from: Point
  readonly to: Point
  /** Only an arc has a centre. */
  readonly centre?: Point
  readonly clockwise?: boolean
}

interface Contour {
  readonly segments: readonly Segment[]
  readonly closed: boolean
}

/** Path data of filled shapes. Those drawn clockwise add colour, the others take it away. */
export type Ink = readonly string[]

/** A line along the path data, with round ends and corners. */
export function stroke(data: string, width = 1.5): Ink {
  return readContours(data)
    .flatMap((contour) => outline(contour, width / 2))
    .map(printContour)
}

/** The area inside the path data. */
export function solid(data: string): Ink {
  return readContours(data).map((contour) => printContour(turnsClockwise(contour) ? contour : reversed(contour)))
}

/** Takes the shape out of the ones drawn beside it. */
export function cut(ink: Ink): Ink {
  return ink.flatMap(readContours).map(reversed).map(printContour)
}

/** Dots of one size, side by side. */
export function dots(y: number, radius: number, ...centres: number[]): Ink {
  return centres.flatMap((x) => solid(circle(x, y, radius)))
}

/** Path data of a circle, to be given to `stroke` or `solid`. */
export function circle(x: number, y: number, radius: number): string {
  const [left, right] = [x - radius, x + radius]
  return `M${left} ${y}A${radius} ${radius} 0 0 1 ${right} ${y}A${radius} ${radius} 0 0 1 ${left} ${y}Z`
}

/** Path data of a box with round corners, to be given to `stroke` or `solid`. */
export function box(x: number, y: number, width: number, height: number, radius: number): string {
  const corner = (toX: number, toY: number) => `a${radius} ${radius} 0 0 1 ${toX} ${toY}`
  const [across, down] = [width - 2 * radius, height - 2 * radius]
  const top = `M${x + radius} ${y}h${across}${corner(radius, radius)}v${down}${corner(-radius, radius)}`
  return `${top}h${-across}${corner(-radius, -radius)}v${-down}${corner(radius, -radius)}Z`
}

/** Path data of lines that run outwards from a centre, the first one upwards. */
export function spokes(count: number, x: number, y: number, innerRadius: number, outerRadius: number): string {
  const spoke = (turn: number) =>
    `M${print(onCircle(x, y, innerRadius, turn))}L${print(onCircle(x, y, outerRadius, turn))}`
  return Array.from({ length: count }, (_, index) => spoke(index / count)).join('')
}

/** Path data of a star, the first point upwards. */
export function star(points: number, x: number, y: number, innerRadius: number, outerRadius: number): string {
  const corners = Array.from({ length: points * 2 }, (_, index) =>
    onCircle(x, y, index % 2 === 0 ? outerRadius : innerRadius, index / points / 2),
  )
  return `M${corners.map(print).join('L')}Z`
}

/** Everything together as the data of one path. */
export function toPathData(ink: Ink): string {
  return ink.join('')
}

function printContour({ segments }: Contour): string {
  return `M${print(segments[0]?.from)}${segments.map(printSegment).join('')}Z`
}

function printSegment({ from, to, centre, clockwise }: Segment): string {
  if (centre === undefined) return `L${print(to)}`
  const radius = round(distance(from, centre))
  const angle = Math.atan2(to.y - centre.y, to.x - centre.x) - Math.atan2(from.y - centre.y, from.x - centre.x)
  const swept = (clockwise === true ? angle + 4 * Math.PI : 4 * Math.PI - angle) % (2 * Math.PI)
  return `A${radius} ${radius} 0 ${swept > Math.PI + 0.001 ? 1 : 0} ${clockwise === true ? 1 : 0} ${print(to)}`
}

function onCircle(x: number, y: number, radius: number, turn: number): Point {
  const angle = 2 * Math.PI * turn
  return { x: x + radius * Math.sin(angle), y: y - radius * Math.cos(angle) }
}

const print = (point: Point = { x: 0, y: 0 }) => `${round(point.x)} ${round(point.y)}`
const round = (value: number) => Math.round(value * 100) / 100

// The outline of a stroke runs along its left side, round the end, and back along the other side. A closed stroke has
// an outline on each side instead.
function outline({ segments, closed }: Contour, halfWidth: number): Contour[] {
  const there = leftSide(segments, halfWidth, closed)
  const back = leftSide(segments.map(reversedSegment).reverse(), halfWidth, closed)
  if (closed) return [there, back].map((side) => ({ segments: side, closed: true }))

  const [start, end] = [segments[0]?.from, segments.at(-1)?.to]
  return [{ segments: [...there, ...cap(there, back, end), ...back, ...cap(back, there, start)], closed: true }]
}

function cap(side: readonly Segment[], nextSide: readonly Segment[], centre: Point | undefined): Segment[] {
  const [from, to] = [side.at(-1)?.to, nextSide[0]?.from]
  return from && to && centre ? [{ from, to, centre, clockwise: true }] : []
}

function leftSide(segments: readonly Segment[], halfWidth: number, closed: boolean): Segment[] {
  const side = segments.map((segment) => shiftLeft(segment, halfWidth))
  return segments.flatMap((segment, index) => {
    const nextIndex = (index + 1) % segments.length
    const [shifted, next, nextShifted] = [side[index], segments[nextIndex], side[nextIndex]]
    if (!shifted || !next || !nextShifted) return []
    if (nextIndex === 0 && !closed) return [shifted]
    if (bendsRight(segment, next)) return [shifted, ...roundCorner(shifted.to, nextShifted.from, segment.to)]

    const crossing = crossingOf(shifted, nextShifted)
    if (crossing === null) return [shifted, ...throughCorner(shifted.to, nextShifted.from, segment.to)]
    side[nextIndex] = { ...nextShifted, from: crossing }
    return [{ ...shifted, to: crossing }]
  })
}

function shiftLeft({ from, to, centre, clockwise }: Segment, by: number): Segment {
  if (centre !== undefined) {
    // On the inside of an arc that is tighter than the pen, the line shrinks to the arc's centre.
    const shift = (point: Point) => {
      const radius = distance(point, centre)
      const factor = Math.max(0, (radius + (clockwise === true ? by : -by)) / radius)
      return { x: centre.x + (point.x - centre.x) * factor, y: centre.y + (point.y - centre.y) * factor }
    }
    return { from: shift(from), to: shift(to), centre, clockwise }
  }
  const length = distance(from, to)
  const [x, y] = [((to.y - from.y) / length) * by, ((from.x - to.x) / length) * by]
  return { from: { x: from.x + x, y: from.y + y }, to: { x: to.x + x, y: to.y + y } }
}

function roundCorner(from: Point, to: Point, centre: Point): Segment[] {
  return distance(from, to) < 0.01 ? [] : [{ from, to, centre, clockwise: true }]
}

function throughCorner(from: Point, to: Point, corner: Point): Segment[] {
  if (distance(from, to) < 0.01) return []
  return [
    { from, to: corner },
    { from: corner, to },
  ]
}

/** Where two straight lines meet on the inside of their bend, if both are long enough to get there. */
function crossingOf(line: Segment, next: Segment): Point | null {
  if (line.centre !== undefined || next.centre !== undefined) return null
  const [along, alongNext] = [direction(line, line.to), direction(next, next.from)]
  const cross = along.x * alongNext.y - along.y * alongNext.x
  if (Math.abs(cross) < 0.001) return null
  const gap = { x: next.from.x - line.from.x, y: next.from.y - line.from.y }
  const onLine = (gap.x * alongNext.y - gap.y * alongNext.x) / cross
  const onNext = (gap.x * along.y - gap.y * along.x) / cross
  if (onLine < 0 || onLine > 1 || onNext < 0 || onNext > 1) return null
  return { x: line.from.x + along.x * onLine, y: line.from.y + along.y * onLine }
}

function bendsRight(segment: Segment, next: Segment): boolean {
  const [before, after] = [direction(segment, segment.to), direction(next, next.from)]
  return before.x * after.y - before.y * after.x > 0
}

function direction({ from, to, centre, clockwise }: Segment, at: Point): Point {
  if (centre === undefined) return { x: to.x - from.x, y: to.y - from.y }
  const sign = clockwise === true ? 1 : -1
  return { x: (centre.y - at.y) * sign, y: (at.x - centre.x) * sign }
}

function reversedSegment({ from, to, centre, clockwise }: Segment): Segment {
  return { from: to, to: from, centre, clockwise: !clockwise }
}

function reversed({ segments, closed }: Contour): Contour {
  return { segments: segments.map(reversedSegment).reverse(), closed }
}

function turnsClockwise({ segments }: Contour): boolean {
  const corners = segments.flatMap(({ from, to, centre, clockwise }) =>
    centre === undefined ? [from] : [from, middleOfArc(from, to, centre, clockwise === true)],
  )
  const doubleArea = corners.reduce((sum, point, index) => {
    const next = corners[(index + 1) % corners.length] ?? point
    return sum + point.x * next.y - next.x * point.y
  }, 0)
  return doubleArea > 0
}

function middleOfArc(from: Point, to: Point, centre: Point, clockwise: boolean): Point {
  const radius = distance(from, centre)
  const start = Math.atan2(from.y - centre.y, from.x - centre.x)
  const end = Math.atan2(to.y - centre.y, to.x - centre.x)
  const turn = 2 * Math.PI
  const half = clockwise ? ((end - start + turn) % turn) / 2 : -((start - end + turn) % turn) / 2
  return { x: centre.x + radius * Math.cos(start + half), y: centre.y + radius * Math.sin(start + half) }
}

function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y)
}

/** Reads path data made of M, L, H, V, A and Z, absolute or relative; its arcs are circular. */
function readContours(data: string): Contour[] {
  const tokens = data.match(/[a-zA-Z]|-?(?:\d+\.?\d*|\.\d+)/g) ?? []
  const contours: Contour[] = []
  let segments: Segment[] = []
  let start: Point = { x: 0, y: 0 }
  let at = start
  let command = 'M'
  let next = 0

  const read = () => Number(tokens[next++])
  const lineTo = (to: Point) => {
    if (distance(at, to) > 0.001) segments.push({ from: at, to })
    at = to
  }
  const endContour = (closed: boolean) => {
    if (segments.length > 0) contours.push({ segments, closed })
    segments = []
  }

  while (next < tokens.length) {
    if (/[a-zA-Z]/.test(tokens[next] ?? '')) command = tokens[next++] ?? ''
    const origin = command === command.toLowerCase() ? at : { x: 0, y: 0 }
    switch (command.toUpperCase()) {
      case 'M':
        endContour(false)
        start = at = { x: origin.x + read(), y: origin.y + read() }
        command = command === 'm' ? 'l' : 'L'
        break
      case 'H':
        lineTo({ x: origin.x + read(), y: at.y })
        break
      case 'V':
        lineTo({ x: at.x, y: origin.y + read() })
        break
      case 'A': {
        const radius = read()
        next += 2 // the second radius and the rotation say nothing about a circle
        const large = read() === 1
        const clockwise = read() === 1
        const to = { x: origin.x + read(), y: origin.y + read() }
        segments.push({ from: at, to, clockwise, centre: arcCentre(at, to, radius, large !== clockwise) })
        at = to
        break
      }
      case 'Z':
        lineTo(start)
        endContour(true)
        break
      default:
        lineTo({ x: origin.x + read(), y: origin.y + read() })
    }
  }
  endContour(false)
  return contours
}

function arcCentre(from: Point, to: Point, radius: number, onTheRight: boolean): Point {
  const half = { x: (to.x - from.x) / 2, y: (to.y - from.y) / 2 }
  const halfLength = Math.hypot(half.x, half.y)
  const height = Math.sqrt(Math.max(0, radius * radius - halfLength * halfLength)) / halfLength
  const sign = onTheRight ? 1 : -1
  return { x: from.x + half.x - half.y * height * sign, y: from.y + half.y + half.x * height * sign }
}
