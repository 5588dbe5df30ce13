import type { Editor } from '@tiptap/core'
import { Selection } from '@tiptap/pm/state'

/** Moves the caret to the nearest place that can hold it and focuses the editor. */
export function placeCaretAt(editor: Editor, position: number): void {
  if (editor.isDestroyed) return
  const { doc, selection, tr } = editor.state
  const next = Selection.near(doc.resolve(Math.min(Math.max(0, position), doc.content.size)))
  if (!next.eq(selection)) editor.view.dispatch(tr.setSelection(next).setMeta('addToHistory', false))
  if (!editor.isDestroyed) editor.view.focus()
}

export function collapseSelection(editor: Editor): void {
  if (editor.isDestroyed || editor.state.selection.empty) return
  const { selection, tr } = editor.state
  const caret = Selection.findFrom(selection.$to, 1, true) ?? Selection.findFrom(selection.$to, -1, true)
  if (caret !== null) editor.view.dispatch(tr.setSelection(caret).setMeta('addToHistory', false))
}
