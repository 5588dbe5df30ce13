import { Select as BaseSelect } from '@base-ui/react/select'
import type { ReactNode } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { FIELD_LOOK } from './field-look'
import { joinClassNames } from './join-class-names'
import { MENU_ROW, MENU_SURFACE, POPUP_MOTION } from './popup-look'
import type { PrimitiveProps } from './primitive-props'

export const Select = BaseSelect.Root
export const SelectValue = BaseSelect.Value

/** The button of a choice. With `render` it can be drawn as another button. */
export function SelectTrigger({ className, children, ...props }: PrimitiveProps<typeof BaseSelect.Trigger>) {
  return (
    <BaseSelect.Trigger
      data-slot="select-trigger"
      className={joinClassNames(
        FIELD_LOOK,
        'flex h-7 w-full min-w-0 items-center gap-2 px-2 text-start text-xs select-none data-disabled:opacity-50',
        '[&>span:first-of-type]:truncate',
        className,
      )}
      {...props}
    >
      {children}
      <BaseSelect.Icon className="ms-auto text-muted-foreground transition-transform duration-panel data-popup-open:rotate-180 motion-reduce:transition-none">
        <InterfaceIconChevronDown className="size-3.5" />
      </BaseSelect.Icon>
    </BaseSelect.Trigger>
  )
}

type PositionProps = Pick<BaseSelect.Positioner.Props, 'align' | 'alignOffset' | 'side' | 'sideOffset'>

interface SelectContentProps extends PrimitiveProps<typeof BaseSelect.Popup>, PositionProps {
  /** Shown below the choices. */
  readonly footer?: ReactNode
}

export function SelectContent({
  align = 'start',
  alignOffset = 0,
  side = 'bottom',
  sideOffset = 4,
  className,
  footer,
  children,
  ...props
}: SelectContentProps) {
  return (
    <BaseSelect.Portal>
      <BaseSelect.Positioner
        className="isolate z-overlay outline-none"
        alignItemWithTrigger={false}
        {...{ align, alignOffset, side, sideOffset }}
      >
        <BaseSelect.Popup
          data-slot="select-content"
          className={joinClassNames(
            MENU_SURFACE,
            POPUP_MOTION,
            'max-w-80 min-w-[max(8rem,var(--anchor-width))]',
            className,
          )}
          {...props}
        >
          <BaseSelect.List>{children}</BaseSelect.List>
          {footer}
        </BaseSelect.Popup>
      </BaseSelect.Positioner>
    </BaseSelect.Portal>
  )
}

export function SelectItem({ className, children, ...props }: PrimitiveProps<typeof BaseSelect.Item>) {
  return (
    <BaseSelect.Item data-slot="select-item" className={joinClassNames(MENU_ROW, 'pe-8', className)} {...props}>
      <BaseSelect.ItemText className="min-w-0">{children}</BaseSelect.ItemText>
      <BaseSelect.ItemIndicator className="absolute end-2">
        <ControlIconCheck className="size-3.5 text-foreground!" />
      </BaseSelect.ItemIndicator>
    </BaseSelect.Item>
  )
}
