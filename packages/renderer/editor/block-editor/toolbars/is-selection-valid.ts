import { type EditorState, NodeSelection } from '@tiptap/pm/state'
import { CellSelection } from '@tiptap/pm/tables'

/** Formulas have a popover of their own. */
const NODES_WITHOUT_TOOLBAR = ['horizontalRule', 'inlineMath', 'blockMath', 'inlineImage']

/** Whether the floating toolbar has anything to offer for the selection. */
export function isSelectionValid({ doc, selection }: EditorState): boolean {
  if (selection.empty || selection instanceof CellSelection || selection.$from.parent.type.spec.code) return false
  if (!(selection instanceof NodeSelection)) return doc.textBetween(selection.from, selection.to) !== ''
  const { type, attrs } = selection.node
  if (type.name === 'image') return Boolean(attrs.src)
  return !type.spec.code && !NODES_WITHOUT_TOOLBAR.includes(type.name)
}
