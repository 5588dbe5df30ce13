/*
 * Builds a second family of icons, mostly 18 units square, and passes on those of workspace-icons.
 * Three small factories cover the common cases: interfaceIcon turns ink into one path in the text
 * colour, materialIcon takes a finished outline, and mark takes elements with fills of their own.
 * Icons whose parts need separate attributes call createGlyph directly, and two draw their svg
 * themselves. The shared attributes set the svg's fill to none, so a shape shows only if it, or an
 * override on the svg, brings a fill or a stroke.
 */
import { type ReactNode, useMemo } from 'react'
import { createGlyph, type Glyph, type GlyphProps, inkPath } from './glyph'
import { attributesOf, COLOUR, FIXED, GRID, interfaceIcon } from './interface-icon'
import { box, circle, cut, dots, solid, spokes, star, stroke } from './pen'
import { dashedDuplicate, magnifier, paperclipWithPlus, trayFrame, trayLines } from './shared-drawings'

export * from './workspace-icons'

/* @__NO_SIDE_EFFECTS__ */
function materialIcon(outline: string): Glyph {
  // GRID keeps the icon 18 by 18 while the viewBox takes over the outline's own coordinates, which
  // run from -960 to 0 downwards. One unit is then 18/960 of a pixel, so a bar 68 units wide is
  // about 1.3 pixels.
  return createGlyph(attributesOf({ ...GRID, viewBox: '0 -960 960 960' }), () => <path d={outline} {...COLOUR} />)
}

/* @__NO_SIDE_EFFECTS__ */
function mark(drawing: ReactNode): Glyph {
  // The elements are made when the module loads and merely handed over at the first render; unlike
  // ink, they need no computing that is worth putting off.
  return createGlyph(attributesOf({ width: 24, height: 24 }), () => drawing)
}

const solidFolder = () =>
  solid('M2 5a2 2 0 0 1 2-2h2.9a2 2 0 0 1 1.5.65L9.5 4.9H14a2 2 0 0 1 2 2V13a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2Z')
/**
 * Shared by the outlined and the filled bubble. The alert bubble repeats this text in its own
 * path, so a change of shape has to be made there too.
 */
const chatBubble = 'M3.1 15l.5-2.9A6.35 6.35 0 1 1 6.3 14.5Z'
const bin = () =>
  stroke(
    'M3.25 4.9h11.5M6.9 4.9V3.25h4.2V4.9M4.75 4.9l.6 8.35a1.6 1.6 0 0 0 1.6 1.5h4.1a1.6 1.6 0 0 0 1.6-1.5l.6-8.35M7.6 7.9v3.9M10.4 7.9v3.9',
  )
/**
 * The divider has the height of the box, 12.5, and so ends on its top and bottom edges. It leaves
 * x 6.9 to 15.25 for the arrow, which the two icons with a triangle centre there, near 11.
 */
const panelFrame = () => [...stroke(box(2.75, 2.75, 12.5, 12.5, 2.75)), ...stroke('M6.9 2.75v12.5')]

/**
 * The door is a second subpath with its foot at 14.75, the level of the floor: 7.6 + 5.65 + 1.5.
 * It is left open below, since the floor line already closes it.
 */
export const InterfaceIconHome = interfaceIcon(() =>
  stroke('M3.25 7.6L9 2.9l5.75 4.7v5.65a1.5 1.5 0 0 1-1.5 1.5H4.75a1.5 1.5 0 0 1-1.5-1.5ZM7.2 14.75v-3.9h3.6v3.9'),
)
export const InterfaceIconTray = interfaceIcon(() => [
  ...stroke('M2.75 10.75h3.1l1.1 1.75h4.1l1.1-1.75h3.1v2.5a2 2 0 0 1-2 2h-8.5a2 2 0 0 1-2-2Z'),
  ...stroke('M4.75 10.75V4.5a1.5 1.5 0 0 1 1.5-1.5h5.5a1.5 1.5 0 0 1 1.5 1.5v6.25'),
  ...stroke('M7.25 6h3.5M7.25 8.4h3.5', 1.3),
])
/**
 * The drawing spans x 1.1 to 10.9, with its middle at 6. A grid of 14 that starts at -1 has its
 * middle there too, so the icon is centred without moving its coordinates.
 */
export const InterfaceIconBot = interfaceIcon(
  () => [
    ...stroke(box(1.1, 1.4, 9.8, 5.4, 2.7), 1.2),
    ...dots(4.1, 0.8, 4.2, 7.8),
    ...stroke('M2.4 12.9v-2.3a1.5 1.5 0 0 1 1.5-1.5h4.2a1.5 1.5 0 0 1 1.5 1.5v2.3Z', 1.2),
  ],
  { ...GRID, viewBox: '-1 0 14 14' },
)
/**
 * With no viewBox given, the grid is as large as the icon, so a unit here is a pixel and the icon
 * measures 12 by 14, not 18 by 18.
 */
export const InterfaceIconHashSmall = interfaceIcon(
  () => stroke('M4.6 2L3.4 12M8.6 2L7.4 12M1.4 5h9.4M1.2 9h9.4', 1.3),
  { width: 12, height: 14 },
)
/** The parts of the class `player-anchor-mark` are coloured by the player while its anchor is on. */
export const InterfaceIconPlaybackAnchor = createGlyph({ ...attributesOf(GRID), fill: 'currentColor' }, () => (
  <>
    {inkPath(stroke('M3 4.25h12'))}
    {inkPath(stroke('M9.5 9H15'), { className: 'player-anchor-mark' })}
    {inkPath([...solid('M3.4 7.1v3.8L6.7 9Z'), ...stroke('M3.4 7.1v3.8L6.7 9Z', 0.8)], {
      className: 'player-anchor-mark',
    })}
    {inkPath(stroke('M3 13.75h12'))}
  </>
))
export const InterfaceIconWaveform = interfaceIcon(
  () => stroke('M.9 5.5v2M2.95 3.4v6.2M5 1v11M7.05 4v5M9.1 2.4v8.2M11.1 5.2v2.6', 1.2),
  { width: 12, height: 13 },
)
/**
 * The gaps between the dashes stand for the breaks between words, so the lines are separate
 * subpaths and not one dashed stroke.
 */
export const InterfaceIconTranscript = interfaceIcon(
  () => stroke('M4 5.5h7.5M15.5 5.5H20M4 10h2.5M10.5 10H15M19 10h1M4 14.5h6M14 14.5h6M4 19h8', 2),
  { width: 24, height: 24 },
)
/**
 * The bars have no fill of their own, so the svg's fill must be overridden here; with the shared
 * none they would be invisible. A radius of 0.75 is half the height of a bar and makes its ends
 * round.
 */
export const InterfaceIconTextLines = createGlyph({ ...attributesOf(GRID), fill: 'currentColor' }, () => (
  <>
    <rect x="2.5" y="3.75" width="13" height="1.5" rx="0.75" />
    <rect x="2.5" y="8.25" width="13" height="1.5" rx="0.75" />
    <rect x="2.5" y="12.75" width="8" height="1.5" rx="0.75" />
  </>
))
/**
 * The icon is one path with one fill, so the window has to be a real hole; what lies behind the
 * icon shows through it. It runs from 1.7 to 11.3 across and down to 10.3, which leaves a frame of
 * 1.2 at the sides and the bottom. The days are then set inside the hole.
 */
export const InterfaceIconCalendar = interfaceIcon(
  () => [
    ...solid(box(0.5, 0.5, 12, 11, 2.4)),
    ...cut(solid('M1.7 4.2h9.6v4.9a1.2 1.2 0 0 1-1.2 1.2H2.9a1.2 1.2 0 0 1-1.2-1.2Z')),
    ...dots(6.1, 0.75, 4, 6.5, 9),
    ...dots(8.5, 0.75, 4, 6.5, 9),
  ],
  { width: 13, height: 12 },
)
/**
 * The stroke runs along the edge of the same star that is filled, so it adds 0.4 units, half its
 * width, all around. The two must keep equal numbers. The small star is cut out last.
 */
export const InterfaceIconStarSeal = interfaceIcon(() => [
  ...solid(star(8, 9, 9, 5.9, 7)),
  ...stroke(star(8, 9, 9, 5.9, 7), 0.8),
  ...cut(solid(star(5, 9, 9.2, 1.7, 3.9))),
])
/**
 * The shoulders end at (5.1, 13.7) and (12.9, 13.7), about 6.1 from the centre of the ring. With
 * the ring's radius of 6.25 the ends lie under its line and no gap shows.
 */
export const InterfaceIconAccount = interfaceIcon(() =>
  stroke(`${circle(9, 9, 6.25)}${circle(9, 7.4, 2)}M5.1 13.7a4.3 4.3 0 0 1 7.8 0`),
)
/**
 * trayLines gives one ink for each line, as the animated icon needs; here they are joined with the
 * frame into a single path.
 */
export const InterfaceIconTrayAlt = interfaceIcon(() => [...trayFrame(), ...trayLines().flat()])
/**
 * Kept as path text, not as ink, so that another icon can add subpaths to it. What is added must
 * begin with an absolute M, since the outline closes and leaves the pen at its start.
 */
const FOLDER_OUTLINE =
  'M2.75 5.25a1.75 1.75 0 0 1 1.75-1.75h2.4l1.75 1.75h4.85a1.75 1.75 0 0 1 1.75 1.75v5.75a1.75 1.75 0 0 1-1.75 1.75h-9a1.75 1.75 0 0 1-1.75-1.75Z'
export const InterfaceIconFolderOutline = interfaceIcon(() => stroke(FOLDER_OUTLINE))
export const InterfaceIconFolderAdd = interfaceIcon(() => stroke(`${FOLDER_OUTLINE}M9 7.9v4M7 9.9h4`))
export const InterfaceIconBookmarkStar = interfaceIcon(() => [
  ...stroke('M4.25 4.5a1.75 1.75 0 0 1 1.75-1.75h6a1.75 1.75 0 0 1 1.75 1.75v10.75L9 12.6l-4.75 2.65Z'),
  ...solid(star(5, 9, 7.6, 1.1, 2.5)),
])
/**
 * The triangle is both filled and stroked: the stroke widens it by half a unit on each side,
 * beyond the points written here.
 */
export const InterfaceIconCaretDown = interfaceIcon(() => [...solid('M6 7.5h6L9 11Z'), ...stroke('M6 7.5h6L9 11Z', 1)])
export const InterfaceIconUpDown = interfaceIcon(() => stroke('M6 6.75l3-3 3 3M6 11.25l3 3 3-3'))
export const InterfaceIconSearch = interfaceIcon(magnifier)
/**
 * The cradle is a half circle of radius 4.75 that starts at y 8, so its lowest point is 12.75,
 * where the stem begins. The stem's 2.5 units end on the foot at 15.25.
 */
export const InterfaceIconMicrophone = interfaceIcon(() => [
  ...stroke(box(6.75, 2, 4.5, 8, 2.25)),
  ...stroke('M4.25 8a4.75 4.75 0 0 0 9.5 0M9 12.75v2.5M6.75 15.25h4.5'),
])
export const InterfaceIconMore = interfaceIcon(() => dots(9, 1.25, 4.5, 9, 13.5))
/**
 * Eight spokes from radius 4 to 6.5. The drawing itself stands still; a turn has to come from a
 * class or style on the svg.
 */
export const InterfaceIconSpinner = interfaceIcon(() => stroke(spokes(8, 9, 9, 4, 6.5), 1.6))
export const InterfaceIconFolderSmall = interfaceIcon(
  () =>
    solid(
      'M1 3a1.5 1.5 0 0 1 1.5-1.5h1.9a1.5 1.5 0 0 1 1.1.5l.7.8h3.3a1.5 1.5 0 0 1 1.5 1.5V9a1.5 1.5 0 0 1-1.5 1.5h-7A1.5 1.5 0 0 1 1 9Z',
    ),
  { width: 12, height: 12 },
)
export const InterfaceIconFolder = interfaceIcon(solidFolder)
/**
 * The frame, the lettering and the picture have their own line widths, so each is stroked by
 * itself before the inks are joined. Details this small would run together at the width of the
 * frame.
 */
export const InterfaceIconRichPage = interfaceIcon(
  () => [
    ...stroke(box(0.75, 0.75, 10.5, 13.5, 2.25), 1.2),
    ...stroke('M2.8 6.1L4.1 3l1.3 3.1M3.25 5.1h1.7M7.2 3.6h2M7.2 5.7h2', 0.9),
    ...solid('M2.6 12.2l2.1-2.8 1.4 1.5 1.3-1.7 2 3Z'),
    ...solid(circle(8.9, 8.3, 0.7)),
  ],
  { width: 12, height: 15 },
)
export const InterfaceIconHash = interfaceIcon(
  () => stroke('M10.2 6.5L8.8 17.5M15.2 6.5L13.8 17.5M6.6 10h11.2M6.2 14h11.2'),
  { width: 24, height: 24 },
)
/**
 * Closing the outline brings the pen back to its start at (9, 4.9), so the V15 after the Z draws
 * the spine down the middle from there. If the outline began elsewhere, the spine would move with
 * it.
 */
export const InterfaceIconBook = interfaceIcon(() => [
  ...stroke(
    'M9 4.9a3.6 3.6 0 0 0-2.9-1.4H3.25a1 1 0 0 0-1 1v8.25a1 1 0 0 0 1 1H6.1A3.4 3.4 0 0 1 9 15a3.4 3.4 0 0 1 2.9-1.25h2.85a1 1 0 0 0 1-1V4.5a1 1 0 0 0-1-1H11.9A3.6 3.6 0 0 0 9 4.9ZV15',
  ),
  ...stroke('M11.4 6.9h2M11.4 9.4h2', 1.2),
])
/**
 * The arrow is cut from the disc, not painted on it, so it shows whatever background the icon
 * stands on and needs no second colour.
 */
export const InterfaceIconOpenExternal = interfaceIcon(() => [
  ...solid(circle(9, 9, 7)),
  ...cut(stroke('M6.5 11.5L10.1 7.9')),
  ...cut(stroke('M7.7 6.6h3.7v3.7')),
])
export const InterfaceIconFlag = interfaceIcon(() => stroke('M4.5 15.5V3.25l9.75 3.9-9.75 3.9'))
/**
 * The teeth are spokes only 0.6 long but 2.3 wide. They begin at 5.4, just outside the ring's
 * middle line at 4.7, so a new radius for the ring means new radii for them.
 */
export const InterfaceIconSettings = interfaceIcon(() => [
  ...stroke(circle(9, 9, 4.7)),
  ...stroke(spokes(8, 9, 9, 5.4, 6), 2.3),
  ...stroke(circle(9, 9, 1.75), 1.4),
])
export const InterfaceIconTextCard = interfaceIcon(() => [
  ...solid(box(2, 2, 14, 14, 3.25)),
  ...cut(stroke('M5.5 6.1h7M5.5 9h7M5.5 11.9h4')),
])
/**
 * Both the grid and the size are 20, so the dots are not scaled. The three centres, 5, 10 and 15,
 * lie evenly about the middle.
 */
export const InterfaceIconMoreLarge = interfaceIcon(() => dots(10, 1.4, 5, 10, 15), { width: 20, height: 20 })
export const InterfaceIconArrowLeft = interfaceIcon(() => stroke('M14.5 9h-11M8 4.5L3.5 9 8 13.5'))
export const InterfaceIconGlobe = interfaceIcon(() => [
  ...stroke(circle(9, 9, 6.25)),
  ...stroke('M9 2.75a8.9 8.9 0 0 1 0 12.5a8.9 8.9 0 0 1 0-12.5ZM3.5 6.9h11M3.5 11.1h11', 1.3),
])
/**
 * It has a viewBox but no width or height, unlike the icons made by interfaceIcon. The caller or
 * the stylesheet has to give its size, or the browser's default sizing of an svg applies.
 */
export const InterfaceIconAttachAdd = createGlyph({ ...FIXED, viewBox: '0 0 18 18' }, () =>
  inkPath(paperclipWithPlus(), COLOUR),
)
export const InterfaceIconDuplicate = interfaceIcon(dashedDuplicate)
export const InterfaceIconPlus = interfaceIcon(() => stroke('M10 4.75v10.5M4.75 10h10.5'), { width: 20, height: 20 })
export const InterfaceIconPencil = interfaceIcon(() =>
  stroke('M3.25 14.75l.85-3.4 7.6-7.6a1.55 1.55 0 0 1 2.2 0l.35.35a1.55 1.55 0 0 1 0 2.2l-7.6 7.6Z'),
)
export const InterfaceIconTrash = interfaceIcon(bin)
export const InterfaceIconFrameWide = interfaceIcon(() => [
  ...stroke(box(2.25, 3.25, 13.5, 11.5, 2.75)),
  ...solid(box(4.6, 5.6, 4.9, 6.8, 1)),
])
/**
 * Differs from the wide frame in the width of the inner pane alone, 2 instead of 4.9. Outline and
 * pane corner stay in place when one icon is exchanged for the other.
 */
export const InterfaceIconFrameNarrow = interfaceIcon(() => [
  ...stroke(box(2.25, 3.25, 13.5, 11.5, 2.75)),
  ...solid(box(4.6, 5.6, 2, 6.8, 1)),
])
export const InterfaceIconSearchFaceted = interfaceIcon(() => [
  ...stroke('M5.9 3h4l2.9 2.9v4L9.9 12.8h-4L3 9.9v-4Z'),
  ...solid('M11.1 12.1l1-1 3.6 3.6-1 1Z'),
])
export const InterfaceIconChevronLeft = interfaceIcon(() => stroke('M11 4.5L6.5 9l4.5 4.5'))
export const InterfaceIconChevronRight = interfaceIcon(() => stroke('M7 4.5L11.5 9 7 13.5'))
export const InterfaceIconPanelArrowLeft = interfaceIcon(() => [
  ...panelFrame(),
  ...solid('M12.4 6.9v4.2L9.6 9Z'),
  ...stroke('M12.4 6.9v4.2L9.6 9Z', 0.7),
])
export const InterfaceIconPanelArrowRight = interfaceIcon(() => [
  ...panelFrame(),
  ...solid('M9.8 6.9v4.2L12.6 9Z'),
  ...stroke('M9.8 6.9v4.2L12.6 9Z', 0.7),
])
/**
 * The divider stands on the right here, at 10.75, and the list fills the left side, so panelFrame
 * can't be used.
 */
export const InterfaceIconPanelList = interfaceIcon(() => [
  ...stroke(box(2.75, 2.75, 12.5, 12.5, 2.75)),
  ...stroke('M10.75 2.75v12.5'),
  ...stroke('M5.4 6.25h2.7M5.4 9h2.7M5.4 11.75h2.7', 1.2),
])
export const InterfaceIconChatBubble = interfaceIcon(() => stroke(chatBubble))
/**
 * The outline is stroked as well as filled, so this bubble is as large as the unfilled one and
 * doesn't seem to shrink when they are swapped.
 */
export const InterfaceIconChatBubbleFilled = interfaceIcon(() => [...solid(chatBubble), ...stroke(chatBubble)])
export const InterfaceIconFolderInfo = materialIcon(
  'M142-154q-27 0-48-21-20-21-20-47v-516q0-26 20-47 21-21 48-21h276l63 63h337q26 0 47 20 21 21 21 48v171q0 20-19 29-18 8-35-5-31-21-67-32-35-11-73-11-105 0-179 74-75 74-75 180 0 18 3 36l7 35q5 16-5 30t-25 14zm413 23q-57-56-57-137t57-137 137-57 138 57q56 56 56 137t-56 137q-57 57-138 57t-137-57m153-20q7-7 7-17v-114q0-9-7-16t-16-7-16 7-7 16v114q0 10 7 17t16 7 16-7m0-201q7-7 7-16 0-10-7-17t-16-7-16 7-7 17 7 16 16 7 16-7',
)
export const InterfaceIconArchive = materialIcon(
  'M182-74q-28 0-48-20t-20-48v-482q-17-7-29-24-11-16-11-37v-133q0-28 20-48t48-20h676q28 0 48 20t20 48v133q0 21-11 37-12 17-29 24v482q0 28-20 48t-48 20zm0-543v475h596v-475zm-40-68h676v-133H142zm247 269h182q14 0 23-9 9-10 9-23 0-14-9-23t-23-9H389q-13 0-23 9-9 9-9 23t9 23 23 9m91 36',
)
export const InterfaceIconDeleteBin = materialIcon(
  'M259-114q-28 0-48-20t-20-48v-566h-11q-15 0-25-10t-9-24 9-25 25-9h164q0-15 10-25t24-10h204q14 0 24 10t10 25h164q15 0 25 10t9 24-9 24-25 10h-11v566q0 28-20 48t-48 20zm160-161q9-10 9-23v-335q0-14-9-23-10-9-23-9t-23 9-9 23v335q0 13 9 23 9 9 23 9t23-9m168 0q9-10 9-23v-335q0-14-9-23t-23-9-23 9-9 23v335q0 13 9 23 10 9 23 9 14 0 23-9',
)
export const InterfaceIconBulletList = materialIcon(
  'M413-194q-15 0-25-10t-10-24 10-24 24-10h400q14 0 24 10t10 24-10 24-24 10zm0-252q-15 0-25-10t-10-24 10-24 24-10h400q14 0 24 10t10 24-10 24-24 10zm0-253q-15 0-25-10t-10-24 10-24 24-10h400q14 0 24 10t10 24-10 24-24 10zM187-157q-30 0-51-20t-21-50 20-51 51-21 50 21 20 51-20 49q-21 21-49 21m0-252q-30 0-51-21-21-20-21-50t21-50q21-21 51-21 28 0 49 21 20 20 20 50t-20 50q-21 21-49 21m-52-274q-20-20-20-50t20-50q21-21 50-21 30 0 51 21 20 20 20 50t-20 50q-21 21-50 21-30 0-51-21',
)
/**
 * The two inner contours are holes: a narrow one of 144 units and a wide one of 384. The 68 units
 * left between them form the divider.
 */
export const InterfaceIconSidePanel = materialIcon(
  'M182-114q-28 0-48-20t-20-48v-596q0-28 20-48t48-20h596q28 0 48 20t20 48v596q0 28-20 48t-48 20zm144-68v-596H182v596zm68 0h384v-596H394zm-68 0H182z',
)
export const InterfaceIconGridView = materialIcon(
  'M182-510q-28 0-48-20t-20-48v-200q0-28 20-48t48-20h200q28 0 48 20t20 48v200q0 28-20 48t-48 20zm0 396q-28 0-48-20t-20-48v-200q0-28 20-48t48-20h200q28 0 48 20t20 48v200q0 28-20 48t-48 20zm396-396q-28 0-48-20t-20-48v-200q0-28 20-48t48-20h200q28 0 48 20t20 48v200q0 28-20 48t-48 20zm0 396q-28 0-48-20t-20-48v-200q0-28 20-48t48-20h200q28 0 48 20t20 48v200q0 28-20 48t-48 20zM182-578h200v-200H182zm396 0h200v-200H578zm0 396h200v-200H578zm-396 0h200v-200H182zm200-396',
)

/**
 * For lines that are true SVG strokes. As the width is set on the path, a strokeWidth given to the
 * svg doesn't reach it.
 */
const DRAWN_LINE = { stroke: 'currentColor', strokeWidth: '1.5' } as const

/**
 * The screen is hollow because it inherits the svg's fill of none. The stand starts at 12.25, the
 * screen's lower edge, and ends at 14.75; the line width bridges the half unit to the foot at
 * 15.25.
 */
export const InterfaceIconDesktopDownload = createGlyph(attributesOf(GRID), () => (
  <>
    <path
      d="M4 2.75h10a1.75 1.75 0 0 1 1.75 1.75v6a1.75 1.75 0 0 1-1.75 1.75H4a1.75 1.75 0 0 1-1.75-1.75v-6A1.75 1.75 0 0 1 4 2.75Z"
      {...DRAWN_LINE}
    />
    <path d="M9 5v4.25" strokeLinecap="round" {...DRAWN_LINE} />
    <path d="M7.1 7.6 9 9.5l1.9-1.9" strokeLinecap="round" strokeLinejoin="round" {...DRAWN_LINE} />
    <path d="M9 12.25v2.5" strokeLinecap="round" {...DRAWN_LINE} />
    <path d="M6.25 15.25h5.5" strokeLinecap="round" {...DRAWN_LINE} />
  </>
))

/** The only icon with a name of its own. */
export function InterfaceIconKeyboard(props: GlyphProps) {
  // createGlyph would hide the icon from assistive technology, so the svg is written out here. The
  // ink is therefore not shared: it is computed for each instance, and again when the props
  // change.
  return useMemo(
    () => (
      <svg width="18" height="18" viewBox="0 0 18 18" fill="none" xmlns={FIXED.xmlns} {...props}>
        <title>Keyboard</title>
        {inkPath(
          [
            ...stroke(box(1.75, 4, 14.5, 10, 2.25)),
            ...dots(7.1, 0.8, 4.8, 7.6, 10.4, 13.2),
            ...dots(9.3, 0.8, 4.8, 7.6, 10.4, 13.2),
            ...stroke('M6.5 11.6h5', 1.3),
          ],
          COLOUR,
        )}
      </svg>
    ),
    [props],
  )
}

interface AlertBubbleProps extends Omit<GlyphProps, 'strokeWidth'> {
  /**
   * Narrowed to a number because the stem's width is calculated from it; with a string, the plus
   * sign would join text instead of adding.
   */
  strokeWidth?: number
}

export function InterfaceIconAlertBubble({ strokeWidth = 1.4, ...props }: AlertBubbleProps) {
  // The stem is a tenth bolder, else it looks thinner than the outline around it.
  const stemWidth = Math.round((strokeWidth + 0.1) * 100) / 100
  // The width is taken out of the props and set on the two lines, so it doesn't end up on the svg.
  // Rounding to hundredths keeps floating-point tails out of the markup: 1.1 + 0.1 would otherwise
  // give 1.2000000000000002. The dot keeps its size whatever the width, even at 0.
  return (
    <svg aria-hidden="true" {...attributesOf(GRID)} {...props}>
      <path
        d="M3.1 15l.5-2.9A6.35 6.35 0 1 1 6.3 14.5Z"
        stroke="currentColor"
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <path d="M9.2 5.6v3.2" stroke="currentColor" strokeWidth={stemWidth} strokeLinecap="round" />
      <circle cx="9.2" cy="11.2" r="0.85" fill="currentColor" />
    </svg>
  )
}

// The marks of the sign-in services keep their owners' shapes and colours.

export const InterfaceIconGoogle = mark(
  <>
    <path
      fill="#4285F4"
      d="M22.56 12.25c0-.78-.07-1.53-.2-2.25H12v4.26h5.92c-.26 1.37-1.04 2.53-2.21 3.31v2.77h3.57c2.08-1.92 3.28-4.74 3.28-8.09z"
    />
    <path
      fill="#34A853"
      d="M12 23c2.97 0 5.46-.98 7.28-2.66l-3.57-2.77c-.98.66-2.23 1.06-3.71 1.06-2.86 0-5.29-1.93-6.16-4.53H2.18v2.84C3.99 20.53 7.7 23 12 23z"
    />
    <path
      fill="#FBBC05"
      d="M5.84 14.09c-.22-.66-.35-1.36-.35-2.09s.13-1.43.35-2.09V7.07H2.18C1.43 8.55 1 10.22 1 12s.43 3.45 1.18 4.93l2.85-2.22.81-.62z"
    />
    <path
      fill="#EA4335"
      d="M12 5.38c1.62 0 3.06.56 4.21 1.64l3.15-3.15C17.45 2.09 14.97 1 12 1 7.7 1 3.99 3.47 2.18 7.07l3.66 2.84c.87-2.6 3.3-4.53 6.16-4.53z"
    />
  </>,
)
/**
 * Black is fixed, so the mark doesn't follow the colour of the text, on a dark ground either.
 */
export const InterfaceIconApple = mark(
  <path
    fill="black"
    d="M12.152 6.896c-.948 0-2.415-1.078-3.96-1.04-2.04.027-3.91 1.183-4.961 3.014-2.117 3.675-.546 9.103 1.519 12.09 1.013 1.454 2.208 3.09 3.792 3.039 1.52-.065 2.09-.987 3.935-.987 1.831 0 2.35.987 3.96.948 1.637-.026 2.676-1.48 3.676-2.948 1.156-1.688 1.636-3.325 1.662-3.415-.039-.013-3.182-1.221-3.22-4.857-.026-3.04 2.48-4.494 2.597-4.559-1.429-2.09-3.623-2.324-4.39-2.376-2-.156-3.675 1.09-4.61 1.09zM15.53 3.83c.843-1.012 1.4-2.427 1.245-3.83-1.207.052-2.662.805-3.532 1.818-.78.896-1.454 2.338-1.273 3.714 1.338.104 2.715-.688 3.559-1.701"
  />,
)
/**
 * Four squares of 9.5 units between 2 and 22, which leaves a gap of one unit, from 11.5 to 12.5,
 * in both directions.
 */
export const InterfaceIconMicrosoft = mark(
  <>
    <path fill="#F25022" d="M2 2h9.5v9.5H2z" />
    <path fill="#7FBA00" d="M12.5 2H22v9.5h-9.5z" />
    <path fill="#00A4EF" d="M2 12.5h9.5V22H2z" />
    <path fill="#FFB900" d="M12.5 12.5H22V22h-9.5z" />
  </>,
)
/**
 * Unlike the marks above, this one follows the text colour. The even-odd rule turns the eyes into
 * holes whichever way their contours run. The path text can serve as the key because the two
 * bubbles differ and the list is fixed.
 */
export const InterfaceIconWeChat = createGlyph(
  { ...attributesOf({ width: 24, height: 24 }), fill: 'currentColor' },
  () =>
    [
      'M8.691 2.188C3.891 2.188 0 5.476 0 9.53c0 2.212 1.17 4.203 3.002 5.55a.59.59 0 0 1 .213.665l-.39 1.48c-.019.07-.048.141-.048.213 0 .163.13.295.29.295a.326.326 0 0 0 .167-.054l1.903-1.114a.864.864 0 0 1 .717-.098 10.16 10.16 0 0 0 2.837.403c.276 0 .543-.027.811-.05-.857-2.578.157-4.972 1.932-6.446 1.703-1.415 3.882-1.98 5.853-1.838-.576-3.583-4.196-6.348-8.596-6.348zM5.785 5.991c.642 0 1.162.529 1.162 1.18a1.17 1.17 0 0 1-1.162 1.178A1.17 1.17 0 0 1 4.623 7.17c0-.651.52-1.18 1.162-1.18zm5.813 0c.642 0 1.162.529 1.162 1.18a1.17 1.17 0 0 1-1.162 1.178 1.17 1.17 0 0 1-1.162-1.178c0-.651.52-1.18 1.162-1.18z',
      'M16.938 8.858c-1.797-.052-3.746.512-5.28 1.786-1.72 1.428-2.687 3.72-1.78 6.22.942 2.453 3.666 4.229 6.884 4.229.826 0 1.622-.12 2.361-.336a.722.722 0 0 1 .598.082l1.584.926a.272.272 0 0 0 .14.047c.134 0 .24-.111.24-.247 0-.06-.023-.12-.038-.177l-.327-1.233a.582.582 0 0 1-.023-.156.49.49 0 0 1 .201-.398C23.024 18.48 24 16.82 24 14.98c0-3.21-2.931-5.837-6.656-6.088V8.89c-.135-.01-.27-.027-.407-.03zm-2.53 3.274c.535 0 .969.44.969.982a.976.976 0 0 1-.969.983.976.976 0 0 1-.969-.983c0-.542.434-.982.97-.982zm4.844 0c.535 0 .969.44.969.982a.976.976 0 0 1-.969.983.976.976 0 0 1-.969-.983c0-.542.434-.982.969-.982z',
    ].map((bubble) => <path key={bubble} fillRule="evenodd" clipRule="evenodd" d={bubble} {...COLOUR} />),
)
