import type { ChainedCommands, Editor } from '@tiptap/core'
import { type EditorState, NodeSelection, TextSelection } from '@tiptap/pm/state'
import { CellSelection } from '@tiptap/pm/tables'
import * as glyphs from '../../editor-glyphs'
import { isTextOnlyCell } from '../../extensions/table'
import { activeBlockKind, BLOCK_KIND_LABELS, type BlockKindId } from '../../memo-format'
import { type Block, blocksAtSelection } from './block-commands'
import type { EditorControl } from './editor-control'

interface BlockType extends Pick<EditorControl, 'Icon'> {
  readonly id: BlockKindId
  readonly node: string
  readonly level?: number
  toggle(chain: ChainedCommands): ChainedCommands
}

function heading(level: 1 | 2 | 3, Icon: BlockType['Icon']): BlockType {
  return { id: `heading_${level}`, node: 'heading', level, Icon, toggle: (chain) => chain.toggleHeading({ level }) }
}

const BLOCK_TYPES: readonly BlockType[] = [
  { id: 'text', node: 'paragraph', Icon: glyphs.TextGlyph, toggle: (chain) => chain.setParagraph() },
  heading(1, glyphs.Heading1Glyph),
  heading(2, glyphs.Heading2Glyph),
  heading(3, glyphs.Heading3Glyph),
  { id: 'bullet_list', node: 'bulletList', Icon: glyphs.BulletListGlyph, toggle: (chain) => chain.toggleBulletList() },
  {
    id: 'ordered_list',
    node: 'orderedList',
    Icon: glyphs.OrderedListGlyph,
    toggle: (chain) => chain.toggleOrderedList(),
  },
  { id: 'task_list', node: 'taskList', Icon: glyphs.TaskListGlyph, toggle: (chain) => chain.toggleTaskList() },
  { id: 'quote', node: 'blockquote', Icon: glyphs.QuoteGlyph, toggle: (chain) => chain.toggleBlockquote() },
  { id: 'code_block', node: 'codeBlock', Icon: glyphs.CodeBlockGlyph, toggle: (chain) => chain.toggleCodeBlock() },
]

export function canTurnInto({ state }: Editor): boolean {
  const { selection } = state
  if (selection instanceof CellSelection) return false
  if (selection instanceof NodeSelection && !BLOCK_TYPES.some(({ node }) => node === selection.node.type.name))
    return false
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
function turnInto(editor: Editor, type: BlockType): void {
  if (!canTurnInto(editor)) return
  const block = blockToConvert(editor.state)
  const chain = block ? clearBlock(editor.chain(), block) : editor.chain()
  const hasType = block?.node.type.name === type.node && block.node.attrs.level === type.level
  if (!block || !(hasType || type.id === 'text')) type.toggle(chain)
  chain
    .command(({ tr }) => {
      const { $to } = TextSelection.between(tr.selection.$from, tr.selection.$to)
      if ($to.parent.isTextblock) tr.setSelection(TextSelection.create(tr.doc, $to.end()))
      return true
    })
    .run()
}

export const TURN_INTO_CONTROLS: readonly EditorControl[] = BLOCK_TYPES.map((type) => ({
  label: BLOCK_KIND_LABELS[type.id],
  Icon: type.Icon,
  chord: type.id === 'text' ? ['mod', 'alt', '0'] : undefined,
  canRun: canTurnInto,
  run: (editor) => turnInto(editor, type),
  isActive: (editor) => activeBlockKind(editor) === type.id,
}))
