import { createGlyph, type Glyph } from '#renderer/icons/glyph'

const LINE_DRAWING = {
  width: 18,
  height: 18,
  viewBox: '0 0 18 18',
  focusable: 'false',
  fill: 'none',
  stroke: 'currentColor',
  strokeWidth: 1.4,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

/* @__NO_SIDE_EFFECTS__ */
function lineGlyph(outline: string): Glyph {
  return createGlyph(LINE_DRAWING, () => <path d={outline} />)
}

export const WebGlyph = lineGlyph(
  'M3 9a6 6 0 1 0 12 0A6 6 0 1 0 3 9h12M9 3c2 1.8 2.6 3.8 2.6 6S11 13.2 9 15c-2-1.8-2.6-3.8-2.6-6S7 4.8 9 3z',
)
export const DocumentGlyph = lineGlyph(
  'M4 4.4c0-.9.7-1.6 1.6-1.6h4.6L14 6.6v7c0 .9-.7 1.6-1.6 1.6H5.6c-.9 0-1.6-.7-1.6-1.6zM10 3v3.8h3.8',
)
export const TextGlyph = lineGlyph(
  'M4 4.4c0-.9.7-1.6 1.6-1.6h6.8c.9 0 1.6.7 1.6 1.6v9.2c0 .9-.7 1.6-1.6 1.6H5.6c-.9 0-1.6-.7-1.6-1.6zM6.8 6.4h4.4M6.8 9h4.4M6.8 11.6h2.4',
)
export const SheetGlyph = lineGlyph(
  'M3 4.8C3 3.8 3.8 3 4.8 3h8.4c1 0 1.8.8 1.8 1.8v8.4c0 1-.8 1.8-1.8 1.8H4.8c-1 0-1.8-.8-1.8-1.8zM3 7.2h12M7.4 7.2V15M3 11h12',
)
export const SlidesGlyph = lineGlyph(
  'M2.8 3.4h12.4M4 3.4v6.8c0 .7.5 1.2 1.2 1.2h7.6c.7 0 1.2-.5 1.2-1.2V3.4M9 11.4v1.4M6.2 15.2 9 12.8l2.8 2.4',
)
export const CodeGlyph = lineGlyph('M6.2 5.2 2.6 9l3.6 3.8M11.8 5.2 15.4 9l-3.6 3.8')
export const PdfGlyph = lineGlyph(
  'M5 2.6h8q1.6 0 1.6 1.6v9.6q0 1.6-1.6 1.6H5q-1.6 0-1.6-1.6V4.2Q3.4 2.6 5 2.6zM5.8 8.6l1.3-3.2 1.3 3.2M10.6 6h1.6M10.6 8.4h1.6M6 12.8l2-1.8 1.6 1.4 1-.8 1.4 1.2',
)
export const AudioGlyph = lineGlyph('M3 7.8v2.4M6 5.4v7.2M9 3.4v11.2M12 6v6M15 7.8v2.4')
export const LocationGlyph = lineGlyph(
  'm2.8 5 4.1-1.5L11.1 5l4.1-1.5V13l-4.1 1.5L6.9 13l-4.1 1.5zM6.9 3.5V13M11.1 5v9.5',
)
export const AlertGlyph = lineGlyph('M2.6 9a6.4 6.4 0 1 0 12.8 0A6.4 6.4 0 1 0 2.6 9M9 5.8v3.8M9 12v.1')
export const OpenOutsideGlyph = lineGlyph(
  'M7.6 4H5.4c-1 0-1.8.8-1.8 1.8v6.8c0 1 .8 1.8 1.8 1.8h6.8c1 0 1.8-.8 1.8-1.8v-2.2M10.6 3.4h4v4M14.6 3.4 8.8 9.2',
)
export const MinusGlyph = lineGlyph('M4 9h10')
