import { type Editor, Extension } from '@tiptap/core'
import { type EditorState, NodeSelection, Plugin, PluginKey } from '@tiptap/pm/state'
import { Decoration, DecorationSet } from '@tiptap/pm/view'
import { isInsideEditorOverlay } from '../editor-overlay'
import { collapseSelection } from '../editor-selection'
import { resolvePlaceholderText } from '../memo-format'

const CLEARING_EVENTS = ['selectionchange', 'focusin', 'mouseup', 'pointerup']

function clearStaleSelection(editor: Editor, { target }: Event): void {
  if (editor.isDestroyed || !editor.isEditable || editor.state.selection.empty) return
  const isInside = (candidate: EventTarget | null) =>
    candidate instanceof Node && (editor.view.dom.contains(candidate) || isInsideEditorOverlay(candidate))
  if (isInside(target) || isInside(document.activeElement) || document.getSelection()?.isCollapsed === false) return
  collapseSelection(editor)
}

/** Keeps the selection visible while an overlay has the focus, and drops it when the user goes elsewhere. */
export const selectionDecoration = Extension.create({
  name: 'selectionDecoration',

  addOptions: () => ({ className: 'selection' }),

  addProseMirrorPlugins() {
    const { editor, options } = this
    const plugin = new Plugin({
      key: new PluginKey('selection'),
      props: {
        decorations({ doc, selection }) {
          if (selection.empty || selection instanceof NodeSelection || editor.isFocused || !editor.isEditable)
            return null
          return DecorationSet.create(doc, [
            Decoration.inline(selection.from, selection.to, { class: options.className }),
          ])
        },
      },
      view() {
        const listening = new AbortController()
        for (const type of CLEARING_EVENTS) {
          document.addEventListener(type, (event) => clearStaleSelection(editor, event), { signal: listening.signal })
        }
        return { destroy: () => listening.abort() }
      },
    })
    return [plugin]
  },
})

function emptyBlockPlaceholderDecorations({ doc, selection: { $anchor } }: EditorState): DecorationSet | null {
  const isInside = $anchor.parent.isTextblock
  const block = isInside ? $anchor.parent : $anchor.nodeAfter
  if (!block?.isTextblock || block.content.size > 0) return null
  // A cell takes no commands, and has no room for the hint.
  if (isInside && $anchor.node(-1).type.spec.tableRole) return null

  const editorIsEmpty = doc.childCount === 1 && doc.firstChild === block
  const text = resolvePlaceholderText({
    editorIsEmpty,
    nodeType: block.type.name,
    nodeHasContent: false,
    hasAnchor: true,
  })
  if (text === '') return null
  const from = isInside ? $anchor.before() : $anchor.pos
  const attributes = {
    class: `is-empty with-slash${editorIsEmpty ? ' is-editor-empty' : ''}`,
    'data-placeholder': text,
  }
  return DecorationSet.create(doc, [Decoration.node(from, from + block.nodeSize, attributes)])
}

export const emptyBlockPlaceholder = Extension.create({
  name: 'emptyBlockPlaceholder',
  addProseMirrorPlugins: () => [new Plugin({ props: { decorations: emptyBlockPlaceholderDecorations } })],
})
