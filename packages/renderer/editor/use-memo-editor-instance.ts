import { type AnyExtension, Editor } from '@tiptap/core'
import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { editorLabel } from '#renderer/messages/editor'
import { createMemoEditorExtensions, type MemoEditorExtensionOptions } from './extensions/memo-editor-extensions'
import { createMemoEditorInteractionExtensions } from './extensions/memo-editor-interaction-extensions'
import { catchUps } from './one-step'
import { replaceMemoText } from './replace-memo-text'

export interface MemoDirtyRecord {
  /** Serialises the document as it is at the time of the call. It still works after the editor is gone. */
  getMarkdown(): string
}

/** Keeps an editor between two openings, and with it what can be undone. Its owner destroys the editor in the end. */
export interface KeptEditor {
  current: Editor | null
  /** Reports changes also while it is closed: words that were spoken into it may come later. */
  report?: () => void
  readStored?: () => string
}

export interface MemoEditorInstanceOptions extends MemoEditorExtensionOptions {
  /** Read once, like the node views and the additional extensions. */
  initialMarkdown: string
  editable?: boolean
  kept?: KeptEditor
  additionalExtensions?: readonly AnyExtension[]
  onDocChanged?(record: MemoDirtyRecord): void
  onContentError?(error: Error, editor: Editor): void
  /** Called once the editor is in the page. It does not take the focus by itself. */
  onEditorReady?(editor: Editor): void
}

const createEditorProps = () => ({
  attributes: {
    class: 'memo-text',
    role: 'textbox',
    'aria-multiline': 'true',
    'aria-label': editorLabel(),
    spellcheck: 'false',
    autocorrect: 'off',
    autocapitalize: 'off',
  },
})

/** Returns null during the first render. The host does not re-render when the document changes. */
export function useMemoEditorInstance(options: MemoEditorInstanceOptions): Editor | null {
  const { editable = true } = options
  const label = editorLabel()
  const [editor, setEditor] = useState<Editor | null>(null)

  const reportChange = useEffectEvent((changed: Editor) =>
    options.onDocChanged?.({ getMarkdown: () => changed.getMarkdown() }),
  )
  const reportError = useEffectEvent((error: Error, failed: Editor) => options.onContentError?.(error, failed))
  const createEditor = useEffectEvent(
    () =>
      new Editor({
        element: document.createElement('div'),
        extensions: [
          ...createMemoEditorExtensions(options),
          ...createMemoEditorInteractionExtensions(),
          ...(options.additionalExtensions ?? []),
        ],
        content: options.initialMarkdown,
        contentType: 'markdown',
        editable,
        // They would take the stars out of "2 *important* 3", also when the text was copied without formatting.
        enablePasteRules: false,
        emitContentError: true,
        injectCSS: false,
        editorProps: createEditorProps(),
        onContentError: ({ error, editor: failed }) => reportError(error, failed),
      }),
  )

  const openEditor = useEffectEvent(() => {
    const { kept, initialMarkdown } = options
    const opened = kept?.current ?? createEditor()
    if (opened === kept?.current) {
      opened.mount(document.createElement('div'))
      replaceMemoText(opened, initialMarkdown)
      catchUps.delete(opened)
    }
    if (kept?.report) opened.off('update', kept.report)
    if (kept) kept.current = opened
    return { opened, kept }
  })

  // Before the paint, so that no empty frame shows between a static memo and its editor.
  useLayoutEffect(() => {
    const { opened, kept } = openEditor()
    const report = () => reportChange(opened)
    if (kept) kept.report = report
    opened.on('update', report)
    setEditor(opened)
    return () => {
      if (!kept) {
        opened.destroy()
        return
      }
      // Its state stays, and with it the history.
      opened.unmount()
      const { readStored } = kept
      if (readStored) catchUps.set(opened, () => replaceMemoText(opened, readStored()))
    }
  }, [])

  const announce = useEffectEvent((ready: Editor) => options.onEditorReady?.(ready))
  useEffect(() => {
    if (editor !== null && !editor.isDestroyed) announce(editor)
  }, [editor])

  useLayoutEffect(() => {
    if (editor === null || editor.isDestroyed || editor.isEditable === editable) return
    editor.setEditable(editable, false)
    // Node views follow transactions, and this tells them without reporting a change.
    editor.view.dispatch(editor.state.tr)
  }, [editor, editable])

  // React does not draw the editor's name and placeholders.
  useLayoutEffect(() => {
    if (editor === null || editor.isDestroyed || editor.view.dom.ariaLabel === label) return
    editor.setOptions({ editorProps: createEditorProps() })
  }, [editor, label])

  return editor
}
