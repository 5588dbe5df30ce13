import type { Editor } from '@tiptap/core'
import { Selection } from '@tiptap/pm/state'
import { CellSelection } from '@tiptap/pm/tables'
import { moveRowColumnTo } from './table-commands'
import { createTableDragPreview, findCellAtPoint, getCellPositionFromDom } from './table-dom'
import { draggedLine, type TableHandleState } from './table-handle-state'
import { getRowOrColumnCells, type Orientation } from './table-lines'

function pointerAlong(orientation: Orientation, { elements }: TableHandleState, event: MouseEvent): number {
  const origin = elements.controls.getBoundingClientRect()
  return orientation === 'row' ? event.clientY - origin.top : event.clientX - origin.left
}

function followDrag(editor: Editor, event: DragEvent): void {
  const { store } = editor.storage.tableHandles
  const state = store.get()
  if (!state?.drag) return
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'move'
  const { orientation } = state.drag
  const element = findCellAtPoint(state.elements, event.clientX, event.clientY)
  const cell = (element && getCellPositionFromDom(editor.view, element)) ?? state.cell
  const mousePos = pointerAlong(orientation, state, event)
  const hasNewTarget = cell?.[orientation] !== state.cell?.[orientation]
  if (hasNewTarget || mousePos !== state.drag.mousePos) store.set({ ...state, cell, drag: { ...state.drag, mousePos } })
  // Only a transaction redraws the drop line.
  if (hasNewTarget) editor.commands.freezeHandles()
}

/** Drags the hovered row or column. A drop anywhere on the page moves it to the line nearest to the pointer. */
export function startTableHandleDrag(editor: Editor, orientation: Orientation, event: DragEvent): void {
  const { store } = editor.storage.tableHandles
  const state = store.get()
  const handle = event.target
  if (!state?.cell || state.cellBox === null || !(handle instanceof HTMLElement)) {
    event.preventDefault()
    return
  }
  const { view } = editor
  const { tablePos, cellBox } = state
  const isRow = orientation === 'row'
  const index = state.cell[orientation]

  if (view.state.selection instanceof CellSelection) {
    view.dispatch(view.state.tr.setSelection(Selection.near(view.state.doc.resolve(tablePos))))
  }
  const preview = createTableDragPreview(
    view,
    getRowOrColumnCells(view.state, { tablePos, orientation, index }),
    orientation,
  )
  if (event.dataTransfer) {
    event.dataTransfer.setDragImage(preview, isRow ? 0 : handle.offsetWidth / 2, isRow ? handle.offsetHeight / 2 : 0)
    event.dataTransfer.effectAllowed = isRow ? 'copyMove' : 'move'
  }
  const mousePos = pointerAlong(orientation, state, event)
  const initialOffset = (isRow ? cellBox.top : cellBox.left) - mousePos
  store.set({ ...state, drag: { orientation, originalIndex: index, mousePos, initialOffset } })
  editor.commands.freezeHandles()

  const listening = new AbortController()

  function end({ dropped }: { dropped: boolean }): void {
    listening.abort()
    preview.remove()
    if (editor.isDestroyed) return
    const dragged = draggedLine(store.get())
    store.set(null)
    editor.commands.unfreezeHandles()
    if (dropped && dragged !== null) moveRowColumnTo(dragged.line, dragged.to)(view.state, view.dispatch)
    view.focus()
  }

  // The drag is hidden from the rest of the page, where it would bring up the editor's drop cursor or a drop zone.
  function take(type: 'dragenter' | 'dragover' | 'drop', listener: (event: DragEvent) => void): void {
    const intercept = (taken: DragEvent) => {
      taken.preventDefault()
      taken.stopPropagation()
      listener(taken)
    }
    window.addEventListener(type, intercept, { capture: true, signal: listening.signal })
  }
  for (const type of ['dragenter', 'dragover'] as const)
    take(type, (over) => (editor.isDestroyed ? end({ dropped: false }) : followDrag(editor, over)))
  take('drop', () => end({ dropped: true }))
  handle.addEventListener('dragend', () => end({ dropped: false }), { signal: listening.signal })
}
