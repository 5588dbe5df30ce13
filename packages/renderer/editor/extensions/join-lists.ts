import { Extension } from '@tiptap/core'
import { type Command, Selection, TextSelection } from '@tiptap/pm/state'
import { canJoin } from '@tiptap/pm/transform'

const LIST_TYPES = ['bulletList', 'orderedList', 'taskList']

/** In an empty paragraph between two lists of one kind, removes the paragraph and joins the lists. */
export const joinListsAroundCaret: Command = (state, dispatch) => {
  const { empty, $from } = state.selection
  if (!empty || $from.parent.type.name !== 'paragraph' || $from.parent.content.size > 0) return false
  const before = $from.node(-1).maybeChild($from.index(-1) - 1)
  const after = $from.node(-1).maybeChild($from.index(-1) + 1)
  if (before === null || before.type !== after?.type || !LIST_TYPES.includes(before.type.name)) return false
  const seam = $from.before()
  const caret = Selection.findFrom(state.doc.resolve(seam - 1), -1, true)
  if (caret === null) return false
  const tr = state.tr.delete(seam, $from.after())
  if (canJoin(tr.doc, seam)) tr.join(seam)
  dispatch?.(tr.setSelection(TextSelection.create(tr.doc, caret.from)))
  return true
}

/** Whoever deletes an empty item passes through such a paragraph. The items below would stay a list of their own. */
export const listJoinBackspace = Extension.create({
  name: 'listJoinBackspace',
  // Above the list keys, which would pull the paragraph into the first list.
  priority: 200,
  addKeyboardShortcuts: () => ({ Backspace: ({ editor }) => joinListsAroundCaret(editor.state, editor.view.dispatch) }),
})
