/*
 * Shows a formatting toolbar next to the current selection. The selection is read from the editor
 * and becomes null when the interface state, the focus, a held press or a dismissal speaks against
 * showing it. What is left is turned into an anchor for the toolbar, and a null anchor stands for
 * nothing to show. The buttons decide for themselves whether they are available.
 */
import type { Editor, EditorEvents } from '@tiptap/core'
import { NodeSelection, type Selection } from '@tiptap/pm/state'
import { useEffect, useMemo, useState } from 'react'
import { editorFormatting } from '#renderer/messages/editor'
import { EditorToolbar, useToolbarFocus } from '../../overlays/editor-toolbar'
import { usePrimaryPressHeld } from '../../overlays/memo-bubble-toolbar'
import { createRangeAnchor } from '../../overlays/use-anchored-popup-placement'
import { useEditorValue } from '../../use-editor-value'
import * as controls from '../commands/block-controls'
import { TurnIntoDropdown } from './block-menus'
import { ControlButton } from './control-views'
import { ImageLayoutButtons } from './image-layout-buttons'
import { isSelectionValid } from './is-selection-valid'

/**
 * Returns the state's own selection object, not a copy, so the anchor's memo can compare it by
 * identity.
 */
function toolbarSelection({ state, storage }: Editor): Selection | null {
  const { lockDragHandle, aiGenerationActive, commentInputVisible } = storage.memoEditorUiState
  const isHidden = lockDragHandle || aiGenerationActive || commentInputVisible
  return !isHidden && isSelectionValid(state) ? state.selection : null
}

/** The meta "hideFloatingToolbar" dismisses the toolbar of a selected node until the next selection or press. */
function useToolbarDismissed(editor: Editor): boolean {
  const [dismissed, setDismissed] = useState(false)
  useEffect(() => {
    const { dom } = editor.view
    const restore = () => setDismissed(false)
    function follow({ transaction }: EditorEvents['transaction']): void {
      // The meta is tested first, because a transaction that carries it may also set the
      // selection, and the second branch would then bring the toolbar straight back. For a
      // selection that is not a node the meta dismisses nothing.
      if (transaction.getMeta('hideFloatingToolbar')) setDismissed(transaction.selection instanceof NodeSelection)
      else if (transaction.selectionSet) restore()
    }
    editor.on('transaction', follow)
    // Listening in the capture phase lets this run even if a handler deeper in the editor stops
    // the event. A press on the node that is already selected may not change the selection, so the
    // transaction listener alone would not be enough.
    dom.addEventListener('pointerdown', restore, true)
    return () => {
      editor.off('transaction', follow)
      dom.removeEventListener('pointerdown', restore, true)
    }
  }, [editor])
  return dismissed
}

function createSelectionAnchor(editor: Editor, selection: Selection) {
  // A selected node has an element of its own to anchor to. Any other selection, or a node without
  // an element, falls back to the range.
  const element = selection instanceof NodeSelection ? editor.view.nodeDOM(selection.from) : null
  if (!(element instanceof Element)) return createRangeAnchor(editor, selection)
  // The node's element can be larger than the figure in it, so the figure is preferred where there
  // is one.
  return element.querySelector('figure') ?? element
}

export function BlockFloatingToolbar({ editor }: { editor: Editor }) {
  const selection = useEditorValue(editor, toolbarSelection)
  const focused = useToolbarFocus(editor)
  const held = usePrimaryPressHeld()
  const dismissed = useToolbarDismissed(editor)
  // While text is being selected with the press held, this is null; on release it becomes the
  // selection, provided the focus is still there.
  const shown = focused && !held && !dismissed ? selection : null
  // The anchor is made anew only for another selection or editor, not on each render.
  const anchor = useMemo(() => shown && createSelectionAnchor(editor, shown), [editor, shown])
  const button = { editor, hideWhenUnavailable: true }

  return (
    <EditorToolbar
      editor={editor}
      anchor={anchor}
      placement="top"
      testId="block-floating-toolbar"
      label={editorFormatting()}
    >
      <div className="block-toolbar-group">
        <TurnIntoDropdown editor={editor} />
      </div>
      <div className="block-toolbar-group">
        <ControlButton {...button} control={controls.bold} />
        <ControlButton {...button} control={controls.italic} />
        <ControlButton {...button} control={controls.underline} />
        <ControlButton {...button} control={controls.strike} />
        <ControlButton {...button} control={controls.code} />
      </div>
      <ImageLayoutButtons {...button} />
      <div className="block-toolbar-group">
        <ControlButton {...button} control={controls.downloadImage} />
        <ControlButton {...button} control={controls.link} testId="block-toolbar-link" />
      </div>
      <div className="block-toolbar-group">
        <ControlButton {...button} control={controls.outdent} />
        <ControlButton {...button} control={controls.indent} />
      </div>
    </EditorToolbar>
  )
}
