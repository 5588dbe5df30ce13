import type { Editor } from '@tiptap/core'
import { type ComponentType, type KeyboardEvent, useState } from 'react'
import { blocksImage } from '#renderer/messages/block-editor'
import { uiBack } from '#renderer/messages/ui'
import { ImageGlyph } from '../../editor-glyphs'
import { ToolbarIconButton, ToolbarSeparator } from '../../overlays/editor-toolbar'
import { LinkForm, startLinkSession } from '../../overlays/memo-link-popover'
import { ArrowLeftGlyph } from '../block-glyphs'
import * as controls from '../commands/block-controls'
import type { EditorControl } from '../commands/editor-control'
import { ImageLayoutButtons } from './image-layout-buttons'

interface ToolbarViewProps {
  editor: Editor
  /** Leads back to the main view. */
  onDone(): void
}

/** Takes the place of the bottom toolbar's buttons while it is open. */
export interface ToolbarView extends Omit<EditorControl, 'run'> {
  readonly Content: ComponentType<ToolbarViewProps>
}

export const TOOLBAR_VIEWS: readonly ToolbarView[] = [
  { ...controls.link, Content: LinkView },
  { label: blocksImage, Icon: ImageGlyph, canRun: controls.caption.canRun, Content: ImageLayoutButtons },
]

/** The on-screen keyboard would cover a popover beside the text. */
function LinkView({ editor, onDone }: ToolbarViewProps) {
  const [session] = useState(() => startLinkSession(editor, true))

  function leave(): void {
    editor.view.focus()
    onDone()
  }

  function leaveOnEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return
    event.stopPropagation()
    leave()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the form
    <div data-editor-allows-pointer-default="" className="min-w-0 flex-1" onKeyDown={leaveOnEscape}>
      {session && <LinkForm editor={editor} session={session} onDone={leave} />}
    </div>
  )
}

export function ToolbarViewContent({ editor, view, onDone }: ToolbarViewProps & { view: ToolbarView }) {
  return (
    <>
      <ToolbarIconButton
        testId="block-toolbar-back"
        title={uiBack()}
        className="w-auto! px-2 [&_svg]:size-4!"
        onClick={onDone}
      >
        <ArrowLeftGlyph />
        <view.Icon />
      </ToolbarIconButton>
      <ToolbarSeparator />
      <view.Content editor={editor} onDone={onDone} />
    </>
  )
}
