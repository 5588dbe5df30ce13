import type { Editor } from '@tiptap/core'
import { type PointerEvent, useRef } from 'react'
import { createPortal } from 'react-dom'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { useStore } from '#renderer/foundation/browser/use-store'
import { blocksExtendColumns, blocksExtendRows } from '#renderer/messages/block-editor'
import { PlusGlyph } from '../block-glyphs'
import { extendTable } from './table-commands'
import type { TableHandleState } from './table-handle-state'
import { countLines, type Orientation } from './table-lines'

const STEP_PX = { row: 40, column: 120 }
/** A step counts once the pointer is within this fraction of it. */
const STEP_THRESHOLD = 0.3
const GAP_PX = 4
const LABELS = { row: blocksExtendRows, column: blocksExtendColumns }

function wholeSteps(steps: number): number {
  return Math.sign(steps) * Math.floor(Math.abs(steps) + STEP_THRESHOLD)
}

interface TableExtendButtonProps {
  editor: Editor
  state: TableHandleState
  orientation: Orientation
}

/** A click adds one line at the end. A drag adds lines step by step, and on the way back removes empty ones. */
function TableExtendButton({ editor, state, orientation }: TableExtendButtonProps) {
  const press = useRef<{ coordinate: number; count: number } | null>(null)
  const moved = useRef(false)
  const table = { tablePos: state.tablePos, orientation }
  const { left, top, width, height } = state.tableBox
  const coordinateOf = ({ clientX, clientY }: PointerEvent) => (orientation === 'row' ? clientY : clientX)
  const extendTo = (count: number) => extendTable(table, count)(editor.state, editor.view.dispatch)

  function start(event: PointerEvent): void {
    if (event.button !== 0) return
    event.currentTarget.setPointerCapture(event.pointerId)
    moved.current = false
    press.current = { coordinate: coordinateOf(event), count: countLines(editor.state, table) }
    editor.commands.freezeHandles()
  }

  function move(event: PointerEvent): void {
    if (press.current === null) return
    const distance = coordinateOf(event) - press.current.coordinate
    moved.current ||= distance !== 0
    extendTo(press.current.count + wholeSteps(distance / STEP_PX[orientation]))
  }

  function finish(): void {
    press.current = null
    editor.commands.unfreezeHandles()
  }

  return (
    <button
      type="button"
      tabIndex={-1}
      className="table-extend-button"
      data-testid={`block-table-extend-${orientation}`}
      data-orientation={orientation}
      data-shown={state.showExtendButton[orientation] || undefined}
      aria-label={LABELS[orientation]()}
      style={
        orientation === 'row'
          ? { left, top: top + height + GAP_PX, width }
          : { left: left + width + GAP_PX, top, height }
      }
      onMouseDown={keepFocus}
      onPointerDown={start}
      onPointerMove={move}
      onLostPointerCapture={finish}
      onClick={() => moved.current || extendTo(countLines(editor.state, table) + 1)}
    >
      <PlusGlyph />
    </button>
  )
}

export function TableExtendButtons({ editor }: { editor: Editor }) {
  const state = useStore(editor.storage.tableHandles.store)
  if (state === null || state.drag !== null) return null
  return createPortal(
    <>
      <TableExtendButton editor={editor} state={state} orientation="row" />
      <TableExtendButton editor={editor} state={state} orientation="column" />
    </>,
    state.elements.controls,
  )
}
