import { Extension } from '@tiptap/core'
import { type EditorState, NodeSelection, Plugin, Selection } from '@tiptap/pm/state'

const CLOSED_BLOCKS = new Set(['table', 'codeBlock', 'blockMath', 'image', 'horizontalRule'])

/** Whether the selected block has just been pasted or the like, at a caret that found no line behind it. */
function isNewAtCaret({ selection }: EditorState, before: EditorState): boolean {
  if (!(selection instanceof NodeSelection) || before.selection instanceof NodeSelection) return false
  const { node } = selection
  // An empty formula is selected because its source is about to be written.
  return node.attrs.latex !== '' && !before.doc.content.content.includes(node)
}

/**
 * Keeps a line to write on below a table, formula or the like. It waits for an edit: opening a memo must not change it
 * or its height.
 */
export const trailingParagraph = Extension.create({
  name: 'trailingParagraph',

  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, before, state) {
        const { doc, schema, tr } = state
        if (!CLOSED_BLOCKS.has(doc.lastChild?.type.name ?? '') || !transactions.some((tr) => tr.docChanged)) return null
        tr.insert(doc.content.size, schema.node('paragraph'))
        // The next key would replace the block.
        return isNewAtCaret(state, before) ? tr.setSelection(Selection.atEnd(tr.doc)) : tr
      },
    }),
  ],
})
