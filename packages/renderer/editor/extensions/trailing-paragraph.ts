import { Extension } from '@tiptap/core'
import { Plugin, type Selection } from '@tiptap/pm/state'

/** Blocks that the caret leaves only for another line. */
export const CLOSED_BLOCKS: ReadonlySet<string> = new Set([
  'table',
  'codeBlock',
  'blockMath',
  'image',
  'horizontalRule',
])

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
          const { doc, selection } = view.state
          if (doc === before.doc || !isBelowClosedBlock(selection) || !view.hasFocus() || view.composing) return
          // Chromium takes no keys there if the caret moved while the line was drawn, and writes into the block.
          document.getSelection()?.removeAllRanges()
          view.focus()
        },
      }),
    }),
  ],
})
