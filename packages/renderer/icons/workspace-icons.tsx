/*
 * Draws line icons on a grid of 18 units, mostly with the pen's default width of 1.5. Each drawing
 * is a callback for `interfaceIcon` that returns one Ink, so several strokes and areas are spread
 * into a single list. Path data can also be joined before it is stroked, because `circle`, `box`
 * and `spokes` begin with their own M and so start a new contour.
 */
import { interfaceIcon } from './interface-icon'
import { box, circle, dots, solid, spokes, star, stroke } from './pen'

// More icons of the interface family, each drawn for a screen that needed it.

export const InterfaceIconChevronDown = interfaceIcon(() => stroke('M4.75 7L9 11.25 13.25 7'))
/**
 * The shaft ends at 14.5 - 11 = 3.5, right in the tip of the head. Numbers without a letter repeat
 * the last command, so `13.5 8` is one more line.
 */
export const InterfaceIconArrowUp = interfaceIcon(() => stroke('M9 14.5v-11M4.5 8L9 3.5 13.5 8'))

export const InterfaceIconNote = interfaceIcon(() => [
  ...stroke(box(3.75, 2.5, 10.5, 13, 2.25)),
  ...stroke('M6.75 6.4h4.5M6.75 9.2h3'),
])
export const InterfaceIconInbox = interfaceIcon(() =>
  stroke(
    'M2.75 9.5L4.5 3.75h9l1.75 5.75v3.25a1.5 1.5 0 0 1-1.5 1.5h-9.5a1.5 1.5 0 0 1-1.5-1.5ZM2.75 9.5H6.25l1 1.75h3.5l1-1.75h3.5',
  ),
)
/**
 * The closed stroke leaves the middle of the tag empty, so the solid dot shows up there as colour.
 */
export const InterfaceIconTag = interfaceIcon(() => [
  ...stroke('M9.2 3h4.3A1.5 1.5 0 0 1 15 4.5v4.3l-5.9 5.9a1.6 1.6 0 0 1-2.3 0L3.3 11.2a1.6 1.6 0 0 1 0-2.3Z'),
  ...solid(circle(11.9, 6.1, 0.95)),
])
export const InterfaceIconPin = interfaceIcon(() => stroke('M6.25 2.9h5.5M7 2.9v4L4.75 9.75h8.5L11 6.9v-4M9 9.75v5.5'))
export const InterfaceIconUnpin = interfaceIcon(() =>
  stroke('M7.5 2.9h4.25M11 2.9v4l2.25 2.85M9 10.5v4.75M6.6 7.4L4.75 9.75h4.2M3 3l12 12'),
)
/**
 * The height of the row comes first, then the radius, then the x of each dot. Rows and columns are
 * both 4.5 apart and centred on 9.
 */
export const InterfaceIconGrip = interfaceIcon(() => [
  ...dots(4.5, 1.1, 6.75, 11.25),
  ...dots(9, 1.1, 6.75, 11.25),
  ...dots(13.5, 1.1, 6.75, 11.25),
])
/**
 * The large star runs clockwise, but its arcs run the other way and so bend inwards. The small one
 * has eight corners, by turns 2.2 and 0.8 away from 14 4, beginning at 14 1.8.
 */
export const InterfaceIconSparkle = interfaceIcon(() => [
  ...stroke('M8 4.25A6 6 0 0 0 13.25 9.5 6 6 0 0 0 8 14.75 6 6 0 0 0 2.75 9.5 6 6 0 0 0 8 4.25Z'),
  ...solid(star(4, 14, 4, 0.8, 2.2)),
])
export const InterfaceIconRefresh = interfaceIcon(() => stroke('M14.7 9.6A5.75 5.75 0 1 1 13.1 5M14.2 2.5v3.1h-3.1'))
export const InterfaceIconUndo = interfaceIcon(() => stroke('M6 3.25L2.9 6.35 6 9.45M3 6.35h7.25a4 4 0 0 1 0 8H6.5'))

/**
 * The large-arc flag takes the line over the top. The arc's centre is sqrt(5.1² - 3.9²), about
 * 3.3, above its ends at 10.8, which is where the small circle sits: 9 7.5.
 */
export const InterfaceIconMapPin = interfaceIcon(() =>
  stroke(`M9 15.4L5.1 10.8a5.1 5.1 0 1 1 7.8 0Z${circle(9, 7.5, 1.6)}`),
)
export const InterfaceIconRepeat = interfaceIcon(() =>
  stroke(
    'M3.25 8V7a2.5 2.5 0 0 1 2.5-2.5h9M12.5 2.25l2.25 2.25-2.25 2.25M14.75 10v1a2.5 2.5 0 0 1-2.5 2.5h-9M5.5 11.25L3.25 13.5l2.25 2.25',
  ),
)

/**
 * The shackle starts and ends at 7.9, the top edge of the box; move both together.
 */
export const InterfaceIconLock = interfaceIcon(() =>
  stroke(`${box(3.75, 7.9, 10.5, 7.1, 2)}M6 7.9V6a3 3 0 0 1 6 0v1.9`),
)
/**
 * Shared by the open and the crossed-out eye. The lids are two arcs between the same corners, each
 * about 4.5 high, so they reach from 4.5 to 13.5.
 */
const eye = () => stroke(`M1.9 9A7.85 7.85 0 0 1 16.1 9 7.85 7.85 0 0 1 1.9 9Z${circle(9, 9, 2)}`)
export const InterfaceIconEye = interfaceIcon(eye)
export const InterfaceIconEyeOff = interfaceIcon(() => [...eye(), ...stroke('M3.5 14.5l11-11')])
export const InterfaceIconPlug = interfaceIcon(() =>
  stroke('M6.8 2.8v3M11.2 2.8v3M4.8 5.8h8.4v2.4a4.2 4.2 0 0 1-8.4 0ZM9 12.4v2.8'),
)
export const InterfaceIconShield = interfaceIcon(() =>
  stroke('M9 2.6l5.4 1.9v4.2A6.9 6.9 0 0 1 9 15.4 6.9 6.9 0 0 1 3.6 8.7V4.5ZM9 6.2v3M9 11.6v.1'),
)
export const InterfaceIconOffline = interfaceIcon(() =>
  stroke(
    'M3 3l12 12M9 14v.1M6.5 11.4a3.7 3.7 0 0 1 3.6-.9M4.5 8.9a6.7 6.7 0 0 1 2.1-1.4M13.5 8.9a6.7 6.7 0 0 0-3.2-1.8M2.5 6.3A9.8 9.8 0 0 1 4.6 4.9M15.5 6.3A9.8 9.8 0 0 0 8 3.9',
  ),
)

export const InterfaceIconUsage = interfaceIcon(() => stroke('M4.5 13.5a6.35 6.35 0 1 1 9 0M9 9.4L11.9 6.3'))
export const InterfaceIconContacts = interfaceIcon(() =>
  stroke(
    `${circle(6.9, 6.1, 2.5)}M2.25 14.6a4.65 4.65 0 0 1 9.3 0M11.6 3.8a2.5 2.5 0 0 1 0 4.6M13.3 10.6a4.65 4.65 0 0 1 2.45 4`,
  ),
)
export const InterfaceIconMemory = interfaceIcon(() =>
  stroke('M3.5 5A8.5 8.5 0 0 1 14.5 5 8.5 8.5 0 0 1 3.5 5ZM3.5 5v8A8.5 8.5 0 0 0 14.5 13V5M3.5 9A8.5 8.5 0 0 0 14.5 9'),
)
/**
 * The half disc reaches to the middle of the ring's line. Both run clockwise there, so the overlap
 * stays coloured.
 */
export const InterfaceIconAppearance = interfaceIcon(() => [
  ...stroke(circle(9, 9, 6.25)),
  ...solid('M9 2.75a6.25 6.25 0 0 1 0 12.5Z'),
])
export const InterfaceIconMoon = interfaceIcon(() => stroke('M14.9 10.7A6.3 6.3 0 1 1 7.3 3.1a5.2 5.2 0 0 0 7.6 7.6Z'))
/**
 * The disc ends at 2.9 + 0.75 = 3.65 from the centre and the rays, with their round ends, begin at
 * 5.4 - 0.75 = 4.65, which leaves a gap of 1.
 */
export const InterfaceIconSun = interfaceIcon(() => stroke(`${circle(9, 9, 2.9)}${spokes(8, 9, 9, 5.4, 6.5)}`))
export const InterfaceIconNotifications = interfaceIcon(() =>
  stroke('M4.75 11.5V7.4a4.25 4.25 0 0 1 8.5 0v4.1l1.4 1.35H3.35ZM7.6 15.3h2.8'),
)
export const InterfaceIconVocabulary = interfaceIcon(() =>
  stroke(`M2 13L5.3 4.75 8.6 13M3.2 10.2h4.2${circle(12.9, 10.7, 2.35)}M15.25 8.3V13`),
)
export const InterfaceIconHelp = interfaceIcon(() =>
  stroke(`${circle(9, 9, 6.25)}M7.2 7.3a1.85 1.85 0 1 1 2.7 1.6A1.7 1.7 0 0 0 9 10.4M9 12.4v.1`),
)
export const InterfaceIconClock = interfaceIcon(() => stroke(`${circle(9, 9, 6.25)}M9 5.5V9l2.4 1.6`))
export const InterfaceIconSignIn = interfaceIcon(() =>
  stroke('M9.5 2.9h3.25a2 2 0 0 1 2 2v8.2a2 2 0 0 1-2 2H9.5M2.75 9h7.5M7.5 6.1L10.4 9 7.5 11.9'),
)
