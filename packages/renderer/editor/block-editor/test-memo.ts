/*
 * Runs editor commands on memos without a view: Markdown becomes an editor state, a command turns
 * it into the next state, and that is written back as Markdown. A refused command gives null,
 * which the last step passes through.
 */
import { getSchema } from '@tiptap/core'
import { type Command, EditorState, TextSelection } from '@tiptap/pm/state'
import { createMemoEditorExtensions } from '../extensions/memo-editor-extensions'
import { readMemo } from '../memo-markdown/read-memo'
import { writeMemo } from '../memo-markdown/write-memo'

/** A memo with the caret before the first text that starts with `caretAt`. */
export function openMemo(markdown: string, { caretAt = '', extendedFormat = false } = {}): EditorState {
  const doc = getSchema(createMemoEditorExtensions({ extendedFormat })).nodeFromJSON(readMemo(markdown))
  let selection: TextSelection | undefined
  doc.descendants((node, pos) => {
    // The walk visits the whole document, and `??=` keeps the first match.
    if (node.text?.startsWith(caretAt)) selection ??= TextSelection.create(doc, pos)
  })
  return EditorState.create({ doc, selection })
}

/** Returns null when the command refuses. */
export function runCommand(state: EditorState, command: Command): EditorState | null {
  let next: EditorState | null = null
  command(state, (tr) => {
    tr.doc.check()
    next = state.apply(tr)
  })
  // Runs the command again without a dispatch function, as a menu does to test availability. Its
  // answer must agree with whether the first run dispatched anything.
  if (command(state) !== (next !== null)) throw new Error('The command does not do what its availability says')
  return next
}

export function savedMemo(state: EditorState | null): string | null {
  return state && writeMemo(state.doc.toJSON())
}
