import { Menu } from '@base-ui/react/menu'
import type { ReactNode } from 'react'
import { ControlIconCheck, ControlIconChevronRight } from '#renderer/icons/control-icons'
import { joinClassNames } from './join-class-names'
import { MENU_HEADING, MENU_ROW, MENU_RULE, MENU_SURFACE, POPUP_MOTION } from './popup-look'
import type { PrimitiveProps } from './primitive-props'

export const DropdownMenu = Menu.Root
export const DropdownMenuSub = Menu.SubmenuRoot

export function DropdownMenuTrigger({ onKeyDown, ...props }: PrimitiveProps<typeof Menu.Trigger>) {
  return (
    <Menu.Trigger
      data-slot="dropdown-menu-trigger"
      onKeyDown={(event) => {
        onKeyDown?.(event)
        // In a list, the arrow keys lead on to the next row instead of opening the menu.
        if (event.defaultPrevented) event.preventBaseUIHandler()
      }}
      {...props}
    />
  )
}

type PositionProps = Pick<Menu.Positioner.Props, 'align' | 'alignOffset' | 'side' | 'sideOffset' | 'anchor'>

export interface DropdownMenuContentProps extends PrimitiveProps<typeof Menu.Popup>, PositionProps {
  portalContainer?: Menu.Portal.Props['container']
}

// Turn to the other side, move along the anchor's edge, and where neither side has room, go beside the anchor.
const COLLISION_AVOIDANCE = { side: 'flip', align: 'shift', fallbackAxisSide: 'end' } as const

export function DropdownMenuContent({
  align = 'start',
  alignOffset = 0,
  side = 'bottom',
  sideOffset = 4,
  anchor,
  portalContainer,
  className,
  ...props
}: DropdownMenuContentProps) {
  return (
    <Menu.Portal container={portalContainer}>
      <Menu.Positioner
        className="isolate z-overlay outline-none"
        collisionAvoidance={COLLISION_AVOIDANCE}
        {...{ align, alignOffset, side, sideOffset, anchor }}
      >
        <Menu.Popup
          data-slot="dropdown-menu-content"
          className={joinClassNames(
            MENU_SURFACE,
            POPUP_MOTION,
            'max-w-80 min-w-[max(8rem,min(20rem,var(--anchor-width)))]',
            className,
          )}
          {...props}
        />
      </Menu.Positioner>
    </Menu.Portal>
  )
}

export function DropdownMenuSubContent({ className, ...props }: DropdownMenuContentProps) {
  return (
    <DropdownMenuContent
      data-slot="dropdown-menu-sub-content"
      align="start"
      alignOffset={-3}
      side="right"
      sideOffset={0}
      className={joinClassNames('min-w-32', className)}
      {...props}
    />
  )
}

export function DropdownMenuGroup(props: PrimitiveProps<typeof Menu.Group>) {
  return <Menu.Group data-slot="dropdown-menu-group" {...props} />
}

interface Insettable {
  /** Aligns the row with others that begin with an icon. */
  inset?: boolean
}

export function DropdownMenuLabel({ inset, className, ...props }: PrimitiveProps<typeof Menu.GroupLabel> & Insettable) {
  return (
    <Menu.GroupLabel
      data-slot="dropdown-menu-label"
      data-inset={inset || undefined}
      className={joinClassNames(MENU_HEADING, 'data-inset:ps-8', className)}
      {...props}
    />
  )
}

type MenuItemVariant = 'default' | 'destructive'

const MENU_ITEM = joinClassNames(
  MENU_ROW,
  'data-inset:ps-8 data-[variant=destructive]:text-destructive data-[variant=destructive]:[&_svg]:text-destructive',
  'data-[variant=destructive]:data-highlighted:bg-destructive-tint/10 dark:data-[variant=destructive]:data-highlighted:bg-destructive-tint/20',
)

export interface MenuItemProps extends PrimitiveProps<typeof Menu.Item>, Insettable {
  variant?: MenuItemVariant
}

export function DropdownMenuItem({ inset, variant = 'default', className, ...props }: MenuItemProps) {
  return (
    <Menu.Item
      data-slot="dropdown-menu-item"
      data-inset={inset || undefined}
      data-variant={variant}
      className={joinClassNames(MENU_ITEM, className)}
      {...props}
    />
  )
}

export type MenuSubTriggerProps = PrimitiveProps<typeof Menu.SubmenuTrigger> & Insettable

export function DropdownMenuSubTrigger({ inset, className, children, ...props }: MenuSubTriggerProps) {
  return (
    <Menu.SubmenuTrigger
      data-slot="dropdown-menu-sub-trigger"
      data-inset={inset || undefined}
      className={joinClassNames(MENU_ITEM, 'data-popup-open:bg-accent', className)}
      {...props}
    >
      {children}
      <ControlIconChevronRight className="ms-auto" />
    </Menu.SubmenuTrigger>
  )
}

const MARKED_ITEM = joinClassNames(MENU_ROW, 'pe-8')

/** The place at the end of a row where the mark of a chosen item appears. */
function ItemMark({ children }: { children: ReactNode }) {
  return <span className="pointer-events-none absolute end-2 flex items-center">{children}</span>
}

export function DropdownMenuCheckboxItem({ className, children, ...props }: PrimitiveProps<typeof Menu.CheckboxItem>) {
  return (
    <Menu.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      className={joinClassNames(MARKED_ITEM, className)}
      {...props}
    >
      {children}
      <ItemMark>
        <Menu.CheckboxItemIndicator data-slot="dropdown-menu-checkbox-item-indicator">
          <ControlIconCheck className="size-3.5 text-foreground!" />
        </Menu.CheckboxItemIndicator>
      </ItemMark>
    </Menu.CheckboxItem>
  )
}

export function DropdownMenuRadioGroup(props: PrimitiveProps<typeof Menu.RadioGroup>) {
  return <Menu.RadioGroup data-slot="dropdown-menu-radio-group" {...props} />
}

export function DropdownMenuRadioItem({ className, children, ...props }: PrimitiveProps<typeof Menu.RadioItem>) {
  return (
    <Menu.RadioItem data-slot="dropdown-menu-radio-item" className={joinClassNames(MARKED_ITEM, className)} {...props}>
      {children}
      <ItemMark>
        <Menu.RadioItemIndicator data-slot="dropdown-menu-radio-item-indicator">
          <ControlIconCheck className="size-3.5 text-foreground!" />
        </Menu.RadioItemIndicator>
      </ItemMark>
    </Menu.RadioItem>
  )
}

export function DropdownMenuSeparator({ className, ...props }: PrimitiveProps<typeof Menu.Separator>) {
  return (
    <Menu.Separator data-slot="dropdown-menu-separator" className={joinClassNames(MENU_RULE, className)} {...props} />
  )
}
