import type { Node } from '@tiptap/pm/model'
import { type Command, type EditorState, NodeSelection, Selection, TextSelection } from '@tiptap/pm/state'
import { CellSelection } from '@tiptap/pm/tables'
import { requestEmojiMenu } from '../../extensions/emoji'
import { isTextOnlyCell } from '../../extensions/table'

export interface Block {
  readonly node: Node
  readonly pos: number
}

const ITEM_TYPES = ['listItem', 'taskItem']

/** The blocks around the start of the selection, outermost first. A selected block comes last. */
export function blocksAtSelection({ selection }: EditorState): Block[] {
  const { $from } = selection
  const blocks = Array.from({ length: $from.depth }, (_, level) => ({
    node: $from.node(level + 1),
    pos: $from.before(level + 1),
  }))
  const isBlockSelected = selection instanceof NodeSelection && selection.node.isBlock
  return isBlockSelected ? [...blocks, { node: selection.node, pos: selection.from }] : blocks
}

/** The selected block, or else the top-level block around the caret. */
export function wholeBlockAtSelection(state: EditorState): Block | undefined {
  const { selection } = state
  return blocksAtSelection(state).at(selection instanceof NodeSelection && selection.node.isBlock ? -1 : 0)
}

export const deleteSelectedBlock: Command = (state, dispatch) => {
  const { selection } = state
  const block =
    selection instanceof NodeSelection
      ? { node: selection.node, pos: selection.from }
      : blocksAtSelection(state).findLast(({ node }) => [undefined, 'table'].includes(node.type.spec.tableRole))
  if (block === undefined) return false
  dispatch?.(state.tr.deleteRange(block.pos, block.pos + block.node.nodeSize).scrollIntoView())
  return true
}

export const duplicateSelectedBlock: Command = (state, dispatch) => {
  const block = wholeBlockAtSelection(state)
  if (block === undefined) return false
  const $end = state.doc.resolve(block.pos + block.node.nodeSize)
  if (!$end.parent.canReplaceWith($end.index(), $end.index(), block.node.type)) return false
  dispatch?.(state.tr.insert($end.pos, block.node))
  return true
}

/** Swaps the list item at the selection, or else its top-level block, with the neighbour. */
export function moveBlock(direction: 'up' | 'down'): Command {
  return (state, dispatch) => {
    const blocks = blocksAtSelection(state)
    const block = blocks.findLast(({ node }) => ITEM_TYPES.includes(node.type.name)) ?? blocks[0]
    if (block === undefined) return false
    const $block = state.doc.resolve(block.pos)
    const neighbour = $block.parent.maybeChild($block.index() + (direction === 'up' ? -1 : 1))
    if (neighbour === null) return false
    if (dispatch) {
      const target = block.pos + (direction === 'up' ? -neighbour.nodeSize : neighbour.nodeSize)
      const tr = state.tr.delete(block.pos, block.pos + block.node.nodeSize).insert(target, block.node)
      dispatch(tr.setSelection(Selection.near(tr.doc.resolve(target))).scrollIntoView())
    }
    return true
  }
}

/** Removes every mark but links, whose addresses would be lost. */
export const resetFormatting: Command = (state, dispatch) => {
  const { doc, schema, selection, tr } = state
  for (const type of Object.values(schema.marks).filter(({ name }) => name !== 'link')) {
    for (const { $from, $to } of selection.ranges) {
      if (doc.rangeHasMark($from.pos, $to.pos, type)) tr.removeMark($from.pos, $to.pos, type)
    }
  }
  if (tr.docChanged) dispatch?.(tr)
  return tr.docChanged
}

function canTakeTrigger({ selection }: EditorState): boolean {
  return !(selection instanceof CellSelection) && !selection.$from.parent.type.spec.code
}

/** Types the slash into an empty block, or else into a new paragraph below. */
export const insertSlashTrigger: Command = (state, dispatch) => {
  const { schema, selection, tr } = state
  const { $from } = selection
  if (!canTakeTrigger(state) || blocksAtSelection(state).some(({ node }) => isTextOnlyCell(node))) return false
  if ($from.parent.isTextblock && $from.parent.content.size === 0) {
    tr.insertText('/')
  } else {
    const after = $from.parent.isTextblock ? $from.after() : selection.to
    tr.insert(after, schema.node('paragraph', null, schema.text('/')))
    tr.setSelection(TextSelection.near(tr.doc.resolve(after + 2)))
  }
  dispatch?.(tr.scrollIntoView())
  return true
}

/** Types the colon after the selection. It starts a search only at the start of a word. */
export const insertEmojiTrigger: Command = (state, dispatch) => {
  const { $to } = state.selection
  if (!canTakeTrigger(state) || !$to.parent.isTextblock) return false
  const text = $to.parentOffset === 0 || $to.nodeBefore?.text?.endsWith(' ') ? ':' : ' :'
  dispatch?.(requestEmojiMenu(state.tr.setSelection(new TextSelection($to)).insertText(text)).scrollIntoView())
  return true
}
