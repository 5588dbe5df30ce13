/*
 * Builds icons whose parts can move one by one. An icon is a list of parts; destinationIcon turns
 * each into its own path at the first render, keeps the paths for all instances, and wraps them in
 * AnimatedDestinationIcon. No movement is run here: a part's style only carries an animation name,
 * timing and origin as CSS values, and the stylesheet acts on them. Several outlines come from the
 * shared drawings, so a change there also reaches the still icons that use them.
 */
import type { CSSProperties, ReactNode } from 'react'
import { useMemo } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { GlyphProps } from './glyph'
import { box, circle, type Ink, stroke, toPathData } from './pen'
import { cable, plugBody, plugProngs, trayFrame, trayLines } from './shared-drawings'

export const ANIM_EASINGS = {
  glide: 'cubic-bezier(0.32, 0.72, 0, 1)',
  snap: 'cubic-bezier(0.22, 1, 0.36, 1)',
  inOut: 'cubic-bezier(0.65, 0, 0.35, 1)',
} as const

interface AnimPartOptions {
  /** In milliseconds, like the duration. */
  delay?: number
  duration?: number
  /**
   * CSS text, passed on unchanged, so a keyword such as `linear` fits as well as one of
   * ANIM_EASINGS.
   */
  easing?: string
}

/** The variables by which the icons' stylesheet moves a part. What is not given follows the stylesheet's defaults. */
export function animPartStyle(animation: string, { delay, duration, easing }: AnimPartOptions = {}): CSSProperties {
  // The checks are against undefined, not for truth, so that a delay of 0 is still written as
  // `0ms`. The cast is needed because CSSProperties has no custom properties.
  return {
    '--anim': animation,
    ...(delay !== undefined && { '--anim-delay': `${delay}ms` }),
    ...(duration !== undefined && { '--anim-dur': `${duration}ms` }),
    ...(easing !== undefined && { '--anim-ease': easing }),
  } as CSSProperties
}

export { animPartStyle as animVars }

/** A point of the glyph's own grid, about which a part turns or grows. */
function viewBoxOrigin(x: number, y: number): CSSProperties {
  // With the view box as reference, a pixel here is a unit of the grid, so the point stays on the
  // same spot of the drawing at any rendered size.
  return { transformBox: 'view-box', transformOrigin: `${x}px ${y}px` }
}

interface Part {
  /**
   * Serves as the React key and as `data-anim-part`, so it must be unique within its icon.
   */
  name: string
  draw: () => Ink
  /** Only a part that moves has one. */
  style?: CSSProperties
}

/** The frame of all destination icons. They play while an element around them carries `data-anim-icon-play`. */
export function AnimatedDestinationIcon({ viewBox, className, children, ...props }: GlyphProps) {
  // The caller's props come after the fixed attributes and replace them. The class comes last and
  // is joined instead, so `anim-icon` can't be lost.
  return (
    <svg
      aria-hidden="true"
      focusable="false"
      width="18"
      height="18"
      viewBox={viewBox}
      fill="none"
      xmlns="http://www.w3.org/2000/svg"
      {...props}
      className={joinClassNames('anim-icon', className)}
    >
      {children}
    </svg>
  )
}

/* @__NO_SIDE_EFFECTS__ */
function destinationIcon(parts: readonly Part[], viewBox = '0 0 18 18') {
  let drawing: ReactNode
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each icon, when its module loads
  return function DestinationIcon(props: GlyphProps) {
    // A part without a style gets undefined for `data-anim`, and React leaves the attribute out; a
    // part with one gets the empty attribute as a marker.
    drawing ??= parts.map(({ name, draw, style }) => (
      <path
        key={name}
        data-anim-part={name}
        data-anim={style && ''}
        style={style}
        fill="currentColor"
        d={toPathData(draw())}
      />
    ))
    // New props rebuild the svg, but the paths inside are the same elements as before, so React
    // has nothing to compare in them.
    return useMemo(
      () => (
        <AnimatedDestinationIcon viewBox={viewBox} {...props}>
          {drawing}
        </AnimatedDestinationIcon>
      ),
      [props],
    )
  }
}

const fromLeft: CSSProperties = { transformOrigin: 'left center' }

export const DestinationIconNotes = destinationIcon([
  { name: 'frame', draw: trayFrame },
  {
    name: 'line-1',
    draw: () => trayLines()[0],
    style: { ...animPartStyle('note-line-write', { duration: 340 }), ...fromLeft },
  },
  {
    name: 'line-2',
    // Starts 80 ms after the first line and ends at 80 + 340 = 420 ms, so the two are written one
    // after the other with an overlap.
    draw: () => trayLines()[1],
    style: { ...animPartStyle('note-line-write', { delay: 80, duration: 340 }), ...fromLeft },
  },
])

/**
 * The dot's centre is also its origin, so it grows in place. With delays of 0, 70 and 140 ms the
 * last of the three ends at 500 ms.
 */
const calendarDay = (name: string, x: number, y: number, delay: number): Part => ({
  name,
  draw: () => [circle(x, y, 1.05)],
  style: {
    ...animPartStyle('day-pop', { delay, duration: 360, easing: ANIM_EASINGS.snap }),
    ...viewBoxOrigin(x, y),
  },
})

export const DestinationIconCalendar = destinationIcon([
  {
    name: 'sheet',
    draw: () => [
      ...stroke(box(2.75, 3.5, 12.5, 11.75, 2.75)),
      ...stroke('M2.75 7.4h12.5', 1.3),
      ...stroke('M5.9 1.9v1.6M12.1 1.9v1.6'),
    ],
  },
  calendarDay('day-1', 6.25, 11, 0),
  calendarDay('day-2', 9, 11, 70),
  calendarDay('day-3', 11.75, 11, 140),
])

export const DestinationIconPublished = destinationIcon([
  {
    name: 'globe',
    draw: () => [
      ...stroke(circle(9, 9, 6.25)),
      ...stroke('M9 2.75a8.9 8.9 0 0 1 0 12.5a8.9 8.9 0 0 1 0-12.5ZM3.5 6.9h11M3.5 11.1h11', 1.3),
    ],
    style: animPartStyle('globe-turn', { duration: 560, easing: ANIM_EASINGS.inOut }),
  },
])

/**
 * The grid starts at -1.5, which moves the drawing right and down by that much and puts the centre
 * of the icon at (7.5, 7.5).
 */
export const DestinationIconNewChat = destinationIcon(
  [
    {
      name: 'bubble',
      draw: () => stroke('M3.1 13.4l.45-2.4A5.85 5.85 0 1 1 6 13Z'),
      style: { ...animPartStyle('bubble-pop', { duration: 460 }), transformOrigin: '18% 88%' },
    },
    {
      name: 'plus',
      draw: () => stroke('M8.6 5.1v4.8M6.2 7.5h4.8'),
      style: animPartStyle('compose-plus', { delay: 90, duration: 420, easing: ANIM_EASINGS.snap }),
    },
  ],
  '-1.5 -1.5 18 18',
)

const speedLine = (name: string, draw: () => Ink, delay: number): Part => ({
  name,
  draw,
  style: { ...animPartStyle('speed-line', { delay, duration: 380 }), ...fromLeft },
})

/**
 * The dial's arc is open on the left, where the speed lines run. Its ends are 9.4 apart and its
 * radius is 5.65, so its centre lies near (11.24, 9): the hands meet and turn at (11.25, 9).
 */
export const DestinationIconScheduled = destinationIcon([
  { name: 'dial', draw: () => stroke('M8.1 4.3a5.65 5.65 0 1 1 0 9.4') },
  {
    name: 'hands',
    draw: () => stroke('M11.25 5.9V9l2.1 2.1'),
    style: {
      ...animPartStyle('clock-sweep', { duration: 620, easing: ANIM_EASINGS.inOut }),
      ...viewBoxOrigin(11.25, 9),
    },
  },
  speedLine('speed-1', () => stroke('M3.25 6h2.2'), 0),
  speedLine('speed-2', () => stroke('M1.5 9h3.6'), 55),
  speedLine('speed-3', () => stroke('M3.25 12h2.2'), 110),
])

const skillLayer = (name: string, draw: () => Ink, delay: number): Part => ({
  name,
  draw,
  style: animPartStyle('layer-settle', { delay, duration: 380, easing: ANIM_EASINGS.snap }),
})

export const DestinationIconSkills = destinationIcon([
  skillLayer('layer-1', () => stroke('M9 2.6l6.4 3.4L9 9.4 2.6 6Z'), 0),
  skillLayer('layer-2', () => stroke('M2.6 9.1L9 12.5l6.4-3.4'), 60),
  skillLayer('layer-3', () => stroke('M2.6 12.1L9 15.5l6.4-3.4'), 120),
])

/**
 * The plug and its prongs are separate paths, yet share timing and origin and so move as one. They
 * start at 200 ms, while the cable is still extending until 320.
 */
const plugPart = (name: string, draw: () => Ink): Part => ({
  name,
  draw,
  style: {
    ...animPartStyle('plug-land', { delay: 200, duration: 360, easing: ANIM_EASINGS.snap }),
    ...viewBoxOrigin(7.5, 12),
  },
})

export const DestinationIconConnectors = destinationIcon([
  {
    name: 'cable',
    draw: cable,
    style: { ...animPartStyle('cable-extend', { duration: 320, easing: ANIM_EASINGS.inOut }), ...fromLeft },
  },
  plugPart('plug', plugBody),
  plugPart('prong-1', () => plugProngs()[0]),
  plugPart('prong-2', () => plugProngs()[1]),
])
