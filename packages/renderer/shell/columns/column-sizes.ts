import { APPLICATION_INSET, deriveGlassGeometry } from '#shared/geometry/glass-geometry'

// All in pixels. The minimum widths of navigation, main content and a note's panel add up to the smallest main window.
export const NAVIGATION = { MIN_WIDTH: 200, DEFAULT_WIDTH: 256, MAX_WIDTH: 360, RAIL_WIDTH: 56 } as const
export const MAIN_MIN_WIDTH = 400
export const LIST_MIN_WIDTH = 240
/** A preview opens with half of the window, as far as a sheet of A4 needs it, and never with less than the last share. */
export const PREVIEW = {
  MIN_WIDTH: 360,
  CLOSE_BELOW_WIDTH: 240,
  PAPER_SHARE: 0.5,
  PAPER_WIDTH: 840,
  DEFAULT_SHARE: 0.38,
} as const

export const MOBILE_BELOW_WIDTH = 768
/** In a browser window narrower than this the navigation is a rail, and opens over the content. */
export const RAIL_BELOW_WIDTH = 1024

export const HEADER = {
  INSET: APPLICATION_INSET,
  GAP: 8,
  TOGGLE_WIDTH: 32,
  TOOLS_WIDTH: 82,
  NATIVE_CONTROLS_WIDTH: deriveGlassGeometry(APPLICATION_INSET).titlebarInsetLeft - APPLICATION_INSET,
  BRAND_COMPACT_WIDTH: 24,
  BRAND_FULL_WIDTH: 94,
  COMPACT_BELOW_WIDTH: 232,
} as const

/** Limits a width to two bounds, given in either order. NaN becomes the lower bound. */
export function clampWidth(value: number, a = Number.NEGATIVE_INFINITY, b = Number.POSITIVE_INFINITY): number {
  const lower = Math.min(a, b)
  return Number.isNaN(value) ? lower : Math.min(Math.max(value, lower), Math.max(a, b))
}
