/*
 * Builds the contents of two table menus as lists of sections, where a section is a list of editor
 * controls. The menu of a row or column pairs a label and an icon, looked up by orientation, with
 * a command bound to that line. The menu of the selected cells is worked out from the editor's
 * present state and leaves out what cannot run. Both results are snapshots, so a caller has to
 * build them again once the table or the selection has changed.
 */
import type { Editor } from '@tiptap/core'
import type { Schema } from '@tiptap/pm/model'
import type { Command } from '@tiptap/pm/state'
import { mergeCells, splitCell } from '@tiptap/pm/tables'
import * as m from '#renderer/messages/block-editor'
import { editorAddColumn, editorAddRow, editorDeleteColumn, editorDeleteRow } from '#renderer/messages/editor'
import { AddColumnGlyph, AddRowGlyph, BinGlyph, CopyGlyph } from '../../editor-glyphs'
import { isExtendedFormat } from '../../extensions/table'
import * as glyphs from '../block-glyphs'
import { commandControl, type EditorControl } from '../commands/editor-control'
import * as commands from './table-commands'
import { isHeaderLine, type TableLine } from './table-lines'

/**
 * Each entry is a label function followed by an icon. Both orientations carry the same names,
 * since a control is looked up by name after the orientation is chosen, and `as const` keeps the
 * pairs as tuples so that index 0 is typed as the label and index 1 as the icon.
 */
const LINE_LOOKS = {
  row: {
    header: [m.blocksHeaderRow, glyphs.HeaderRowGlyph],
    moveBack: [m.blocksMoveRowUp, glyphs.ArrowUpGlyph],
    moveOn: [m.blocksMoveRowDown, glyphs.ArrowDownGlyph],
    addBefore: [m.blocksAddRowAbove, glyphs.AddRowAboveGlyph],
    addAfter: [editorAddRow, AddRowGlyph],
    ascending: [m.blocksSortRowAscending, glyphs.SortAscendingGlyph],
    descending: [m.blocksSortRowDescending, glyphs.SortDescendingGlyph],
    clear: [m.blocksClearRow, glyphs.ClearContentIcon],
    duplicate: [m.blocksDuplicateRow, CopyGlyph],
    remove: [editorDeleteRow, BinGlyph],
  },
  column: {
    header: [m.blocksHeaderColumn, glyphs.HeaderColumnGlyph],
    moveBack: [m.blocksMoveColumnLeft, glyphs.ArrowLeftGlyph],
    moveOn: [m.blocksMoveColumnRight, glyphs.ArrowRightGlyph],
    addBefore: [m.blocksAddColumnLeft, glyphs.AddColumnLeftGlyph],
    addAfter: [editorAddColumn, AddColumnGlyph],
    ascending: [m.blocksSortColumnAscending, glyphs.SortAscendingGlyph],
    descending: [m.blocksSortColumnDescending, glyphs.SortDescendingGlyph],
    clear: [m.blocksClearColumn, glyphs.ClearContentIcon],
    duplicate: [m.blocksDuplicateColumn, CopyGlyph],
    remove: [editorDeleteColumn, BinGlyph],
  },
} as const

/**
 * Nothing is filtered here, unlike in the cell menu: a control that cannot run stays in its
 * section, and the menu item shows it as disabled.
 */
export function lineMenuSections(schema: Schema, line: TableLine): EditorControl[][] {
  const looks = LINE_LOOKS[line.orientation]
  // `looks` is a union of both orientations, so `keyof` allows only the names that both have. A
  // name added to rows alone does not compile here.
  const control = (name: keyof typeof looks, command: Command) =>
    commandControl(looks[name][0], looks[name][1], command)
  const header: EditorControl = {
    ...control('header', commands.toggleHeaderRowColumn(line)),
    // The state is read at each call, so the check mark follows the document even though `line`
    // itself is fixed.
    isActive: ({ state }) => isHeaderLine(state, line),
  }
  // Only the first row or column can be toggled as a header. For index 2 the spread adds nothing,
  // so no empty section is left at the top.
  return [
    ...(isExtendedFormat(schema) && line.index === 0 ? [[header]] : []),
    [control('moveBack', commands.moveRowColumn(line, -1)), control('moveOn', commands.moveRowColumn(line, 1))],
    [
      control('addBefore', commands.addRowColumn(line, 'before')),
      control('addAfter', commands.addRowColumn(line, 'after')),
    ],
    [
      control('ascending', commands.sortRowColumn(line, 'asc')),
      control('descending', commands.sortRowColumn(line, 'desc')),
    ],
    [control('clear', commands.clearRowOrColumnContent(line))],
    [
      control('duplicate', commands.duplicateRowColumn(line)),
      { ...control('remove', commands.deleteRowColumn(line)), destructive: true },
    ],
  ]
}

/**
 * These two act on whatever is selected when they run, not on a given line, so one instance serves
 * each menu.
 */
const merge = commandControl(m.blocksMergeCells, glyphs.MergeCellsIcon, mergeCells)
const split = commandControl(m.blocksSplitCell, glyphs.SplitCellIcon, splitCell)

/** Only what can run now. Pasting can bring a merged cell into any memo, so splitting is always offered. */
export function cellMenuSections(editor: Editor): EditorControl[][] {
  // Part of a row or column stands for all of it, and the label must say so.
  const line = commands.resolveRowOrColumnTarget(editor.state)
  // Only the wording depends on the target: a selection that resolves to a column gets the column
  // label, but the same command clears it.
  const label = line === null ? m.blocksClearCells : LINE_LOOKS[line.orientation].clear[0]
  const clear = commandControl(label, glyphs.ClearContentIcon, commands.clearTableContent)
  // Controls are filtered before sections, so a section that loses all its controls goes too. If
  // neither merging nor splitting can run, [[merge, split], [clear]] becomes [[clear]], without a
  // stray separator in the menu.
  return [isExtendedFormat(editor.schema) ? [merge, split] : [split], [clear]]
    .map((section) => section.filter((control) => control.canRun(editor)))
    .filter((section) => section.length > 0)
}
