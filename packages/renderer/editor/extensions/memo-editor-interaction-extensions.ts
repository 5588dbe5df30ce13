import { type AnyExtension, type Editor, Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { isCommandHeld } from '#renderer/foundation/browser/keyboard-chords'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { copiedItem } from '../clipboard/copied-item'
import { loneBlock } from '../clipboard/lone-block'
import { plainTextCopy } from '../clipboard/plain-text-copy'
import { smartPaste } from '../clipboard/smart-paste'
import { goToEnd, goToStart, keepCaretBehindLine, selectBesideText } from '../editor-selection'
import { splitLines } from '../split-lines'
import { memoEditorUiState } from './editor-ui-state'
import { listJoinBackspace } from './join-lists'
import { slashSuggestion } from './slash-suggestion'

const memoKeyboardShortcuts = Extension.create({
  name: 'memoKeyboardShortcuts',

  addKeyboardShortcuts() {
    const { editor } = this
    const chain = () => editor.chain().focus()
    const ofLines = () => chain().command(splitLines)
    return {
      'Mod-Alt-0': () => chain().setParagraph().run(),
      'Mod-Alt-1': () => ofLines().toggleHeading({ level: 1 }).run(),
      'Mod-Alt-2': () => ofLines().toggleHeading({ level: 2 }).run(),
      'Mod-Alt-3': () => ofLines().toggleHeading({ level: 3 }).run(),
      'Mod-Shift-7': () => ofLines().toggleOrderedList().run(),
      'Mod-Shift-8': () => ofLines().toggleBulletList().run(),
      'Mod-Shift-9': () => ofLines().toggleTaskList().run(),
      'Mod-k': () =>
        (editor.isActive('link') || !editor.state.selection.empty) && editor.commands.requestLinkPopoverOpen(),
      'Ctrl-Home': goToStart,
      'Ctrl-End': goToEnd,
      'Meta-ArrowUp': goToStart,
      'Meta-ArrowDown': goToEnd,
    }
  },
})

/** While editing, a plain click on a link places the caret and a click with Command opens it. */
function followLink(editor: Editor, event: MouseEvent): boolean {
  const href = event.target instanceof Element ? event.target.closest('a[href]')?.getAttribute('href') : null
  if (href == null) return false
  event.preventDefault()
  if (!editor.isEditable || isCommandHeld(event)) openWebLink(href)
  return false
}

const linkClicks = Extension.create({
  name: 'linkClicks',
  addProseMirrorPlugins() {
    return [new Plugin({ props: { handleDOMEvents: { click: (_, event) => followLink(this.editor, event) } } })]
  },
})

function handlePress(view: EditorView, press: MouseEvent): boolean {
  if (keepCaretBehindLine(view, press)) return true
  selectBesideText(view, press)
  return false
}

const selectionPresses = Extension.create({
  name: 'selectionPresses',
  // A press that changes a column's width is handled before.
  priority: 1,
  addProseMirrorPlugins: () => [new Plugin({ props: { handleDOMEvents: { mousedown: handlePress } } })],
})

export function createMemoEditorInteractionExtensions(): AnyExtension[] {
  return [
    memoKeyboardShortcuts,
    listJoinBackspace,
    slashSuggestion,
    smartPaste,
    plainTextCopy,
    copiedItem,
    loneBlock,
    memoEditorUiState,
    linkClicks,
    selectionPresses,
  ]
}
