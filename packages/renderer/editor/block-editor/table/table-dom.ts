import { cellAround, TableMap } from '@tiptap/pm/tables'
import type { EditorView } from '@tiptap/pm/view'
import type { Orientation } from './table-lines'

/** The parts of a table's node view. */
export interface TableElements {
  readonly tbody: HTMLTableSectionElement
  /** Scrolls a wide table. */
  readonly container: HTMLElement
  readonly controls: HTMLElement
  readonly overlay: HTMLElement
}

export interface Box {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

export function findTableElements(inside: Element): TableElements | null {
  const wrapper = inside.closest('.tableWrapper')
  const child = (selector: string) => wrapper?.querySelector<HTMLElement>(`:scope > ${selector}`)
  const [container, controls, overlay] = [
    '.table-container',
    '.table-controls',
    '.table-selection-overlay-container',
  ].map(child)
  const tbody = container?.querySelector('tbody')
  return tbody && container && controls && overlay ? { tbody, container, controls, overlay } : null
}

/** The visible part of a rectangle, measured from the table's layers, so that it stays true when the page scrolls. */
export function toLayerBox({ container, controls }: TableElements, rect: DOMRect): Box {
  const origin = controls.getBoundingClientRect()
  const visible = container.getBoundingClientRect()
  const left = Math.max(rect.left, visible.left)
  const width = Math.max(0, Math.min(rect.right, visible.right) - left)
  return { left: left - origin.left, top: rect.top - origin.top, width, height: rect.height }
}

export function getCellPositionFromDom(view: EditorView, cell: Element) {
  const $cell = cellAround(view.state.doc.resolve(view.posAtDOM(cell, 0)))
  if ($cell === null) return null
  const { top, left } = TableMap.get($cell.node(-1)).findCell($cell.pos - $cell.start(-1))
  return { pos: $cell.pos, row: top, column: left }
}

/** The cell at a point of the window. A point outside the table counts as on its nearest edge. */
export function findCellAtPoint({ tbody, container }: TableElements, clientX: number, clientY: number) {
  const body = tbody.getBoundingClientRect()
  const visible = container.getBoundingClientRect()
  const x = Math.min(Math.max(clientX, visible.left + 2), Math.min(body.right, visible.right) - 2)
  const y = Math.min(Math.max(clientY, body.top + 1), body.bottom - 1)
  return document.elementsFromPoint(x, y).find((element) => element.parentElement?.parentElement === tbody)
}

/** A copy of a row or column for the pointer to carry. It waits outside the window, and the caller removes it. */
export function createTableDragPreview(view: EditorView, cells: readonly { pos: number }[], orientation: Orientation) {
  const preview = document.createElement('div')
  preview.className = 'memo-text table-drag-preview'
  preview.style.maxWidth = `${view.dom.clientWidth}px`
  const table = preview.appendChild(document.createElement('table'))
  for (const { pos } of cells) {
    const cell = view.nodeDOM(pos)
    if (!(cell instanceof HTMLElement)) continue
    const copy = document.createElement(cell.tagName)
    copy.append(...[...cell.childNodes].map((child) => child.cloneNode(true)))
    copy.style.cssText = `${cell.style.cssText}; min-width: ${cell.offsetWidth}px; width: ${cell.offsetWidth}px; height: ${cell.offsetHeight}px`
    const row = (orientation === 'row' && table.rows[0]) || table.insertRow()
    row.append(copy)
  }
  return document.body.appendChild(preview)
}
