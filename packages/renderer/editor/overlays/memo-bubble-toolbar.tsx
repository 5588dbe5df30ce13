import type { Editor } from '@tiptap/core'
import { AllSelection, type Selection, TextSelection } from '@tiptap/pm/state'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import * as m from '#renderer/messages/editor'
import { BoldGlyph, InlineCodeGlyph, ItalicGlyph, LinkGlyph, StrikeGlyph } from '../editor-glyphs'
import { isInsideEditorOverlay } from '../editor-overlay'
import { useEditorValue } from '../use-editor-value'
import { EditorToolbar, ToolbarIconButton, ToolbarSeparator, useToolbarFocus } from './editor-toolbar'
import { MemoTurnIntoMenu } from './memo-turn-into-menu'
import { createRangeAnchor } from './use-anchored-popup-placement'

const MARK_ITEMS = [
  { id: 'bold', label: m.editorBold, Icon: BoldGlyph },
  { id: 'italic', label: m.editorItalic, Icon: ItalicGlyph },
  { id: 'strike', label: m.editorStrike, Icon: StrikeGlyph },
  { id: 'code', label: m.editorInlineCode, Icon: InlineCodeGlyph },
]

function formattableSelection(editor: Editor): Selection | null {
  const { selection, doc } = editor.state
  if (selection.empty || !(selection instanceof TextSelection || selection instanceof AllSelection)) return null
  const isCode = selection.$from.parent.type.spec.code && selection.$from.sameParent(selection.$to)
  return isCode || doc.textBetween(selection.from, selection.to) === '' ? null : selection
}

/** Whether the primary button is down after a press outside the overlays, as while words are selected or moved. */
export function usePrimaryPressHeld(): boolean {
  const [held, setHeld] = useState(false)
  useEffect(() => {
    const listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    window.addEventListener(
      'pointerdown',
      ({ button, target }) => setHeld(button === 0 && !isInsideEditorOverlay(target)),
      options,
    )
    for (const type of ['pointerup', 'dragend', 'drop']) window.addEventListener(type, () => setHeld(false), options)
    // A mouse is cancelled when it begins to move the words. The toolbar would be in the way.
    window.addEventListener('pointercancel', ({ pointerType }) => setHeld(pointerType === 'mouse'), options)
    return () => listening.abort()
  }, [])
  return held
}

export function MemoBubbleToolbar({ editor }: { editor: Editor }) {
  const selection = useEditorValue(editor, formattableSelection)
  const focused = useToolbarFocus(editor)
  const held = usePrimaryPressHeld()
  const anchor = useMemo(
    () => (selection !== null && focused && !held ? createRangeAnchor(editor, selection) : null),
    [editor, selection, focused, held],
  )

  return (
    <EditorToolbar editor={editor} anchor={anchor} placement="top" testId="bubble-toolbar" label={m.editorFormatting()}>
      <MemoTurnIntoMenu editor={editor} />
      <ToolbarSeparator />
      {MARK_ITEMS.map(({ id, label, Icon }) => (
        <MarkButton key={id} editor={editor} mark={id} title={label()} onClick={() => editor.commands.toggleMark(id)}>
          <Icon />
        </MarkButton>
      ))}
      <ToolbarSeparator />
      <MarkButton
        editor={editor}
        mark="link"
        title={m.editorLink()}
        onClick={() => editor.commands.requestLinkPopoverOpen()}
      >
        <LinkGlyph />
      </MarkButton>
    </EditorToolbar>
  )
}

function MarkButton({
  editor,
  mark,
  ...props
}: {
  editor: Editor
  mark: string
  title: string
  onClick(): void
  children: ReactNode
}) {
  const active = useEditorValue(editor, () => editor.isActive(mark))
  return (
    <ToolbarIconButton
      testId={`bubble-${mark}`}
      data-mark={mark}
      aria-pressed={active}
      data-active={active || undefined}
      {...props}
    />
  )
}
