import { type AnyExtension, Editor } from '@tiptap/core'
import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { editorLabel } from '#renderer/messages/editor'
import { createMemoEditorExtensions, type MemoEditorExtensionOptions } from './extensions/memo-editor-extensions'
import { createMemoEditorInteractionExtensions } from './extensions/memo-editor-interaction-extensions'

export interface MemoDirtyRecord {
  /** Serialises the document as it is at the time of the call. It still works after the editor is gone. */
  getMarkdown(): string
}

export interface MemoEditorInstanceOptions extends MemoEditorExtensionOptions {
  /** Read once, like the node views and the additional extensions. */
  initialMarkdown: string
  editable?: boolean
  additionalExtensions?: readonly AnyExtension[]
  onDocChanged?(record: MemoDirtyRecord): void
  onContentError?(error: Error, editor: Editor): void
}

/** Returns null during the first render. The host does not re-render when the document changes. */
export function useMemoEditorInstance(options: MemoEditorInstanceOptions): Editor | null {
  const { editable = true } = options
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
        emitContentError: true,
        injectCSS: false,
        editorProps: {
          attributes: {
            class: 'memo-text',
            role: 'textbox',
            'aria-multiline': 'true',
            'aria-label': editorLabel(),
            spellcheck: 'false',
            autocorrect: 'off',
            autocapitalize: 'off',
          },
        },
        onUpdate: ({ editor: changed }) => reportChange(changed),
        onContentError: ({ error, editor: failed }) => reportError(error, failed),
      }),
  )

  // Before the paint, so that no empty frame shows between a static memo and its editor.
  useLayoutEffect(() => {
    const created = createEditor()
    setEditor(created)
    return () => created.destroy()
  }, [])

  useLayoutEffect(() => {
    if (editor === null || editor.isDestroyed || editor.isEditable === editable) return
    editor.setEditable(editable, false)
    // Node views follow transactions, and this tells them without reporting a change.
    editor.view.dispatch(editor.state.tr)
  }, [editor, editable])

  return editor
}
