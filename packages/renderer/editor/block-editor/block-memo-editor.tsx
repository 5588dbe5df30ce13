import type { Editor } from '@tiptap/core'
import { EditorContent, ReactNodeViewRenderer } from '@tiptap/react'
import type { CSSProperties } from 'react'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import { blocksTypeToSearch } from '#renderer/messages/block-editor'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { MemoEditorProps } from '../memo-editor-v2'
import { MemoCodeBlockView } from '../node-views/memo-code-block-view'
import { MemoMathView } from '../node-views/memo-math-view'
import { MemoEmojiMenu } from '../overlays/memo-emoji-menu'
import { MemoFormulaPopover } from '../overlays/memo-formula-popover'
import { MemoLinkPopover } from '../overlays/memo-link-popover'
import { useMemoEditorInstance } from '../use-memo-editor-instance'
import { createBlockEditorExtensions } from './block-editor-extensions'
import { BlockImageNodeView } from './block-image-node-view'
import { SlashSuggestionMenu } from './slash-suggestion-menu'
import { TableExtendButtons } from './table/table-extend-buttons'
import { TableHandles } from './table/table-handles'
import { TableSelectionOverlay } from './table/table-selection-overlay'
import { BlockFloatingToolbar } from './toolbars/block-floating-toolbar'
import { BlockMobileToolbar } from './toolbars/block-mobile-toolbar'
import { NARROW_TOOLBAR_BREAKPOINT_PX } from './toolbars/control-views'
import '#renderer/markdown/prose.css'
import '../memo-text.css'
import './block-editor.css'

const NODE_VIEWS = {
  codeBlockNodeView: ReactNodeViewRenderer(MemoCodeBlockView),
  imageNodeView: ReactNodeViewRenderer(BlockImageNodeView),
  mathNodeView: ReactNodeViewRenderer(MemoMathView),
}

interface BottomToolbarProps {
  /** Shows a toolbar at the bottom of a narrow window. */
  enableMobileToolbar?: boolean
  /** The element that scrolls the editor, if the page does not. */
  scrollContainer?: Element | null
}

export interface BlockMemoEditorProps extends MemoEditorProps, BottomToolbarProps {
  /** Also offers what markdown cannot hold, so it is not for a memo that is saved. Read once. */
  extendedFormat?: boolean
}

/** The second memo editor. It shares schema, markdown and popovers with the first, and has its own toolbars. */
export function BlockMemoEditor(props: BlockMemoEditorProps) {
  const { editable = true } = props
  useLocale()
  const editor = useMemoEditorInstance({
    ...NODE_VIEWS,
    initialMarkdown: props.markdown,
    kept: props.kept,
    editable,
    extendedFormat: props.extendedFormat,
    additionalExtensions: createBlockEditorExtensions(props.additionalExtensions),
    onDocChanged: props.onDirty,
    onContentError: props.onContentError,
    onEditorReady: props.onEditorReady,
  })

  return (
    <div
      data-testid="block-editor"
      className={joinClassNames('block-editor-surface note-editor-shell', props.className)}
      style={{ '--suggestion-hint': JSON.stringify(blocksTypeToSearch()) } as CSSProperties}
    >
      <EditorContent editor={editor} role="presentation" className="block-memo-editor-content" />
      {editable && editor !== null && (
        <BlockEditorOverlays
          editor={editor}
          enableMobileToolbar={props.enableMobileToolbar}
          scrollContainer={props.scrollContainer}
        />
      )}
    </div>
  )
}

function BlockEditorOverlays({
  editor,
  enableMobileToolbar,
  scrollContainer = null,
}: BottomToolbarProps & { editor: Editor }) {
  const isNarrow = useIsMobile(NARROW_TOOLBAR_BREAKPOINT_PX)
  return (
    <>
      <MemoEmojiMenu editor={editor} />
      <SlashSuggestionMenu editor={editor} />
      {!isNarrow && <BlockFloatingToolbar editor={editor} />}
      {isNarrow && enableMobileToolbar && <BlockMobileToolbar editor={editor} scrollContainer={scrollContainer} />}
      <MemoLinkPopover editor={editor} />
      <MemoFormulaPopover editor={editor} />
      <TableExtendButtons editor={editor} />
      <TableHandles editor={editor} />
      <TableSelectionOverlay editor={editor} />
    </>
  )
}
