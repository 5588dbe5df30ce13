import { createGlyph, type Glyph, inkPath } from './glyph'
import type { Ink } from './pen'

export const FIXED = { focusable: 'false', fill: 'none', xmlns: 'http://www.w3.org/2000/svg' } as const
export const COLOUR = { fill: 'currentColor' } as const

/** Another grid than that of 18 units; the icon is as large as its grid, unless its size is told too. */
interface Grid {
  width: number
  height: number
  viewBox?: string
}

export const GRID: Grid = { width: 18, height: 18 }

export function attributesOf({ width, height, viewBox = `0 0 ${width} ${height}` }: Grid) {
  return { ...FIXED, width: String(width), height: String(height), viewBox }
}

/* @__NO_SIDE_EFFECTS__ */
export function interfaceIcon(draw: () => Ink, grid = GRID): Glyph {
  return createGlyph(attributesOf(grid), () => inkPath(draw(), COLOUR))
}
