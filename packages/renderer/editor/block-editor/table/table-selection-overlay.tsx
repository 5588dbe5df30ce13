/*
 * Draws a frame over the selected table cells, with a drag handle on each corner of a cell
 * selection and a button for the cell menu. The editor state drives it: a new state inside a table
 * leads to a measurement of the first and last selected cells in the DOM, and the box is rendered
 * through a portal into that table's overlay. Dragging a corner dispatches a new cell selection,
 * which returns as a new state and so moves the frame.
 */
import type { Editor } from '@tiptap/core'
import type { EditorState } from '@tiptap/pm/state'
import { CellSelection, isInTable, selectedRect } from '@tiptap/pm/tables'
import { type PointerEvent, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { blocksCellActions } from '#renderer/messages/block-editor'
import { useEditorValue } from '../../use-editor-value'
import { MoreGlyph } from '../block-glyphs'
import type { EditorControl } from '../commands/editor-control'
import {
  type Box,
  findCellAtPoint,
  findTableElements,
  getCellPositionFromDom,
  type TableElements,
  toLayerBox,
} from './table-dom'
import { TableMenu } from './table-menu'
import { cellMenuSections } from './table-menu-sections'

const OPPOSITE_CORNERS = { tl: 'br', tr: 'bl', bl: 'tr', br: 'tl' } as const
const CORNERS = ['tl', 'tr', 'bl', 'br'] as const

type Corner = (typeof CORNERS)[number]

/** The position of the selected cell in that corner. */
function cornerCell(state: EditorState, corner: Corner): number {
  // The selection has to be in a table, because `selectedRect` throws when it finds no cell around
  // it.
  const { map, tableStart, top, bottom, left, right } = selectedRect(state)
  // `bottom` and `right` are exclusive, hence the minus one.
  const row = corner.startsWith('t') ? top : bottom - 1
  const column = corner.endsWith('l') ? left : right - 1
  // The map holds one offset per grid slot, row after row. With three columns, `bottom` 2 and
  // `right` 3, the corner "br" is row 1, column 2, so slot 1 * 3 + 2 = 5. A merged cell repeats
  // its offset in each slot it covers, so any of them leads to its start. Offsets count from the
  // table's content, which is why `tableStart` is added.
  return tableStart + (map.map[row * map.width + column] ?? 0)
}

interface Frame {
  readonly elements: TableElements
  readonly box: Box
}

/**
 * Null when there is nothing to measure: the editor is gone, the selection is outside a table, or
 * the cells have no element in the DOM.
 */
function measureFrame({ state, view, isDestroyed }: Editor): Frame | null {
  if (isDestroyed || !isInTable(state)) return null
  const [first, last] = [view.nodeDOM(cornerCell(state, 'tl')), view.nodeDOM(cornerCell(state, 'br'))]
  if (!(first instanceof Element && last instanceof Element)) return null
  const elements = findTableElements(first)
  // The box runs from the top left of the first cell to the bottom right of the last. A first cell
  // at left 100, top 50 and a last one ending at right 340, bottom 130 give a box of 240 by 80.
  // These are viewport coordinates, so they go stale when something scrolls.
  const { left, top } = first.getBoundingClientRect()
  const { right, bottom } = last.getBoundingClientRect()
  return elements && { elements, box: toLayerBox(elements, new DOMRect(left, top, right - left, bottom - top)) }
}

/** Measures after each transaction in a table, and whenever that table scrolls or a column changes its width. */
function useSelectionFrame(editor: Editor, state: EditorState | null): Frame | null {
  const [frame, setFrame] = useState<Frame | null>(null)
  // A layout effect runs once the DOM is updated but before the browser paints, so the frame does
  // not show for a moment at its old place.
  useLayoutEffect(() => {
    const measured = state && measureFrame(editor)
    setFrame(measured)
    if (measured === null) return
    const { tbody, container } = measured.elements
    const measure = () => setFrame(measureFrame(editor))
    const observer = new ResizeObserver(measure)
    // The cells of the first row are observed as well as the body, because one column can grow
    // while another shrinks and the body keeps its size.
    for (const element of [tbody, ...(tbody.rows[0]?.cells ?? [])]) observer.observe(element)
    container.addEventListener('scroll', measure)
    return () => {
      observer.disconnect()
      container.removeEventListener('scroll', measure)
    }
  }, [editor, state])
  return frame
}

/** Dragging it moves this corner of the selection, while the opposite one stays. */
function CornerHandle({ editor, elements, corner }: { editor: Editor; elements: TableElements; corner: Corner }) {
  // The document position of the cell that stays put, or null while no drag is under way.
  const anchorCell = useRef<number | null>(null)

  function start(event: PointerEvent): void {
    event.preventDefault()
    // Capture keeps the move events coming to this handle when the pointer leaves it, and losing
    // the capture is what ends the drag.
    event.currentTarget.setPointerCapture(event.pointerId)
    // Taken once, at the press. Dragging "br" up past the top left cell turns the rectangle over,
    // and reading the "tl" corner again would then give the cell under the pointer.
    anchorCell.current = cornerCell(editor.state, OPPOSITE_CORNERS[corner])
  }

  function move({ clientX, clientY }: PointerEvent): void {
    if (anchorCell.current === null) return
    const element = findCellAtPoint(elements, clientX, clientY)
    const head = element && getCellPositionFromDom(editor.view, element)
    // Between or outside cells the last selection stays as it is.
    if (!head) return
    const { doc, selection, tr } = editor.state
    const next = CellSelection.create(doc, anchorCell.current, head.pos)
    // The pointer moves many times within one cell, and only a change of cell deserves a
    // transaction.
    if (!next.eq(selection)) editor.view.dispatch(tr.setSelection(next))
  }

  function finish(): void {
    anchorCell.current = null
  }

  return (
    <span
      className="table-selection-corner"
      data-corner={corner}
      onPointerDown={start}
      onPointerMove={move}
      onLostPointerCapture={finish}
    />
  )
}

/** A frame around the selected cells or the cell with the caret, with the button of the cell menu. */
export function TableSelectionOverlay({ editor }: { editor: Editor }) {
  const state = useEditorValue(editor, () => (isInTable(editor.state) ? editor.state : null))
  const frame = useSelectionFrame(editor, state)
  // Keeps the sections as they were at the click, so the open menu does not lose or gain items
  // while the document changes.
  const [menu, setMenu] = useState<{ anchor: Element; sections: EditorControl[][] } | null>(null)
  const sections = state === null ? [] : cellMenuSections(editor)

  // The menu sits beside the portal, not in it, so it stays mounted even when the frame is not
  // drawn. A caret in a cell gets the frame without corner handles.
  return (
    <>
      {state !== null &&
        frame !== null &&
        frame.box.width > 0 &&
        createPortal(
          <div className="table-selection-frame" data-menu-open={menu ? '' : undefined} style={frame.box}>
            {state.selection instanceof CellSelection &&
              CORNERS.map((corner) => (
                <CornerHandle key={corner} editor={editor} elements={frame.elements} corner={corner} />
              ))}
            {sections.length > 0 && (
              <button
                type="button"
                tabIndex={-1}
                className="expandable-menu-button"
                aria-label={blocksCellActions()}
                aria-haspopup="menu"
                aria-expanded={menu !== null}
                onMouseDown={keepFocus}
                onClick={({ currentTarget }) => setMenu({ anchor: currentTarget, sections })}
              >
                <MoreGlyph />
              </button>
            )}
          </div>,
          frame.elements.overlay,
        )}
      {menu && <TableMenu editor={editor} label={blocksCellActions()} onClose={() => setMenu(null)} {...menu} />}
    </>
  )
}
