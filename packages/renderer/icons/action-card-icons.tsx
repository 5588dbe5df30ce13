/*
 * Draws the glyphs of action cards in a box of 18 by 18. Each icon hands a draw function to
 * `actionCardIcon`, which adds the shared attributes and passes both to `createGlyph`. Shapes from
 * the pen helpers are joined by `inkPath`, and the tick and the clock hands are polylines on top
 * of the shared ring.
 */
import type { ReactNode } from 'react'
import { createGlyph, type Glyph, inkPath } from './glyph'
import { circle, dots, solid, stroke } from './pen'

/* @__NO_SIDE_EFFECTS__ */
function actionCardIcon(draw: () => ReactNode): Glyph {
  const attributes = {
    focusable: 'false',
    width: '18',
    height: '18',
    fill: 'currentColor',
    viewBox: '0 0 18 18',
  } as const
  return createGlyph(attributes, draw)
}

const ring = () => stroke(circle(9, 9, 6.25))

/**
 * `fill: 'none'` overrides the glyph's own fill, which would otherwise close each polyline into a
 * solid triangle.
 */
const LINE = {
  fill: 'none',
  stroke: 'currentColor',
  strokeWidth: '1.5',
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

/**
 * The arc takes the long way round from the top to the left, and the dot at 4.55 sits in the gap.
 */
export const ActionCardIconPlayRing = actionCardIcon(() =>
  inkPath([
    ...stroke('M7.3 2.98A6.25 6.25 0 1 1 2.98 7.3'),
    ...solid(circle(4.55, 4.55, 1)),
    ...solid('M7.6 6.5v5l4.1-2.5Z'),
    ...stroke('M7.6 6.5v5l4.1-2.5Z', 0.8),
  ]),
)
export const ActionCardIconPause = actionCardIcon(() => inkPath([...ring(), ...stroke('M7.3 6.75v4.5M10.7 6.75v4.5')]))
export const ActionCardIconCheck = actionCardIcon(() => (
  <>
    {inkPath(ring())}
    <polyline points="6.2 9.2 8.2 11.2 11.9 7" {...LINE} />
  </>
))
export const ActionCardIconMore = actionCardIcon(() => inkPath(dots(9, 1.25, 4.5, 9, 13.5)))
export const ActionCardIconClock = actionCardIcon(() => (
  <>
    {inkPath(ring())}
    <polyline points="9 5.4 9 9 11.5 10.5" {...LINE} />
  </>
))
export const ActionCardIconClose = actionCardIcon(() => inkPath(stroke('M4.5 4.5l9 9M13.5 4.5l-9 9')))
export const ActionCardIconTrash = actionCardIcon(() =>
  inkPath(
    stroke(
      'M3.25 4.9h11.5M6.9 4.9V3.25h4.2V4.9M4.75 4.9l.6 8.35a1.6 1.6 0 0 0 1.6 1.5h4.1a1.6 1.6 0 0 0 1.6-1.5l.6-8.35M7.6 7.9v3.9M10.4 7.9v3.9',
    ),
  ),
)
