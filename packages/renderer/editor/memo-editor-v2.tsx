import { EditorContent, ReactNodeViewRenderer } from '@tiptap/react'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { MemoCodeBlockView } from './node-views/memo-code-block-view'
import { createMemoImagePastePlugin } from './node-views/memo-image-upload'
import { MemoImageView } from './node-views/memo-image-view'
import { MemoMathView } from './node-views/memo-math-view'
import { MemoBubbleToolbar } from './overlays/memo-bubble-toolbar'
import { MemoEmojiMenu } from './overlays/memo-emoji-menu'
import { MemoFormulaPopover } from './overlays/memo-formula-popover'
import { MemoLinkPopover } from './overlays/memo-link-popover'
import { MemoTableControls } from './overlays/memo-table-controls'
import { MemoSlashMenu } from './slash/memo-slash-menu'
import { type MemoEditorInstanceOptions, useMemoEditorInstance } from './use-memo-editor-instance'
import '#renderer/markdown/prose.css'
import './memo-text.css'

const NODE_VIEWS = {
  codeBlockNodeView: ReactNodeViewRenderer(MemoCodeBlockView),
  imageNodeView: ReactNodeViewRenderer(MemoImageView),
  imagePluginFactory: createMemoImagePastePlugin,
  mathNodeView: ReactNodeViewRenderer(MemoMathView),
}

export interface MemoEditorProps
  extends Pick<
    MemoEditorInstanceOptions,
    'kept' | 'editable' | 'additionalExtensions' | 'onContentError' | 'onEditorReady'
  > {
  /** The text to start from. */
  markdown: string
  /** Called on every change. Nothing is serialised until the receiver asks for it. */
  onDirty?: MemoEditorInstanceOptions['onDocChanged']
  className?: string
}

export function MemoEditorV2({ markdown, editable = true, onDirty, className, ...options }: MemoEditorProps) {
  useLocale()
  const editor = useMemoEditorInstance({
    ...NODE_VIEWS,
    ...options,
    initialMarkdown: markdown,
    editable,
    onDocChanged: onDirty,
  })

  return (
    <div className={joinClassNames('editor-surface note-editor-shell', className)}>
      <EditorContent editor={editor} />
      {editable && editor !== null && (
        <>
          <MemoSlashMenu editor={editor} />
          <MemoEmojiMenu editor={editor} />
          <MemoBubbleToolbar editor={editor} />
          <MemoTableControls editor={editor} />
          <MemoLinkPopover editor={editor} />
          <MemoFormulaPopover editor={editor} />
        </>
      )}
    </div>
  )
}
