import { FRAME, lineGlyph } from '../editor-glyphs'

const INDENTED_LINES = 'M4 5h16M12 9.700h8M12 14.300h8M4 19h16'
const BRACKETS = 'M4 7V4h16v3M4 17v3h16v-3'
const SORT_LINES = 'M6.5 5v14M3.5 16l3 3 3-3'

export const UnderlineGlyph = lineGlyph('M7 4.500V11a5 5 0 0 0 10 0V4.500M5.5 20h13')
export const IndentGlyph = lineGlyph(`${INDENTED_LINES}M4.5 9l3 3-3 3`)
export const OutdentGlyph = lineGlyph(`${INDENTED_LINES}M7.5 9l-3 3 3 3`)
export const ArrowUpGlyph = lineGlyph('M12 19V5M6.5 10.5 12 5l5.5 5.5')
export const ArrowDownGlyph = lineGlyph('M12 5v14M6.5 13.5 12 19l5.5-5.5')
export const ArrowLeftGlyph = lineGlyph('M19 12H5M10.5 6.5 5 12l5.5 5.5')
export const ArrowRightGlyph = lineGlyph('M5 12h14M13.5 6.5 19 12l-5.5 5.5')
export const ResetGlyph = lineGlyph('M5 13a7.2 7.2 0 1 0 1.5-5.500L4.5 9.500M4.5 5v4.500H9')
export const TurnIntoGlyph = lineGlyph(
  'M4 11V9.500A2.5 2.5 0 0 1 6.5 7H20l-3-3M20 13v1.500a2.5 2.5 0 0 1-2.5 2.500H4l3 3',
)
export const ClipboardGlyph = lineGlyph('M9 3.500h6v4H9ZM9 5.500H5.500v15h13v-15H15')
export const DownloadGlyph = lineGlyph('M12 4v11M7.5 10.5 12 15l4.5-4.500M5 19.500h14')
export const AlignLeftGlyph = lineGlyph('M4 5h16M4 9.500h8v5H4ZM4 19h16')
export const AlignCenterGlyph = lineGlyph('M4 5h16M8 9.500h8v5H8ZM4 19h16')
export const AlignRightGlyph = lineGlyph('M4 5h16M12 9.500h8v5h-8ZM4 19h16')
export const CaptionGlyph = lineGlyph('M6.5 4h11v10h-11ZM4 18.500h16')
export const PlusGlyph = lineGlyph('M12 5v14M5 12h14', 2)
export const MoreGlyph = lineGlyph('M5.5 12h.1M12 12h.1M18.5 12h.1', 3)
export const AddEmojiGlyph = lineGlyph(
  'M20 12a8 8 0 1 1-8-8M9 10v.5M15 10v.5M8.7 14.500a4 4 0 0 0 6.6 0M19 2.500v5M16.5 5h5',
)
export const AddRowAboveGlyph = lineGlyph('M4 12h16v8H4ZM12 12v8M12 2.500v6M9 5.500h6')
export const AddColumnLeftGlyph = lineGlyph('M12 4h8v16h-8ZM12 12h8M5.5 9v6M2.5 12h6')
export const HeaderRowGlyph = lineGlyph(`${FRAME}M4 10h16M8 7h8`)
export const HeaderColumnGlyph = lineGlyph(`${FRAME}M10 4v16M7 8v8`)
export const SortAscendingGlyph = lineGlyph(`${SORT_LINES}M13 6h3M13 12h5.500M13 18h8`)
export const SortDescendingGlyph = lineGlyph(`${SORT_LINES}M13 6h8M13 12h5.500M13 18h3`)
export const ClearContentIcon = lineGlyph(`${FRAME}M9.5 9.500l5 5m0-5-5 5`)
export const MergeCellsIcon = lineGlyph(`${BRACKETS}M3 12h7L7.5 9.500m0 5L10 12M21 12h-7l2.5-2.500m0 5L14 12`)
export const SplitCellIcon = lineGlyph(`${BRACKETS}M10 12H3l2.5-2.500m0 5L3 12M14 12h7l-2.5-2.500m0 5L21 12`)
