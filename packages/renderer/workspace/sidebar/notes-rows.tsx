import { useLocation } from '@tanstack/react-router'
import { type ReactNode, useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { interfaceIcon } from '#renderer/icons/interface-icon'
import { InterfaceIconInbox, InterfaceIconMore, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import { box, stroke } from '#renderer/icons/pen'
import * as m from '#renderer/messages/sidebar'
import { UNFILED_DROP_ID, useNoteDropTarget } from '#renderer/notes/boards/drag/note-drop-target'
import { exitMultiSelect } from '#renderer/notes/boards/multi-select'
import { useWorkspaceLayout } from '#renderer/shell/columns/workspace-layout'
import { isFlagSet } from '#renderer/shell/route-targets'
import { ROW_MENU_BUTTON } from '#renderer/shell/sidebar-rows/sidebar-look'
import { SidebarFolderRow, SidebarNavItem } from '#renderer/shell/sidebar-rows/sidebar-rows'
import {
  DeferredDropdownMenu,
  DeferredDropdownMenuContent,
  DeferredDropdownMenuTrigger,
} from '#renderer/ui/deferred-dropdown-menu'
import { DropdownMenuItem } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { NOTES_DESTINATION } from './destinations'
import { NotesViewOptions } from './notes-view-options'
import { hasNotesFilter, useNotesDestinationClick } from './use-notes-destination-click'

const EmptyTrashDialog = lazyPiece(
  async () => (await import('#renderer/notes/boards/actions/empty-trash-dialog')).EmptyTrashDialog,
)

const ArchiveIcon = interfaceIcon(() =>
  stroke(
    `${box(2.75, 3.25, 12.5, 3.5, 1)}M3.75 6.75v6.5a1.5 1.5 0 0 0 1.5 1.5h7.5a1.5 1.5 0 0 0 1.5-1.5v-6.5M7.5 9.75h3`,
  ),
)

interface RowProps {
  onItemClick(): void
}

/** All notes, and the three folders that every account has. */
export function NotesRows({ onItemClick }: RowProps) {
  return (
    <>
      <NotesHeaderRow onItemClick={onItemClick} />
      <SystemFolderRow filter="unfiled" label={m.sidebarUnfiled()} icon={<InterfaceIconInbox />} {...{ onItemClick }} />
      <SystemFolderRow filter="archived" label={m.sidebarArchived()} icon={<ArchiveIcon />} {...{ onItemClick }} />
      <SystemFolderRow
        filter="deleted"
        label={m.sidebarTrash()}
        icon={<InterfaceIconTrash />}
        trailing={<EmptyTrashMenu />}
        onItemClick={onItemClick}
      />
    </>
  )
}

function NotesHeaderRow({ onItemClick }: RowProps) {
  const { id, Icon, label, isActive } = NOTES_DESTINATION
  const active = useLocation({ select: (location) => isActive(location) && !hasNotesFilter(location.search) })
  const showAllNotes = useNotesDestinationClick(onItemClick)
  return (
    <div className="group/row relative">
      <SidebarNavItem
        motionId={id}
        Icon={Icon}
        label={label()}
        active={active}
        className="pr-8"
        onClick={showAllNotes}
      />
      <DeferredDropdownMenu>
        <DeferredDropdownMenuTrigger
          aria-label={m.sidebarMoreOptionsOf({ name: label() })}
          className={joinClassNames(ROW_MENU_BUTTON, active && 'opacity-100')}
        >
          <InterfaceIconMore />
        </DeferredDropdownMenuTrigger>
        <DeferredDropdownMenuContent side="right" sideOffset={6} className="min-w-58">
          <NotesViewOptions />
        </DeferredDropdownMenuContent>
      </DeferredDropdownMenu>
    </div>
  )
}

interface SystemFolderRowProps extends RowProps {
  filter: 'unfiled' | 'archived' | 'deleted'
  label: string
  icon: ReactNode
  trailing?: ReactNode
}

function SystemFolderRow({ filter, label, icon, trailing, onItemClick }: SystemFolderRowProps) {
  const workspace = useWorkspaceLayout()
  const dropTarget = useNoteDropTarget(filter === 'unfiled' ? UNFILED_DROP_ID : undefined)
  const isActive = useLocation({
    select: ({ pathname, search }: { pathname: string; search: Record<string, unknown> }) =>
      NOTES_DESTINATION.isActive({ pathname }) && isFlagSet(search[filter]),
  })
  return (
    <div className="group/row relative">
      <SidebarFolderRow
        to={NOTES_DESTINATION.to}
        search={{ [filter]: true }}
        label={label}
        icon={icon}
        isActive={isActive}
        {...dropTarget}
        className={trailing ? 'pr-8' : undefined}
        onClick={() => {
          workspace?.evictColumnPreview()
          exitMultiSelect()
          onItemClick()
        }}
      />
      {trailing}
    </div>
  )
}

function EmptyTrashMenu() {
  // Undefined until the menu is first opened, which loads the dialog.
  const [isConfirming, setIsConfirming] = useState<boolean>()
  return (
    <>
      <DeferredDropdownMenu onOpenChange={() => setIsConfirming((current) => current ?? false)}>
        <DeferredDropdownMenuTrigger
          aria-label={m.sidebarMoreOptionsOf({ name: m.sidebarTrash() })}
          className={ROW_MENU_BUTTON}
        >
          <InterfaceIconMore />
        </DeferredDropdownMenuTrigger>
        <DeferredDropdownMenuContent align="end" className="min-w-40">
          <DropdownMenuItem variant="destructive" onClick={() => setIsConfirming(true)}>
            <InterfaceIconTrash />
            {m.sidebarEmptyTrash()}
          </DropdownMenuItem>
        </DeferredDropdownMenuContent>
      </DeferredDropdownMenu>
      {isConfirming !== undefined && <EmptyTrashDialog open={isConfirming} onOpenChange={setIsConfirming} />}
    </>
  )
}
