/*
 * Builds a set of small icon components, each from a viewBox and a function that draws it. The
 * usual path runs from that function through inkPath, which turns the ink into one path, to
 * createGlyph, which puts the path in an svg. createGlyph calls the draw function at the first
 * render and keeps the result for later renders and other instances, so a draw function must not
 * depend on anything that changes. Lines made with stroke() are painted by fill, not by an SVG
 * stroke. Icons that need another size, fill or transform call createGlyph themselves.
 */
import { createGlyph, type Glyph, inkPath } from './glyph'
import { box, circle, dots, type Ink, solid, spokes, stroke, toPathData } from './pen'
import {
  cable,
  dashedDuplicate,
  magnifier,
  paperclipWithPlus,
  plugBody,
  plugProngs,
  trayFrame,
  trayLines,
} from './shared-drawings'

/**
 * The size stays 18 by 18 whatever grid the viewBox names, so a 20-unit drawing is shown at nine
 * tenths. The order of the keys becomes the order of the attributes in the markup, which the test
 * of the plus icon matches exactly.
 */
const DEFAULTS = { focusable: 'false', width: '18', height: '18', fill: 'currentColor' } as const

/* @__NO_SIDE_EFFECTS__ */
function controlIcon(viewBox: string, draw: () => Ink): Glyph {
  return createGlyph({ ...DEFAULTS, viewBox }, () => inkPath(draw()))
}

const thumbUp = () => [
  ...solid(box(2.1, 8, 2.4, 7, 0.9)),
  ...stroke(
    'M6.75 8.25L9.4 3.2a1.65 1.65 0 0 1 1.7 2l-.5 2.3h3a1.6 1.6 0 0 1 1.55 2l-1 3.85a1.6 1.6 0 0 1-1.55 1.2H6.75Z',
  ),
]

export const ControlIconThumbUp = controlIcon('0 0 18 18', thumbUp)
/**
 * A half turn about the centre of the grid sends (x, y) to (18 - x, 18 - y): the cuff at x 2.1 to
 * 4.5 lands at 13.5 to 15.9, on the other side of the hand.
 */
export const ControlIconThumbDown = createGlyph({ ...DEFAULTS, viewBox: '0 0 18 18' }, () =>
  inkPath(thumbUp(), { transform: 'rotate(180 9 9)' }),
)
export const ControlIconPlus = controlIcon('0 0 18 18', () => stroke('M9 4.5v9M4.5 9h9'))
export const ControlIconClose = controlIcon('0 0 20 20', () => stroke('M4.75 4.75l10.5 10.5M15.25 4.75L4.75 15.25'))
export const ControlIconCheck = controlIcon('0 0 20 20', () => stroke('M4.25 10.5L8 14.25l7.75-8.5'))
/**
 * A smaller grid is enlarged more, so the line is set thinner to match: 1.2 units of 14 come to
 * about 1.54 pixels in an icon 18 wide.
 */
export const ControlIconCheckCircle = controlIcon('0 0 14 14', () =>
  stroke(`${circle(7, 7, 5.4)}M4.7 7.2l1.6 1.6 3-3.4`, 1.2),
)
export const ControlIconEdit = controlIcon('0 0 20 20', () => [
  ...stroke('M3.75 16.25l.9-3.6 7.9-7.9 2.7 2.7-7.9 7.9Z'),
  ...solid('M13.35 3.1l.45-.45a1.6 1.6 0 0 1 2.25 0l1.3 1.3a1.6 1.6 0 0 1 0 2.25l-.45.45Z'),
])
export const ControlIconCopy = controlIcon('0 0 20 20', () => [
  ...stroke(box(7, 2.75, 9.5, 11.5, 2)),
  ...stroke('M3.75 6.5v8.25a2.5 2.5 0 0 0 2.5 2.5h6.5'),
])
export const ControlIconDuplicate = controlIcon('0 0 18 18', dashedDuplicate)
export const ControlIconMore = controlIcon('0 0 20 20', () => dots(10, 1.5, 5.5, 10, 14.5))
export const ControlIconSearch = controlIcon('0 0 18 18', magnifier)
export const ControlIconDownload = controlIcon('0 0 20 20', () =>
  stroke('M10 3v9.25M6.25 8.5L10 12.25l3.75-3.75M3.5 13.25v1.5a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2v-1.5'),
)
export const ControlIconLink = controlIcon('0 0 16 16', () =>
  stroke('M6.5 4.75H4.75a3.25 3.25 0 0 0 0 6.5H6.5M9.5 4.75h1.75a3.25 3.25 0 0 1 0 6.5H9.5M5.6 8h4.8', 1.4),
)
export const ControlIconAttachAdd = controlIcon('0 0 18 18', paperclipWithPlus)
/**
 * The tip of the arrowhead, (8.7, 4.04), lies on the top of the arc: with a radius of 5.75 and
 * both ends at y 15, the centre is near y 9.79 and the top near 4.04. A new radius needs a new
 * place for the arrow.
 */
export const ControlIconRestart = controlIcon('0 0 18 18', () =>
  stroke('M11.43 15A5.75 5.75 0 1 0 6.57 15M11.3 1.4L8.7 4.04l2.6 2.6'),
)
export const ControlIconReturn = controlIcon('0 0 20 20', () =>
  stroke('M15.75 4.5v4.75a2.5 2.5 0 0 1-2.5 2.5H4.25M7.75 8.25l-3.5 3.5 3.5 3.5'),
)
export const ControlIconStop = controlIcon('0 0 18 18', () => solid(box(3.5, 3.5, 11, 11, 2.5)))
export const ControlIconBlock = controlIcon('0 0 18 18', () => stroke(`${circle(9, 9, 6.25)}M4.6 4.6l8.8 8.8`))
export const ControlIconLowPriority = controlIcon('0 0 16 16', () =>
  stroke('M9.25 7.6h4.5M9.25 12.2h4.5M13.75 3H6.6a4.6 4.6 0 0 0 0 9.2h.4M5.2 10.1l2.1 2.1-2.1 2.1', 1.4),
)
/**
 * This grid runs from -960 to 0 downwards, hence the negative heights in the outline. The path has
 * no fill of its own and takes that of the svg.
 */
export const ControlIconFitScreen = createGlyph({ ...DEFAULTS, viewBox: '0 -960 960 960' }, () => (
  <path d="M820-643v-97h-97q-14 0-23-10-10-10-10-23 0-14 10-24 9-9 23-9h95q28 0 48 20t20 48v95q0 14-9 23-10 10-24 10t-23-10-10-23m-746 0v-95q0-28 20-48 21-20 48-20h95q14 0 23 9t10 24-10 23-23 10h-97v97q0 14-10 23-9 10-23 10t-24-10-9-23m744 489h-95q-14 0-23-10-10-9-10-23t10-23q9-10 23-10h97v-97q0-14 10-23t23-10 24 10 9 23v95q0 27-20 48-20 20-48 20m-676 0q-27 0-48-20-20-21-20-48v-95q0-14 10-23 9-10 23-10t23 10q10 9 10 23v97h97q14 0 23 10t10 23-10 24-23 9zm58-194v-264q0-28 20-48t48-20h424q28 0 48 20t20 48v264q0 28-20 48t-48 20H268q-28 0-48-20t-20-48m65 3h430v-270H265zm0 0v-270z" />
))
export const ControlIconPanelOpen = controlIcon('0 0 20 20', () => [
  ...stroke(box(2.75, 3.25, 14.5, 13.5, 2.75)),
  ...stroke('M7.5 3.25v13.5M10.9 7.75L13.15 10l-2.25 2.25'),
])
export const ControlIconChevronRight = controlIcon('0 0 18 18', () => stroke('M7 4.75L11.25 9 7 13.25'))
export const ControlIconArrowUpRight = controlIcon('0 0 18 18', () => stroke('M4.9 13.1L13.05 4.95M5.55 4.95h7.5v7.5'))
export const ControlIconArrowUpRightLong = controlIcon('0 0 18 18', () => stroke('M4.2 13.8L13.75 4.25M7.75 4.25h6v6'))
export const ControlIconMic = controlIcon('0 0 18 18', () => [
  ...stroke(box(6.75, 2, 4.5, 8.5, 2.25)),
  ...stroke('M4 8.25a5 5 0 0 0 10 0M9 13.25V16'),
])
export const ControlIconGlobe = controlIcon('0 0 20 20', () => [
  ...stroke(circle(10, 10, 7)),
  ...stroke('M10 3a9.7 9.7 0 0 1 0 14a9.7 9.7 0 0 1 0-14ZM3.9 7.6h12.2M3.9 12.4h12.2'),
])
/**
 * The prongs come as separate inks, because the animated icon moves them as parts of their own;
 * flat() joins them into one.
 */
export const ControlIconPlug = controlIcon('0 0 18 18', () => [...cable(), ...plugBody(), ...plugProngs().flat()])
export const ControlIconTray = controlIcon('0 0 18 18', () => [...trayFrame(), ...trayLines().flat()])
export const ControlIconHistory = controlIcon('0 0 20 20', () =>
  stroke('M3.25 10.25A6.9 6.9 0 1 0 5.3 5.3L3.1 7.35M3.1 3.75v3.6h3.6M10.2 6.5v3.9l2.7 2.6'),
)
export const ControlIconBell = controlIcon('0 0 16 16', () => [
  ...solid('M3.6 11V6.9a4.4 4.4 0 0 1 8.8 0V11Z'),
  ...stroke('M2.9 11.3h10.2M8 1.7v1.6', 1.4),
  ...solid('M6.1 13.2h3.8a1.9 1.9 0 0 1-3.8 0Z'),
])
export const ControlIconBolt = controlIcon('0 0 32 32', () =>
  stroke('M18 3.5L6.5 18.5h8L13.5 28.5 25.5 13.5h-8.2Z', 2.5),
)
/**
 * The grid is not square. At 18 by 18 it is scaled by 18/15, so the card is 14.4 pixels wide and
 * stands centred with 1.8 pixels free on either side.
 */
export const ControlIconQuoteCard = controlIcon('0 0 12 15', () => [
  ...stroke(box(0.75, 0.75, 10.5, 13.5, 2.25)),
  ...stroke('M4.7 3.9L4 5.5M7.3 3.9L6.6 5.5', 1.2),
  ...stroke('M3.6 8.3h4.8M3.6 11h2.9', 1.1),
])
export const ControlIconSliders = controlIcon('0 0 18 18', () => stroke('M5.75 3v12M12.25 3v12M3.5 11.5H8M10 6.5h4.5'))
export const ControlIconRadioSelected = controlIcon('0 0 20 20', () => [
  ...stroke(circle(10, 10, 6.75)),
  ...solid(circle(10, 10, 3.5)),
])
/**
 * The svg's fill is overridden with none and the path brings its own, so a fill given by the
 * caller does not recolour the spokes; a text colour does.
 */
export const ControlIconLoader = createGlyph({ ...DEFAULTS, viewBox: '0 0 14 14', fill: 'none' }, () =>
  inkPath(stroke(spokes(8, 7, 7, 4.41, 6.15), 1.7), { fill: 'currentColor' }),
)

/**
 * The magnifier is drawn for 18 units; a scale of 1.11 brings it to 19.98 of the 20 here. Its grey
 * is fixed and ignores the colour of the text.
 */
export const ControlIconSearchMuted = createGlyph(
  {
    focusable: 'false',
    width: '20',
    height: '20',
    viewBox: '0 0 20 20',
    fill: 'none',
    xmlns: 'http://www.w3.org/2000/svg',
  },
  () => inkPath(magnifier(), { fill: '#808080', transform: 'scale(1.11)' }),
)

/** Fills its container, unless it is given a size. */
export const ControlIconChevronLeft = createGlyph(
  {
    xmlns: 'http://www.w3.org/2000/svg',
    width: '100%',
    height: '100%',
    viewBox: '0 0 20 20',
    fill: 'none',
    stroke: 'currentColor',
    strokeWidth: '1.5',
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
  },
  () => <path d="M12.5 5L7.5 10L12.5 15" />,
)

/**
 * The box and its mark need different fills, so they can't share one inkPath. The mark comes
 * second because SVG paints later shapes on top.
 */
function checkedBox(boxColour: string, markColour: string) {
  return (
    <>
      <rect x="2.5" y="2.5" width="15" height="15" rx="3.33333" fill={boxColour} />
      <path d={toPathData(stroke('M6.4 10.2l2.5 2.5 4.7-5.2', 1.6))} fill={markColour} />
    </>
  )
}

export const ControlIconCheckboxSelected = createGlyph({ ...DEFAULTS, viewBox: '0 0 20 20', fill: 'none' }, () =>
  checkedBox('#0d6fff', '#ffffff'),
)
/**
 * The box takes its colour through the style. A style from the caller replaces the whole object,
 * not single properties, and the box then follows the inherited text colour.
 */
export const ControlIconCheckboxSelectedMuted = createGlyph(
  { ...DEFAULTS, viewBox: '0 0 20 20', fill: 'none', style: { color: 'var(--subtle-foreground)' } },
  () => checkedBox('currentColor', 'var(--gray-07)'),
)
