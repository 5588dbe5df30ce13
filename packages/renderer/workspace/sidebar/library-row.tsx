import { type ComponentType, type MouseEvent, type ReactNode, useRef } from 'react'
import { InterfaceIconMore } from '#renderer/icons/interface-icons'
import { libraryRowOptions } from '#renderer/messages/library'
import { ROW_MENU_BUTTON } from '#renderer/shell/sidebar-rows/sidebar-look'
import { SidebarFolderRow, type SidebarFolderRowProps } from '#renderer/shell/sidebar-rows/sidebar-rows'
import {
  DeferredDropdownMenu,
  DeferredDropdownMenuContent,
  DeferredDropdownMenuTrigger,
} from '#renderer/ui/deferred-dropdown-menu'

interface LibraryRowProps extends SidebarFolderRowProps {
  Row?: ComponentType<SidebarFolderRowProps>
  menu: ReactNode
}

/** A row with a menu, which opens from the button at its end or by a secondary click. */
export function LibraryRow({ Row = SidebarFolderRow, menu, ...row }: LibraryRowProps) {
  const trigger = useRef<HTMLButtonElement>(null)

  function openMenu(event: MouseEvent): void {
    event.preventDefault()
    trigger.current?.click()
  }

  return (
    <div className="group/row relative">
      <Row
        {...row}
        className="select-none group-hover/row:pr-8 group-has-focus-visible/row:pr-8 group-has-aria-expanded/row:pr-8 pointer-coarse:pr-8"
        onContextMenu={openMenu}
      />
      <DeferredDropdownMenu>
        <DeferredDropdownMenuTrigger
          ref={trigger}
          aria-label={libraryRowOptions({ name: row.label })}
          className={ROW_MENU_BUTTON}
        >
          <InterfaceIconMore />
        </DeferredDropdownMenuTrigger>
        <DeferredDropdownMenuContent side="right" sideOffset={6} className="w-max min-w-40">
          {menu}
        </DeferredDropdownMenuContent>
      </DeferredDropdownMenu>
    </div>
  )
}
