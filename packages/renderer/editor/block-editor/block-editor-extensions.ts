import { type AnyExtension, Extension } from '@tiptap/core'
import { NodeSelection, Plugin, PluginKey } from '@tiptap/pm/state'
import { TableHandlesExtension } from './table/table-handles-extension'

const tripleClickBlockSelection = Extension.create({
  name: 'tripleClickBlockSelection',
  // Above the table, which would select the cell.
  priority: 200,
  addProseMirrorPlugins: () => [
    new Plugin({
      key: new PluginKey('tripleClickBlockSelection'),
      props: {
        handleTripleClick({ state, dispatch }, position) {
          const $position = state.doc.resolve(position)
          if (!$position.parent.isTextblock || !NodeSelection.isSelectable($position.parent)) return false
          dispatch(state.tr.setSelection(NodeSelection.create(state.doc, $position.before())))
          return true
        },
      },
    }),
  ],
})

const blockEditorClass = Extension.create({
  name: 'blockEditorClass',
  addProseMirrorPlugins: () => [new Plugin({ props: { attributes: { class: 'block-memo-editor' } } })],
})

/** What the block editor adds to the extensions that all memo editors share. */
export function createBlockEditorExtensions(additionalExtensions: readonly AnyExtension[] = []): AnyExtension[] {
  return [blockEditorClass, TableHandlesExtension, tripleClickBlockSelection, ...additionalExtensions]
}
