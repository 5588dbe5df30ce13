/*
 * Draws icons on a grid of 32 units, shown at 18 pixels by default. A callback returns a list of
 * Inks, which `toolKindIcon` hands to `inkPaths` with the shared layer attributes. A shape and
 * what is cut from it belong in one Ink, since a contour takes colour away only within its own
 * path. The edit icon needs a mask and is therefore a component of its own.
 */
import { useId, useMemo } from 'react'
import { createGlyph, type Glyph, type GlyphProps, inkPath, inkPaths } from './glyph'
import { box, circle, cut, dots, type Ink, solid, stroke } from './pen'

/**
 * A unit comes out as 18 / 32 = 0.5625 pixels, so a line of 2.6 units is about 1.46 pixels wide.
 */
const DEFAULTS = { focusable: 'false', width: '18', height: '18', viewBox: '0 0 32 32' } as const
const LAYER = { fill: 'currentColor', 'data-layer': 'monochrome-0' } as const

/** As wide as the other families' lines once the glyph is in its slot of 18 pixels. */
const LINE = 2.6

/* @__NO_SIDE_EFFECTS__ */
function toolKindIcon(draw: () => Ink[]): Glyph {
  return createGlyph(DEFAULTS, () => inkPaths(draw(), LAYER))
}

export const ToolKindIconView = toolKindIcon(() => [
  stroke(
    `${circle(8.9, 18.5, 5)}${circle(23.1, 18.5, 5)}M13.9 17.9a2.3 2.3 0 0 1 4.2 0M4 16.9L6.4 9.4M28 16.9L25.6 9.4`,
    LINE,
  ),
])
export const ToolKindIconSearch = toolKindIcon(() => [stroke(`${circle(14, 14, 8.6)}M20.3 20.3L26.8 26.8`, LINE)])
export const ToolKindIconWeather = toolKindIcon(() => [
  stroke('M10 26.5a5 5 0 0 1-.6-9.95a7 7 0 0 1 13.4 2.05a4 4 0 0 1 .2 7.9Z', LINE),
  stroke('M15.5 8.2a5.2 5.2 0 0 1 9.3 4.6M19.9 2.6v.6M28.6 5.9l-.5.5M29.6 14.2h-.6', LINE),
])
export const ToolKindIconGlobe = toolKindIcon(() => [
  stroke(circle(16, 16, 11.5), LINE),
  stroke('M16 4.5a15.8 15.8 0 0 1 0 23a15.8 15.8 0 0 1 0-23Z', LINE),
  stroke('M16 4.5v23M4.5 16h23M6.4 10h19.2M6.4 22h19.2', 1.9),
])
export const ToolKindIconCard = toolKindIcon(() => [
  stroke(box(4, 6.5, 24, 19, 4), LINE),
  stroke('M4 12.7h24M9.2 19.8h5.6', LINE),
])
export const ToolKindIconCode = toolKindIcon(() => [stroke('M7 6.5l8 7-8 7M7 26.5h18', LINE)])
export const ToolKindIconFile = toolKindIcon(() => [
  stroke(
    'M18.2 4H10a3.5 3.5 0 0 0-3.5 3.5v17A3.5 3.5 0 0 0 10 28h12a3.5 3.5 0 0 0 3.5-3.5V11.3ZM18.2 4v5.3a2 2 0 0 0 2 2h5.3',
    LINE,
  ),
])
/**
 * The tick shares an Ink with the disc it is cut from. The open ring below comes out as large as
 * the disc: 3.9 plus half a line, 1.3, is 5.2.
 */
export const ToolKindIconTodo = toolKindIcon(() => [
  [...solid(circle(8.5, 10, 5.2)), ...cut(stroke('M6.1 10.2l1.7 1.7 3.2-3.6', 1.9))],
  stroke('M17.5 10h10', LINE),
  stroke(circle(8.5, 22.5, 3.9), LINE),
  stroke('M17.5 22.5h10', LINE),
])
export const ToolKindIconSkill = toolKindIcon(() => [
  stroke('M16 4.5L27.5 10.7 16 16.9 4.5 10.7Z', LINE),
  stroke('M4.5 16.3L16 22.5 27.5 16.3', LINE),
  stroke('M4.5 21.6L16 27.8 27.5 21.6', LINE),
])
export const ToolKindIconContact = toolKindIcon(() => [
  stroke(`${circle(16, 10.5, 5.5)}M5.5 27a10.5 8 0 0 1 21 0Z`, LINE),
])
/**
 * The frame's inner edge leaves its middle empty; the band and the dots run clockwise and colour
 * it again, so one Ink can hold them all.
 */
export const ToolKindIconCalendar = toolKindIcon(() => [
  [
    ...stroke(box(5, 6, 22, 21, 4), LINE),
    ...solid('M5 12.6V10a4 4 0 0 1 4-4h14a4 4 0 0 1 4 4v2.6Z'),
    ...stroke('M10.7 3.6v3M21.3 3.6v3', 2.6),
    ...dots(17, 1.5, 10.9, 16, 21.1),
    ...dots(21.9, 1.5, 10.9, 16, 21.1),
  ],
])

const pencil = () => stroke('M7 25.6l1.5-6L20.6 7.5a3.1 3.1 0 0 1 4.4 4.4L12.9 24Z', 2.6)
/**
 * Reaches 3.3 units out from the pencil's path where the pencil itself reaches 1.3, which leaves a
 * gap of 2. The solid covers the inside, because a closed stroke has an inner edge as well.
 */
const pencilSilhouette = () => [
  ...stroke('M7 25.6l1.5-6L20.6 7.5a3.1 3.1 0 0 1 4.4 4.4L12.9 24Z', 6.6),
  ...solid('M7 25.6l1.5-6L20.6 7.5a3.1 3.1 0 0 1 4.4 4.4L12.9 24Z'),
]

/** A pencil on a line, which stops short of the pencil's tip: the line is masked by the pencil, a little wider. */
export function ToolKindIconEdit(props: GlyphProps) {
  // Each instance gets its own id, so that no icon refers to the mask of another. Colons from
  // `useId` are taken out before the id goes into `url(#...)`.
  const maskId = `${useId().replaceAll(':', '')}0`
  // Depends on the id alone, so new props do not draw the outlines again.
  const drawing = useMemo(
    () => (
      <>
        <defs>
          <mask id={maskId} maskUnits="userSpaceOnUse" x="0" y="0" width="32" height="32">
            <rect width="32" height="32" fill="white" />
            {inkPath(pencilSilhouette(), { fill: 'black' })}
          </mask>
        </defs>
        {inkPath(stroke('M7.5 27.2h18.5', LINE), { ...LAYER, mask: `url(#${maskId})` })}
        {inkPath(pencil(), LAYER)}
      </>
    ),
    [maskId],
  )
  // The props come last and win over the defaults, `aria-hidden` included.
  return useMemo(
    () => (
      <svg aria-hidden="true" {...DEFAULTS} {...props}>
        {drawing}
      </svg>
    ),
    [props, drawing],
  )
}
