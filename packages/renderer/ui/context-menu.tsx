import { ContextMenu as BaseContextMenu } from '@base-ui/react/context-menu'
import { ControlIconChevronRight } from '#renderer/icons/control-icons'
import { MENU_ITEM, type MenuItemProps, type MenuSubTriggerProps } from './dropdown-menu'
import { joinClassNames } from './join-class-names'
import { MENU_RULE, MENU_SURFACE, POPUP_MOTION } from './popup-look'
import type { PrimitiveProps } from './primitive-props'

export const ContextMenu = BaseContextMenu.Root
export const ContextMenuSub = BaseContextMenu.SubmenuRoot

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
  portalContainer?: BaseContextMenu.Portal.Props['container']
}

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

export function ContextMenuItem({ inset, variant = 'default', className, ...props }: MenuItemProps) {
  return (
    <BaseContextMenu.Item
      data-slot="context-menu-item"
      data-inset={inset || undefined}
      data-variant={variant}
      className={joinClassNames(MENU_ITEM, className)}
      {...props}
    />
  )
}

export function ContextMenuSubTrigger({ inset, className, children, ...props }: MenuSubTriggerProps) {
  return (
    <BaseContextMenu.SubmenuTrigger
      data-slot="context-menu-sub-trigger"
      data-inset={inset || undefined}
      className={joinClassNames(MENU_ITEM, 'data-popup-open:bg-accent', className)}
      {...props}
    >
      {children}
      <ControlIconChevronRight className="ms-auto" />
    </BaseContextMenu.SubmenuTrigger>
  )
}

export function ContextMenuSeparator({ className, ...props }: PrimitiveProps<typeof BaseContextMenu.Separator>) {
  return (
    <BaseContextMenu.Separator
      data-slot="context-menu-separator"
      className={joinClassNames(MENU_RULE, className)}
      {...props}
    />
  )
}
