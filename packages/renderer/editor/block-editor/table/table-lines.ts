import { findParentNodeClosestToPos } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { EditorState, Transaction } from '@tiptap/pm/state'
import { CellSelection, TableMap } from '@tiptap/pm/tables'

export type Orientation = 'row' | 'column'

/** One row or column of the table at `tablePos`. */
export interface TableLine {
  readonly tablePos: number
  readonly orientation: Orientation
  readonly index: number
}

export interface TableCell {
  readonly pos: number
  readonly node: Node
}

/** The table at the position, or else around the selection, in the shape that the framework's table steps take. */
export function findTable({ doc, selection }: EditorState | Transaction, tablePos?: number) {
  const pos = tablePos ?? findParentNodeClosestToPos(selection.$from, ({ type }) => type.name === 'table')?.pos
  const table = pos === undefined || pos >= doc.content.size ? null : doc.nodeAt(pos)
  if (pos === undefined || table?.type.name !== 'table') return null
  const map = TableMap.get(table)
  return { table, pos, tableStart: pos + 1, map, left: 0, top: 0, right: map.width, bottom: map.height }
}

export function countLines(
  state: EditorState | Transaction,
  { tablePos, orientation }: Omit<TableLine, 'index'>,
): number {
  const map = findTable(state, tablePos)?.map
  return (orientation === 'row' ? map?.height : map?.width) ?? 0
}

/** The cells in grid order, a merged one once. Empty for a line that does not exist. */
export function getRowOrColumnCells(state: EditorState | Transaction, line: TableLine): TableCell[] {
  const found = findTable(state, line.tablePos)
  if (found === null || line.index < 0 || line.index >= countLines(state, line)) return []
  const { width, map } = found.map
  const offsets = map.filter(
    (_, slot) => line.index === (line.orientation === 'row' ? Math.floor(slot / width) : slot % width),
  )
  return [...new Set(offsets)].flatMap((offset) => {
    const node = found.table.nodeAt(offset)
    return node === null ? [] : { pos: found.tableStart + offset, node }
  })
}

export function selectRowOrColumn(tr: Transaction, line: TableLine): Transaction {
  const cells = getRowOrColumnCells(tr, line)
  const [first, last] = [cells[0], cells.at(-1)]
  return first && last ? tr.setSelection(CellSelection.create(tr.doc, first.pos, last.pos)) : tr
}

export function isCellEmpty({ node }: TableCell): boolean {
  return node.children.every((block) => block.type.name === 'paragraph' && block.content.size === 0)
}

export function isMergedCell({ node }: TableCell): boolean {
  return node.attrs.colspan > 1 || node.attrs.rowspan > 1
}

export function isHeaderCell({ node }: TableCell): boolean {
  return node.type.name === 'tableHeader'
}

/** The first cell may belong to a header that runs the other way, so the second one decides. */
export function isHeaderLine(state: EditorState, line: TableLine): boolean {
  const [first, second = first] = getRowOrColumnCells(state, line)
  return second !== undefined && isHeaderCell(second)
}
