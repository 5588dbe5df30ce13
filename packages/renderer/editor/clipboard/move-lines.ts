import { Fragment, type Node, NodeRange, type ResolvedPos } from '@tiptap/pm/model'
import { type Selection, TextSelection } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { isTextOnlyCell } from '../extensions/table'

export const isPoint = (node?: Node | null) => /Item$/.test(node?.type.name ?? '')

/** The blocks between two positions. In a list these are its points, with those below them. */
function linesBetween($from: ResolvedPos, $to: ResolvedPos): NodeRange | null {
  const range = $from.blockRange($to)
  const isInPoint = range?.startIndex === 0 && isPoint(range.parent)
  return isInPoint ? new NodeRange($from, $to, range.depth - 1) : range
}

/** Whether all of the lines were selected. Those below a point go with it. */
function areSelected({ start, end, depth }: NodeRange, { $from, $to }: Selection): boolean {
  const endsInPoint = $to.depth === depth + 2 && isPoint($to.node(-1)) && $to.index(-1) === 0
  return $from.pos - start === $from.depth - depth && (endsInPoint || end - $to.pos === $to.depth - depth)
}

/** The lines as another block can hold them: points keep their list, and in a list all lines become its points. */
function fitInto(block: Node, { $from, start, end, parent }: NodeRange): Fragment | null {
  const { content } = $from.doc.slice(start, end)
  const { firstChild: first, childCount } = block
  if (block.canReplace(childCount, childCount, content)) return content
  if (isPoint(content.firstChild) && !isPoint(first)) return Fragment.from(parent.copy(content))
  if (first === null || !isPoint(first)) return null
  const points = content.content.map((line) => first.type.create(null, isPoint(line) ? line.content : line))
  return points.every(({ type, content }) => type.validContent(content)) ? Fragment.from(points) : null
}

/** Whole lines that are dragged to the start or end of another stay lines, and leave no empty one behind. */
export function moveLines(view: EditorView, $place: ResolvedPos): boolean {
  const { tr, selection } = view.state
  const { $from, $to } = selection
  const { parent, parentOffset } = $place
  const areWhole = $from.parentOffset === 0 && $to.parentOffset === $to.parent.content.size
  const isAtEdge = parentOffset === 0 || parentOffset === parent.content.size
  if (!(selection instanceof TextSelection && areWhole && isAtEdge)) return false
  if (parent.content.size === 0 || parent.type.spec.code) return false

  const lines = linesBetween($from, $to)
  const beside = linesBetween($place, $place)
  if (lines === null || beside === null || ($place.pos >= lines.start && $place.pos <= lines.end)) return false
  if (!areSelected(lines, selection) || isTextOnlyCell(lines.parent) || isTextOnlyCell(beside.parent)) return false
  const content = fitInto(beside.parent, lines)
  if (content === null) return false
  tr.deleteRange(lines.start, lines.end)
  const start = tr.mapping.map(parentOffset === 0 ? beside.start : beside.end)
  tr.insert(start, content)
  tr.setSelection(TextSelection.between(tr.doc.resolve(start), tr.doc.resolve(start + content.size)))
  view.dispatch(tr.setMeta('uiEvent', 'drop'))
  return true
}
