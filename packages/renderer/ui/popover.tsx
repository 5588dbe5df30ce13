import { Popover as BasePopover } from '@base-ui/react/popover'
import { joinClassNames } from './join-class-names'
import { POPUP_MOTION, POPUP_SURFACE } from './popup-look'
import { asChildProps, type PrimitiveProps } from './primitive-props'

export const Popover = BasePopover.Root

interface PopoverTriggerProps extends PrimitiveProps<typeof BasePopover.Trigger> {
  asChild?: boolean
}

export function PopoverTrigger({ asChild, children, ...props }: PopoverTriggerProps) {
  return <BasePopover.Trigger data-slot="popover-trigger" {...props} {...asChildProps(asChild, children)} />
}

type PositionProps = Pick<BasePopover.Positioner.Props, 'anchor' | 'side' | 'sideOffset' | 'align' | 'alignOffset'>

export function PopoverContent({
  anchor,
  side = 'bottom',
  sideOffset = 4,
  align = 'center',
  alignOffset = 0,
  className,
  ...props
}: PrimitiveProps<typeof BasePopover.Popup> & PositionProps) {
  return (
    <BasePopover.Portal>
      <BasePopover.Positioner className="isolate z-overlay" {...{ anchor, side, sideOffset, align, alignOffset }}>
        <BasePopover.Popup
          data-slot="popover-content"
          className={joinClassNames(
            POPUP_SURFACE,
            POPUP_MOTION,
            'max-h-(--available-height) w-72 max-w-(--available-width) overflow-y-auto p-3 text-row',
            className,
          )}
          {...props}
        />
      </BasePopover.Positioner>
    </BasePopover.Portal>
  )
}
