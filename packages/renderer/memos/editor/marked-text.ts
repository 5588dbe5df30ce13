import type { EditorView } from '@tiptap/pm/view'
import { type Point, positionAtPoint } from './caret'

/** What is marked in a memo that is only shown. */
export interface MarkedText {
  readonly words: string
  readonly from: Point
  readonly to: Point
  /** Otherwise what is typed or pasted replaces it. If nothing comes, it stays. */
  readonly isDeleted: boolean
}

function pointOf(range: Range, toStart: boolean): Point {
  const edge = range.cloneRange()
  edge.collapse(toStart)
  const { left, top, height } = edge.getBoundingClientRect()
  return { x: left, y: top + height / 2 }
}

/** Nothing if the marked text reaches out of the memo. */
export function readMarkedText(card: Element, isDeleted: boolean): MarkedText | undefined {
  const selection = window.getSelection()
  const memo = card.querySelector('[data-selectable]')
  if (memo === null || selection === null || selection.isCollapsed) return undefined
  const range = selection.getRangeAt(0)
  if (!memo.contains(range.commonAncestorContainer)) return undefined
  return { words: selection.toString(), from: pointOf(range, true), to: pointOf(range, false), isDeleted }
}

/** Where the marked text is in the editor, which has the memo's layout. Nothing if other words are there. */
export function findMarkedText(view: EditorView, { words, ...marked }: MarkedText) {
  const [from, to] = [positionAtPoint(view, marked.from), positionAtPoint(view, marked.to)]
  const found = from < to ? view.state.doc.textBetween(from, to, '\n', ({ attrs }) => attrs.emoji ?? '') : ''
  const lettersOf = (text: string) => text.replace(/\s/g, '')
  return found !== '' && lettersOf(found) === lettersOf(words) ? { from, to } : undefined
}
