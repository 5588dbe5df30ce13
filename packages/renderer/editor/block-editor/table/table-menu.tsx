/*
 * Shows the given sections of controls in a dropdown next to an anchor, with separators between
 * them. The parent owns its lifetime: a request to close moves the focus to the editor and calls
 * `onClose`, and the parent then has to unmount it.
 */
import type { Editor } from '@tiptap/core'
import { Fragment, useEffect } from 'react'
import { DropdownMenu, DropdownMenuGroup, DropdownMenuSeparator } from '#renderer/ui/dropdown-menu'
import type { EditorControl } from '../commands/editor-control'
import { BlockEditorMenuContent, ControlMenuItem } from '../toolbars/control-views'

interface TableMenuProps {
  editor: Editor
  anchor: Element
  label: string
  /**
   * The label of a section's first control is its React key, so these labels must differ between
   * sections.
   */
  sections: readonly (readonly EditorControl[])[]
  onClose(): void
}

/** Open for as long as it is mounted, and for that long the table handles stay where they are. */
export function TableMenu({ editor, anchor, label, sections, onClose }: TableMenuProps) {
  useEffect(() => {
    editor.commands.freezeHandles()
    // The editor may be destroyed before the menu unmounts, and then no command is sent to it.
    return () => void (editor.isDestroyed || editor.commands.unfreezeHandles())
  }, [editor])

  function close(): void {
    // A memo that loses the focus stops being edited.
    editor.view.focus()
    onClose()
  }

  // `open` is constant, so the dropdown cannot close by itself; `onOpenChange` only passes the
  // request on.
  return (
    <DropdownMenu open modal={false} onOpenChange={close}>
      <BlockEditorMenuContent anchor={anchor} aria-label={label} className="min-w-60">
        {sections.map((controls, index) => (
          <Fragment key={controls[0]?.label()}>
            {index > 0 && <DropdownMenuSeparator />}
            <DropdownMenuGroup>
              {controls.map((control) => (
                <ControlMenuItem key={control.label()} editor={editor} control={control} />
              ))}
            </DropdownMenuGroup>
          </Fragment>
        ))}
      </BlockEditorMenuContent>
    </DropdownMenu>
  )
}
