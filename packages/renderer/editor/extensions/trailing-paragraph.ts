import { Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'

const CLOSED_BLOCKS = new Set(['table', 'codeBlock', 'blockMath', 'image', 'horizontalRule'])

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
    }),
  ],
})
