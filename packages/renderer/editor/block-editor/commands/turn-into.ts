import type { ChainedCommands, Editor } from '@tiptap/core'
import { type EditorState, NodeSelection, TextSelection } from '@tiptap/pm/state'
import { CellSelection } from '@tiptap/pm/tables'
import { isTextOnlyCell } from '../../extensions/table'
import { activeBlockKind } from '../../memo-format'
import { BLOCK_STYLES, type BlockStyle } from '../../slash/slash-commands'
import { type Block, blocksAtSelection } from './block-commands'
import type { EditorControl } from './editor-control'

export function canTurnInto({ state }: Editor): boolean {
  const { selection } = state
  if (selection instanceof CellSelection) return false
  const isBlockStyle = ({ type }: Block['node']) => BLOCK_STYLES.some(({ requiresNode }) => requiresNode === type.name)
  if (selection instanceof NodeSelection && !isBlockStyle(selection.node)) return false
  return !blocksAtSelection(state).some(({ node }) => isTextOnlyCell(node))
}

/** A selection within one line stands for its outermost block below the document or cell: a whole list or quote. */
function blockToConvert(state: EditorState): Block | undefined {
  const { selection } = state
  if (selection instanceof NodeSelection) return { node: selection.node, pos: selection.from }
  if (!selection.$from.parent.isTextblock || !selection.$from.sameParent(selection.$to)) return undefined
  const blocks = blocksAtSelection(state)
  return blocks[blocks.findLastIndex(({ node }) => node.type.spec.tableRole) + 1]
}

/** Makes plain paragraphs of the block and selects them. */
function clearBlock(chain: ChainedCommands, { node, pos }: Block): ChainedCommands {
  return chain.command(({ tr, commands }) => {
    const end = pos + node.nodeSize
    const selectBlock = () =>
      tr.setSelection(TextSelection.between(tr.doc.resolve(pos), tr.doc.resolve(tr.mapping.map(end))))
    const flat: Block['node'][] = []
    const collect = (child: Block['node']): void => {
      if (child.isTextblock || child.isAtom || child.type.spec.tableRole) flat.push(child)
      else child.forEach(collect)
    }
    collect(node)
    if (!node.isTextblock) tr.replaceWith(pos, end, flat)
    selectBlock()
    if (flat.some(({ isTextblock, type }) => isTextblock && type.name !== 'paragraph')) commands.setParagraph()
    selectBlock()
    return true
  })
}

/** Choosing the type that the block already has turns it back into text. The caret ends behind the converted text. */
function turnInto(editor: Editor, style: BlockStyle): void {
  if (!canTurnInto(editor)) return
  const block = blockToConvert(editor.state)
  const { type, attrs } = block?.node ?? {}
  const hasStyle = type?.name === style.requiresNode && (!attrs?.level || style.id === `heading_${attrs.level}`)
  const chain = block ? clearBlock(editor.chain(), block) : editor.chain()
  if (!block || !(hasStyle || style.id === 'text')) style.convert(chain)
  chain
    .command(({ tr }) => {
      const { $to } = TextSelection.between(tr.selection.$from, tr.selection.$to)
      if ($to.parent.isTextblock) tr.setSelection(TextSelection.create(tr.doc, $to.end()))
      return true
    })
    .run()
}

export const TURN_INTO_CONTROLS: readonly EditorControl[] = BLOCK_STYLES.map((style) => ({
  label: style.title,
  Icon: style.Icon,
  chord: style.id === 'text' ? style.chord : undefined,
  canRun: canTurnInto,
  run: (editor) => turnInto(editor, style),
  isActive: (editor) => activeBlockKind(editor) === style.id,
}))
