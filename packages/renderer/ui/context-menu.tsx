/*
 * Dresses the Base UI context menu in the shared menu surface and motion. Its rows, submenu
 * triggers and separators are those of the dropdown menu under other slot names, so a change to
 * them there shows up in both kinds of menu. A submenu is opened inside ContextMenuSub and reuses
 * the popup of the main menu.
 */
import { ContextMenu as BaseContextMenu } from '@base-ui/react/context-menu'
import type { ComponentProps } from 'react'
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSubTrigger,
  type MenuItemProps,
  type MenuSubTriggerProps,
} from './dropdown-menu'
import { joinClassNames } from './join-class-names'
import { MENU_SURFACE, POPUP_MOTION } from './popup-look'
import type { PrimitiveProps } from './primitive-props'

export const ContextMenu = BaseContextMenu.Root
export const ContextMenuSub = BaseContextMenu.SubmenuRoot

/**
 * Keeps the press that opens the menu from selecting the text beneath it.
 */
export function ContextMenuTrigger({ className, ...props }: PrimitiveProps<typeof BaseContextMenu.Trigger>) {
  return (
    <BaseContextMenu.Trigger
      data-slot="context-menu-trigger"
      className={joinClassNames('select-none', className)}
      {...props}
    />
  )
}

type PositionProps = Pick<BaseContextMenu.Positioner.Props, 'align' | 'alignOffset' | 'side' | 'sideOffset'>

interface ContextMenuContentProps extends PrimitiveProps<typeof BaseContextMenu.Popup>, PositionProps {
  /**
   * The element that the popup is mounted in; without one, Base UI uses the body of the page.
   */
  portalContainer?: BaseContextMenu.Portal.Props['container']
}

/**
 * For the main menu the anchor is the point of the click, for a submenu it is the row that opens
 * it. The defaults put the popup to the right of that, moved by 4 pixels along its side.
 */
export function ContextMenuContent({
  align = 'start',
  alignOffset = 4,
  side = 'right',
  sideOffset = 0,
  portalContainer,
  className,
  ...props
}: ContextMenuContentProps) {
  return (
    <BaseContextMenu.Portal container={portalContainer}>
      <BaseContextMenu.Positioner
        className="isolate z-overlay outline-none"
        {...{ align, alignOffset, side, sideOffset }}
      >
        <BaseContextMenu.Popup
          data-slot="context-menu-content"
          className={joinClassNames(MENU_SURFACE, POPUP_MOTION, 'max-w-80 min-w-32', className)}
          {...props}
        />
      </BaseContextMenu.Positioner>
    </BaseContextMenu.Portal>
  )
}

/**
 * The slot name and side travel as ordinary props and win over the defaults of ContextMenuContent.
 * They stand before the spread, so a caller can still replace them, and alignment and offsets fall
 * back to the defaults there.
 */
export function ContextMenuSubContent({ className, ...props }: ContextMenuContentProps) {
  return (
    <ContextMenuContent
      data-slot="context-menu-sub-content"
      side="right"
      className={joinClassNames('shadow-dialog', className)}
      {...props}
    />
  )
}

export function ContextMenuItem(props: MenuItemProps) {
  return <DropdownMenuItem data-slot="context-menu-item" {...props} />
}

export function ContextMenuSubTrigger(props: MenuSubTriggerProps) {
  return <DropdownMenuSubTrigger data-slot="context-menu-sub-trigger" {...props} />
}

export function ContextMenuSeparator(props: ComponentProps<typeof DropdownMenuSeparator>) {
  return <DropdownMenuSeparator data-slot="context-menu-separator" {...props} />
}
