/*
 * Renders a toolbar fixed across the width of the window, placed at the height that the cursor
 * visibility hook reports. It shows either its main view or one that was opened from there. The
 * open view is held as state: a button of the main view sets it, and finishing the view or
 * changing the selection sets it back to null.
 */
import type { Editor } from '@tiptap/core'
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { blocksToolbar } from '#renderer/messages/block-editor'
import { useToolbarNavigation } from '../../overlays/editor-toolbar'
import { useEditorValue } from '../../use-editor-value'
import * as controls from '../commands/block-controls'
import { BlockActionsDropdown } from './block-menus'
import { ControlButton } from './control-views'
import { TOOLBAR_VIEWS, type ToolbarView, ToolbarViewContent } from './toolbar-views'
import { useCursorVisibility } from './use-cursor-visibility'

/**
 * Serves both as the minimum height of the bar and as the height reported to
 * `useCursorVisibility`, so that the two cannot drift apart.
 */
const HEIGHT_PX = 44

/** The open view of the toolbar; null for its main view. A view belongs to the selection for which it was opened. */
function useToolbarView(editor: Editor) {
  const [view, setView] = useState<ToolbarView | null>(null)
  useEffect(() => {
    const close = () => setView(null)
    editor.on('selectionUpdate', close)
    // `off` returns the editor, and `void` drops it because an effect's cleanup should return
    // nothing.
    return () => void editor.off('selectionUpdate', close)
  }, [editor])
  return [view, setView] as const
}

export function BlockMobileToolbar({ editor, scrollContainer }: { editor: Editor; scrollContainer: Element | null }) {
  const { bottom } = useCursorVisibility({ editor, overlayHeight: HEIGHT_PX, scrollContainer })
  const navigation = useToolbarNavigation(editor, true)
  const [view, setView] = useToolbarView(editor)

  // `bottom` is measured from the top of the window down to the lower edge of the bar, while the
  // CSS property counts from below. In a window 800 pixels high, a `bottom` of 500 gives 800 - 500
  // = 300, so the bar ends 500 pixels from the top. Rendering into the body keeps the clipping and
  // transforms of the editor's ancestors from affecting the fixed position.
  return createPortal(
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: the role comes with the navigation props
    <div
      {...navigation}
      aria-label={blocksToolbar()}
      data-editor-overlay=""
      data-testid="block-mobile-toolbar"
      className="fixed inset-x-0 z-overlay flex items-center gap-0.5 overflow-x-auto border-t border-border bg-popover px-2 py-1.5 [&_button]:size-8"
      style={{ minHeight: HEIGHT_PX, bottom: `calc(100% - ${bottom}px)` }}
    >
      {view === null ? (
        <MainView editor={editor} onViewChange={setView} />
      ) : (
        <ToolbarViewContent editor={editor} view={view} onDone={() => setView(null)} />
      )}
    </div>,
    document.body,
  )
}

function MainView({ editor, onViewChange }: { editor: Editor; onViewChange(view: ToolbarView): void }) {
  // A selection that is not empty counts as content too, even where the editor calls the document
  // empty.
  const hasContent = useEditorValue(editor, ({ isEmpty, state }) => !isEmpty || !state.selection.empty)
  // Controls with these props vanish when they cannot run. Those that get only `editor`, such as
  // the move buttons, stay in place and are disabled, so the ends of the bar keep their layout.
  const optional = { editor, hideWhenUnavailable: true }
  // The toolbar views double as controls: label, icon and availability come from the view, and
  // only `run` is replaced, so that a press opens the view.
  return (
    <>
      <div className="block-toolbar-group">
        <ControlButton editor={editor} control={controls.slashTrigger} />
        <BlockActionsDropdown editor={editor} />
      </div>
      {hasContent && (
        <>
          <div className="block-toolbar-group">
            <ControlButton {...optional} control={controls.bold} />
            <ControlButton {...optional} control={controls.italic} />
            <ControlButton {...optional} control={controls.strike} />
            <ControlButton {...optional} control={controls.code} />
          </div>
          <div className="block-toolbar-group">
            {TOOLBAR_VIEWS.map((view) => (
              <ControlButton key={view.label()} {...optional} control={{ ...view, run: () => onViewChange(view) }} />
            ))}
          </div>
          <div className="block-toolbar-group">
            <ControlButton {...optional} control={controls.downloadImage} />
            <ControlButton editor={editor} control={controls.emojiTrigger} />
          </div>
        </>
      )}
      <div className="ms-auto flex gap-0.5">
        <ControlButton editor={editor} control={controls.moveDown} />
        <ControlButton editor={editor} control={controls.moveUp} />
      </div>
    </>
  )
}
