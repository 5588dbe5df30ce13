import { Extension } from '@tiptap/core'
import { type EditorState, NodeSelection, Plugin, Selection } from '@tiptap/pm/state'

/** Blocks that the caret leaves only for another line. */
export const CLOSED_BLOCKS: ReadonlySet<string> = new Set([
  'table',
  'codeBlock',
  'blockMath',
  'image',
  'horizontalRule',
])

const isInClosedBlock = (selection: Selection) =>
  selection instanceof NodeSelection || CLOSED_BLOCKS.has(selection.$from.node(1)?.type.name ?? '')

/** Whether the block above the last line has just been pasted or the like, and the caret found no line behind it yet. */
function hasArrived({ doc, selection }: EditorState, before: EditorState): boolean {
  const block = doc.maybeChild(doc.childCount - 2)
  if (
    block === null ||
    doc.lastChild?.content.size !== 0 ||
    before.doc.content.content.includes(block) ||
    isInClosedBlock(before.selection)
  )
    return false
  if (selection.$from.index(0) !== doc.childCount - 2) return false
  // What is empty is about to be filled, and a line that became code is still being written.
  if (block.type.name !== 'table') return block.isAtom && block.attrs.latex !== ''
  // Undoing a change in a cell takes the caret back there.
  return block.textContent !== '' && before.doc.maybeChild(doc.childCount - 2)?.type !== block.type
}

/** Whether the caret is on an empty line right below such a block. */
function isBelowClosedBlock({ empty, $from }: Selection): boolean {
  if (!empty || !$from.parent.isTextblock || $from.parent.content.size > 0) return false
  return CLOSED_BLOCKS.has($from.doc.resolve($from.before()).nodeBefore?.type.name ?? '')
}

/**
 * Keeps a line to write on below a table, formula or the like. It waits for an edit: opening a memo must not change it
 * or its height.
 */
export const trailingParagraph = Extension.create({
  name: 'trailingParagraph',

  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, _, state) {
        const { doc, schema } = state
        if (!CLOSED_BLOCKS.has(doc.lastChild?.type.name ?? '') || !transactions.some((tr) => tr.docChanged)) return null
        return state.tr.insert(doc.content.size, schema.node('paragraph'))
      },
      view: () => ({
        update(view, before) {
          const { doc, selection, tr } = view.state
          if (doc === before.doc) return
          // The next words would replace a picture, or stand in the last cell.
          if (hasArrived(view.state, before)) view.dispatch(tr.setSelection(Selection.atEnd(doc)))
          else if (isBelowClosedBlock(selection) && view.hasFocus() && !view.composing) {
            // Chromium takes no keys there if the caret moved while the line was drawn, and writes into the block.
            document.getSelection()?.removeAllRanges()
            view.focus()
          }
        },
      }),
    }),
  ],
})
