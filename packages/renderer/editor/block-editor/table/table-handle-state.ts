import type { EditorView } from '@tiptap/pm/view'
import { type Box, type TableElements, toLayerBox } from './table-dom'
import { findTable, type Orientation, type TableLine } from './table-lines'

interface TableDrag {
  readonly orientation: Orientation
  readonly originalIndex: number
  /** The pointer along the drag axis, measured from the table's layers. */
  readonly mousePos: number
  /** From the pointer to the leading edge of the dragged line. */
  readonly initialOffset: number
}

/** What the pointer is over. */
export interface TableHover {
  readonly elements: TableElements
  /** Null beyond the right and bottom edges. */
  readonly cell: Readonly<Record<Orientation, number>> | null
  readonly showExtendButton: Readonly<Record<Orientation, boolean>>
  readonly drag: TableDrag | null
}

export interface TableHandleState extends TableHover {
  readonly tablePos: number
  readonly tableBox: Box
  readonly cellBox: Box | null
}

/** Finds and measures the hovered table in the current document. Returns null when it is gone. */
export function measureTableHover(view: EditorView, hover: TableHover): TableHandleState | null {
  const { elements } = hover
  if (!view.editable || !view.dom.contains(elements.tbody)) return null
  const found = findTable(view.state, view.posAtDOM(elements.tbody, 0) - 1)
  if (found === null) return null
  const { map, tableStart } = found
  const cell = hover.cell && {
    row: Math.min(hover.cell.row, map.height - 1),
    column: Math.min(hover.cell.column, map.width - 1),
  }
  const cellElement = cell && view.nodeDOM(tableStart + (map.map[cell.row * map.width + cell.column] ?? 0))
  return {
    ...hover,
    cell,
    tablePos: found.pos,
    tableBox: toLayerBox(elements, elements.tbody.getBoundingClientRect()),
    cellBox: cellElement instanceof Element ? toLayerBox(elements, cellElement.getBoundingClientRect()) : null,
  }
}

/** The line that is being dragged and the index at which it would land. */
export function draggedLine(state: TableHandleState | null): { line: TableLine; to: number } | null {
  if (!state?.drag || state.cell === null) return null
  const { orientation, originalIndex } = state.drag
  return { line: { tablePos: state.tablePos, orientation, index: originalIndex }, to: state.cell[orientation] }
}
