import type { Editor } from '@tiptap/core'
import { type CSSProperties, useState } from 'react'
import { createPortal } from 'react-dom'
import { useStore } from '#renderer/foundation/browser/use-store'
import { blocksColumnActions, blocksRowActions } from '#renderer/messages/block-editor'
import { MoreGlyph } from '../block-glyphs'
import type { EditorControl } from '../commands/editor-control'
import type { Box } from './table-dom'
import { startTableHandleDrag } from './table-handle-drag'
import type { TableHandleState } from './table-handle-state'
import { type Orientation, selectRowOrColumn } from './table-lines'
import { TableMenu } from './table-menu'
import { lineMenuSections } from './table-menu-sections'

const LABELS = { row: blocksRowActions, column: blocksColumnActions }
/** The handle's thickness and its gap to the table. */
const OFFSET_PX = 15

interface OpenMenu {
  readonly orientation: Orientation
  readonly anchor: Element
  readonly sections: EditorControl[][]
}

function handleStyle(orientation: Orientation, { tableBox: table, drag }: TableHandleState, cell: Box): CSSProperties {
  const dragged = drag && drag.mousePos + drag.initialOffset
  const within = (start: number, room: number, value: number) => Math.min(Math.max(value, start), start + room)
  return orientation === 'row'
    ? {
        left: table.left - OFFSET_PX,
        top: within(table.top, table.height - cell.height, dragged ?? cell.top),
        height: cell.height,
      }
    : {
        top: table.top - OFFSET_PX,
        left: within(table.left, table.width - cell.width, dragged ?? cell.left),
        width: cell.width,
      }
}

/** A grip beside the hovered row and one above the hovered column. A click opens its menu and a drag moves the line. */
export function TableHandles({ editor }: { editor: Editor }) {
  const state = useStore(editor.storage.tableHandles.store)
  const [menu, setMenu] = useState<OpenMenu | null>(null)
  const inUse = menu?.orientation ?? state?.drag?.orientation

  function renderHandle(orientation: Orientation) {
    if (!state?.cell || state.cellBox === null || (inUse !== undefined && inUse !== orientation)) return null
    const line = { tablePos: state.tablePos, orientation, index: state.cell[orientation] }
    return (
      <button
        type="button"
        draggable
        tabIndex={-1}
        className="table-handle"
        data-orientation={orientation}
        data-in-use={inUse === orientation || undefined}
        aria-label={LABELS[orientation]()}
        aria-haspopup="menu"
        aria-expanded={menu !== null}
        style={handleStyle(orientation, state, state.cellBox)}
        onDragStart={({ nativeEvent }) => startTableHandleDrag(editor, orientation, nativeEvent)}
        onClick={({ currentTarget }) => {
          editor.view.dispatch(selectRowOrColumn(editor.state.tr, line))
          setMenu({ orientation, anchor: currentTarget, sections: lineMenuSections(editor.schema, line) })
        }}
      >
        <MoreGlyph />
      </button>
    )
  }

  return (
    <>
      {state &&
        createPortal(
          <>
            {renderHandle('row')}
            {renderHandle('column')}
          </>,
          state.elements.controls,
        )}
      {menu && (
        <TableMenu
          editor={editor}
          anchor={menu.anchor}
          label={LABELS[menu.orientation]()}
          sections={menu.sections}
          onClose={() => setMenu(null)}
        />
      )}
    </>
  )
}
