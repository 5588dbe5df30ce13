import type { Editor } from '@tiptap/core'
import { closeHistory } from '@tiptap/pm/history'
import type { Transaction } from '@tiptap/pm/state'

/**
 * How to bring the text of a closed editor up to date, which an open one always is. Spoken words can come for a memo that
 * was closed and changed meanwhile.
 */
export const catchUps = new WeakMap<Editor, () => void>()

/** Makes a change that is one step of Undo, whatever is typed before and after. Returns whether it was made. */
export function changeInOneStep(editor: Editor, change: (tr: Transaction) => boolean): boolean {
  const isMade = editor.commands.command(({ tr }) => change(closeHistory(tr)))
  editor.commands.command(({ tr }) => closeHistory(tr) === tr)
  return isMade
}
