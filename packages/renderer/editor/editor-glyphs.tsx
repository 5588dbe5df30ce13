import { createGlyph, type Glyph } from '#renderer/icons/glyph'

/* @__NO_SIDE_EFFECTS__ */
export function lineGlyph(path: string, strokeWidth = 1.75): Glyph {
  return createGlyph(
    {
      width: 24,
      height: 24,
      viewBox: '0 0 24 24',
      fill: 'none',
      stroke: 'currentColor',
      strokeWidth,
      strokeLinecap: 'round',
      strokeLinejoin: 'round',
    },
    () => <path d={path} />,
  )
}

export const FRAME =
  'M6.5 4h11A2.5 2.5 0 0 1 20 6.5v11a2.5 2.5 0 0 1-2.5 2.5h-11A2.5 2.5 0 0 1 4 17.5v-11A2.5 2.5 0 0 1 6.5 4Z'
const LETTER_H = 'M4 6v12M12 6v12M4 12h8'
const ROW = 'M4 4h16v8H4ZM12 4v8'
const COLUMN = 'M4 4h8v16H4ZM4 12h8'

/** The static memo draws the same glyph as a string. */
export const COPY_PATH =
  'M11 9h7a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-7a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2ZM5.5 15A1.5 1.5 0 0 1 4 13.5V6a2 2 0 0 1 2-2h7.5A1.5 1.5 0 0 1 15 5.5'

export const BoldGlyph = lineGlyph('M7 12h6.5a3.5 3.5 0 0 1 0 7H7V5h5.5a3.5 3.5 0 0 1 0 7', 2.25)
export const ItalicGlyph = lineGlyph('M10.5 5h7M6.5 19h7M14 5l-4 14')
export const StrikeGlyph = lineGlyph(
  'M4 12h16M16.5 7.5C16 5.8 14.3 5 12 5 9.5 5 7.5 6.2 7.5 8.300c0 .4.1.8.2 1.1M7.2 16.300C7.7 18.1 9.6 19 12 19c2.7 0 4.7-1.2 4.7-3.400l-.1-.8',
)
export const InlineCodeGlyph = lineGlyph('M7.5 7.5 3 12l4.5 4.500M16.5 7.5 21 12l-4.5 4.500M13.5 5.500l-3 13')
export const LinkGlyph = lineGlyph(
  'M10.2 13.800a4 4 0 0 0 5.7 0l3-3a4 4 0 0 0-5.7-5.700l-1 1M13.8 10.200a4 4 0 0 0-5.7 0l-3 3a4 4 0 0 0 5.7 5.700l1-1',
)
export const OpenGlyph = lineGlyph('M14 4h6v6M20 4l-8.5 8.500M18 14v4a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h4')
export const BinGlyph = lineGlyph(
  'M4.5 7h15M9.5 7V4.500h5V7M6.5 7l.8 11.200A2 2 0 0 0 9.3 20h5.400a2 2 0 0 0 2-1.800L17.5 7',
)
export const ReturnGlyph = lineGlyph('M19 5v6a3 3 0 0 1-3 3H5M9.5 9.5 5 14l4.5 4.5')
export const ChevronDownGlyph = lineGlyph('m6 9.5 6 6 6-6', 2)
export const TextGlyph = lineGlyph('M5.5 7.500V5h13v2.500M12 5v14M9.5 19h5')
export const Heading1Glyph = lineGlyph(`${LETTER_H}M16.5 12l2.5-1.800V18`)
export const Heading2Glyph = lineGlyph(`${LETTER_H}M16 12.300c.2-2.9 4.7-2.9 4.7 0 0 2.2-4.7 3-4.7 5.700h5`)
export const Heading3Glyph = lineGlyph(`${LETTER_H}M16.2 10.200h4.300l-2.5 3a2.45 2.45 0 1 1-2 4`)
export const BulletListGlyph = lineGlyph('M10 6h10M10 12h10M10 18h10M4.5 6h.5M4.5 12h.5M4.5 18h.5')
export const OrderedListGlyph = lineGlyph(
  'M11 6h9M11 12h9M11 18h9M4 5.500l1.7-1V10M3.8 15.200c.3-1.7 3-1.6 3 .1 0 1.3-3 2.2-3 3.700H7',
)
export const TaskListGlyph = lineGlyph('M13 7h7M13 17h7M4 4.500h5v5H4ZM4 17l2 2 3.5-4')
export const QuoteGlyph = lineGlyph('M5 5v14M10 7h10M10 12h10M10 17h6')
export const CodeBlockGlyph = lineGlyph(`${FRAME}M10 9.5 7.5 12l2.5 2.500M14 9.500l2.5 2.5-2.5 2.5`)
export const TableGlyph = lineGlyph(`${FRAME}M4 9.500h16M4 14.700h16M10.5 4v16`)
export const DividerGlyph = lineGlyph('M4 12h16')
export const MathGlyph = lineGlyph('M3 13h2.500L8 19l3.5-14H21M14 15.500c1.5-5 3.5 2 5.5-3.5')
export const AddRowGlyph = lineGlyph(`${ROW}M12 15.500v6M9 18.500h6`)
export const AddColumnGlyph = lineGlyph(`${COLUMN}M18.5 9v6M15.5 12h6`)
export const DeleteRowGlyph = lineGlyph(`${ROW}M9.5 16l5 5m0-5-5 5`)
export const DeleteColumnGlyph = lineGlyph(`${COLUMN}M16 9.5l5 5m0-5-5 5`)
export const CopyGlyph = lineGlyph(COPY_PATH)
export const CheckGlyph = lineGlyph('m5 12.5 4.5 4.500L19 7.5')
export const ImageGlyph = lineGlyph(`${FRAME}M4 17l5-5 7.5 8M13.5 16.5 17 13l3 3M15 8.500h.5`)
export const AlertGlyph = lineGlyph('M12 3.500a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17ZM12 8v4.500M12 16v.1')
export const CrossGlyph = lineGlyph('m6.5 6.5 11 11m0-11-11 11')
export const RetryGlyph = lineGlyph(
  'M4.5 11a7.5 7.5 0 0 1 14-2.700M19 4v4.500h-4.500M19.5 13a7.5 7.5 0 0 1-14 2.700M5 20v-4.500h4.5',
)
