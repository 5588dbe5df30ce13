import { clamp } from '#shared/geometry/clamp'
export interface Size {
  readonly width: number
  readonly height: number
}

/** Measured from the centre of the stage. */
export interface Point {
  readonly x: number
  readonly y: number
}

/** `x` and `y` place the centre of the image. */
export interface StageTransform extends Point {
  readonly scale: number
}

export interface StageSizes {
  readonly content: Size
  readonly viewport: Size
}

export const MAX_SCALE = 8

export function fitTransform({ content, viewport }: StageSizes): StageTransform {
  return { scale: Math.min(1, viewport.width / content.width, viewport.height / content.height), x: 0, y: 0 }
}

export function clampTransform(transform: StageTransform, sizes: StageSizes): StageTransform {
  const scale = clampScale(transform.scale, sizes)
  function clampOffset(offset: number, side: keyof Size): number {
    const slack = (sizes.content[side] * scale - sizes.viewport[side]) / 2
    return slack > 0 ? clamp(offset, -slack, slack) : 0
  }
  return { scale, x: clampOffset(transform.x, 'width'), y: clampOffset(transform.y, 'height') }
}

/** What was under `from` ends up under `to`. The two differ while a pinch also moves. */
export function zoomAbout(
  transform: StageTransform,
  wantedScale: number,
  sizes: StageSizes,
  from: Point,
  to: Point = from,
): StageTransform {
  const scale = clampScale(wantedScale, sizes)
  const ratio = scale / transform.scale
  const moved = { scale, x: to.x - (from.x - transform.x) * ratio, y: to.y - (from.y - transform.y) * ratio }
  return clampTransform(moved, sizes)
}

export function isFitted(transform: StageTransform, sizes: StageSizes): boolean {
  return Math.abs(transform.scale - fitTransform(sizes).scale) < 0.00001
}

export function refitTransform(transform: StageTransform, before: StageSizes, after: StageSizes): StageTransform {
  return isFitted(transform, before) ? fitTransform(after) : clampTransform(transform, after)
}

function clampScale(scale: number, sizes: StageSizes): number {
  return clamp(scale, fitTransform(sizes).scale, MAX_SCALE)
}
