import type { ReactNode } from 'react'
import { FolderIcon } from '#renderer/data/folders/folder-icon'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import {
  InterfaceIconAttachAdd,
  InterfaceIconMore,
  InterfaceIconTrash,
  InterfaceIconUndo,
} from '#renderer/icons/interface-icons'
import { attachmentAdd } from '#renderer/messages/attachments'
import { notesRestore, notesTrash } from '#renderer/messages/note-actions'
import * as m from '#renderer/messages/note-page'
import { sidebarTrash } from '#renderer/messages/sidebar'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { SurfaceHeader, SurfaceHeaderActions, SurfaceHeaderIconButton } from '#renderer/ui/surface-header'
import { RightPanelTrigger } from './note-side-panel'

interface NoteHeaderProps {
  leading: ReactNode
  folderId?: string | null
  folderName?: string | null
  isTrashed?: boolean
  hasPanel?: boolean
  onAddAttachment?(): void
  onDelete?(): void
  /** Given for a note in the trash. */
  onRestore?(): void
}

export function NoteHeader({
  leading,
  folderId,
  folderName,
  isTrashed = false,
  hasPanel = false,
  onAddAttachment,
  onDelete,
  onRestore,
}: NoteHeaderProps) {
  const place = isTrashed ? sidebarTrash() : folderName
  return (
    <SurfaceHeader className="ps-3">
      {leading}
      {place && (
        <span className="flex min-w-0 items-center gap-1.5 text-row text-muted-foreground">
          {isTrashed ? (
            <InterfaceIconTrash className="size-4 shrink-0" />
          ) : (
            <FolderIcon id={folderId ?? ''} className="shrink-0" />
          )}
          <span className="truncate">{place}</span>
        </span>
      )}
      <SurfaceHeaderActions>
        {onRestore && (
          <Button variant="secondary" onClick={onRestore}>
            <InterfaceIconUndo />
            {notesRestore()}
          </Button>
        )}
        {onAddAttachment && (
          <SurfaceHeaderIconButton
            aria-label={attachmentAdd()}
            data-tip={attachmentAdd()}
            onMouseDown={keepFocus}
            onClick={onAddAttachment}
          >
            <InterfaceIconAttachAdd />
          </SurfaceHeaderIconButton>
        )}
        {onDelete && (
          <DropdownMenu>
            <DropdownMenuTrigger render={<SurfaceHeaderIconButton aria-label={m.noteMenu()} />}>
              <InterfaceIconMore />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end" className="w-max">
              <DropdownMenuItem variant="destructive" onClick={onDelete}>
                <InterfaceIconTrash />
                {notesTrash()}
              </DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        )}
        {hasPanel && <RightPanelTrigger />}
      </SurfaceHeaderActions>
    </SurfaceHeader>
  )
}
