/*
 * Provides two dropdowns for the block toolbars: one that changes the type of the block, and one
 * with further actions that offers the same list of types as a submenu. Both share a wrapper that
 * decides where the focus goes on closing. The work itself is left to the control items, which run
 * their command and disable themselves when it is not available.
 */
import type { Editor } from '@tiptap/core'
import type { ReactNode } from 'react'
import { blocksMoreActions } from '#renderer/messages/block-editor'
import { editorTurnInto } from '#renderer/messages/editor'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { ChevronDownGlyph } from '../../editor-glyphs'
import { blockTypeLabel } from '../../memo-format'
import { useEditorValue } from '../../use-editor-value'
import { MoreGlyph, TurnIntoGlyph } from '../block-glyphs'
import * as controls from '../commands/block-controls'
import { canTurnInto, TURN_INTO_CONTROLS } from '../commands/turn-into'
import { BlockEditorMenuContent, ControlMenuItem } from './control-views'

/** Not modal: a press on the backdrop would take the focus from the memo and end its editing. */
function ToolbarMenu({ editor, children }: { editor: Editor; children: ReactNode }) {
  // Closing with Escape or by choosing an item puts the focus back in the editor. After a press
  // outside it is left alone, since that press decides where the focus goes and pulling it back
  // would undo the user's choice. Opening does nothing here.
  return (
    <DropdownMenu
      modal={false}
      onOpenChange={(open, { reason }) => !open && reason !== 'outside-press' && editor.view.focus()}
    >
      {children}
    </DropdownMenu>
  )
}

/**
 * Has no panel of its own, so that a dropdown and a submenu can both wrap it. The control labels
 * are the React keys and must differ from each other.
 */
function TurnIntoMenuContent({ editor }: { editor: Editor }) {
  return (
    <DropdownMenuGroup>
      <DropdownMenuLabel>{editorTurnInto()}</DropdownMenuLabel>
      {TURN_INTO_CONTROLS.map((control) => (
        <ControlMenuItem key={control.label()} editor={editor} control={control} />
      ))}
    </DropdownMenuGroup>
  )
}

export function TurnIntoDropdown({ editor }: { editor: Editor }) {
  // Both values are read before the early return, because React needs the same hooks in the same
  // order on each render.
  const available = useEditorValue(editor, canTurnInto)
  const current = useEditorValue(editor, blockTypeLabel)
  if (!available) return null
  // The button shows only the current type, so the accessible name puts the action in front of it.
  // A `tabIndex` of -1 keeps the trigger out of the Tab order.
  return (
    <ToolbarMenu editor={editor}>
      <DropdownMenuTrigger
        render={<Button variant="ghost" className="text-row font-normal" />}
        tabIndex={-1}
        data-testid="block-toolbar-turn-into"
        data-editor-allows-pointer-default=""
        title={editorTurnInto()}
        aria-label={`${editorTurnInto()}, ${current}`}
      >
        {current}
        <ChevronDownGlyph className="size-3" />
      </DropdownMenuTrigger>
      <BlockEditorMenuContent sideOffset={8}>
        <TurnIntoMenuContent editor={editor} />
      </BlockEditorMenuContent>
    </ToolbarMenu>
  )
}

/**
 * Unlike the dropdown above, this one does not disappear when the block cannot change its type. It
 * also holds actions that have nothing to do with the type, and the items that cannot run are
 * disabled one by one.
 */
export function BlockActionsDropdown({ editor }: { editor: Editor }) {
  const current = useEditorValue(editor, blockTypeLabel)
  // The panel opens upwards, which suits the bottom toolbar that uses it. The submenu needs the
  // same kind of panel as its parent, as its content is a panel of its own and must also count as
  // part of the editor when it has the focus.
  return (
    <ToolbarMenu editor={editor}>
      <DropdownMenuTrigger
        render={<Button variant="ghost" size="icon" />}
        tabIndex={-1}
        data-editor-allows-pointer-default=""
        aria-label={blocksMoreActions()}
      >
        <MoreGlyph className="size-4" />
      </DropdownMenuTrigger>
      <BlockEditorMenuContent side="top" sideOffset={12}>
        <DropdownMenuGroup>
          <DropdownMenuLabel>{current}</DropdownMenuLabel>
          <DropdownMenuSub>
            <DropdownMenuSubTrigger>
              <TurnIntoGlyph className="size-4" />
              {editorTurnInto()}
            </DropdownMenuSubTrigger>
            <BlockEditorMenuContent side="right" sideOffset={0}>
              <TurnIntoMenuContent editor={editor} />
            </BlockEditorMenuContent>
          </DropdownMenuSub>
          <ControlMenuItem editor={editor} control={controls.resetFormatting} />
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <ControlMenuItem editor={editor} control={controls.duplicate} />
        <ControlMenuItem editor={editor} control={controls.copy} />
        <DropdownMenuSeparator />
        <ControlMenuItem editor={editor} control={controls.remove} />
      </BlockEditorMenuContent>
    </ToolbarMenu>
  )
}
