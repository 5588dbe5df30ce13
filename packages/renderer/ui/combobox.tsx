/*
 * Dresses the parts of the Base UI combobox in the app's field and menu looks. The root is passed
 * on unchanged and holds the state, so the other parts have to be rendered inside it. Text typed
 * into the input narrows the list in the popup, where the items and the message for an empty
 * result are shown.
 */
import { Combobox as BaseCombobox } from '@base-ui/react/combobox'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { uiShowOptions } from '#renderer/messages/ui'
import { FIELD_LOOK } from './field-look'
import { joinClassNames } from './join-class-names'
import { MENU_ROW, MENU_SURFACE, POPUP_MOTION } from './popup-look'
import type { PrimitiveProps } from './primitive-props'

/** A choice from a list that is too long to look through: typing narrows it down. */
export const Combobox = BaseCombobox.Root

/**
 * The className goes to the group, so that a caller's width or margin moves the input and its
 * chevron together; the other props go to the input. The end padding of 7 matches the width of the
 * trigger that lies over the input, which keeps text from running under the chevron.
 */
export function ComboboxInput({ className, ...props }: PrimitiveProps<typeof BaseCombobox.Input>) {
  return (
    <BaseCombobox.InputGroup data-slot="combobox-input-group" className={joinClassNames('relative w-full', className)}>
      <BaseCombobox.Input
        data-slot="combobox-input"
        className={joinClassNames(FIELD_LOOK, 'h-7 w-full min-w-0 ps-2 pe-7 text-xs')}
        {...props}
      />
      <BaseCombobox.Trigger
        aria-label={uiShowOptions()}
        className="absolute inset-y-0 end-0 grid w-7 place-items-center text-muted-foreground outline-none"
      >
        <InterfaceIconChevronDown className="size-3.5" />
      </BaseCombobox.Trigger>
    </BaseCombobox.InputGroup>
  )
}

type PositionProps = Pick<BaseCombobox.Positioner.Props, 'align' | 'side' | 'sideOffset'>

/**
 * The position props are for the positioner, and what remains goes to the popup.
 */
export function ComboboxContent({
  align = 'start',
  side = 'bottom',
  sideOffset = 4,
  className,
  ...props
}: PrimitiveProps<typeof BaseCombobox.Popup> & PositionProps) {
  // The portal takes the popup out of its ancestors, which could otherwise clip it. It is as wide
  // as its anchor but never narrower than min-w-32.
  return (
    <BaseCombobox.Portal>
      <BaseCombobox.Positioner className="isolate z-overlay outline-none" {...{ align, side, sideOffset }}>
        <BaseCombobox.Popup
          data-slot="combobox-content"
          className={joinClassNames(MENU_SURFACE, POPUP_MOTION, 'w-(--anchor-width) min-w-32', className)}
          {...props}
        />
      </BaseCombobox.Positioner>
    </BaseCombobox.Portal>
  )
}

export function ComboboxList(props: PrimitiveProps<typeof BaseCombobox.List>) {
  return <BaseCombobox.List data-slot="combobox-list" {...props} />
}

/** Shown while nothing in the list matches. */
export function ComboboxEmpty({ className, ...props }: PrimitiveProps<typeof BaseCombobox.Empty>) {
  // The element stays in the page without content while there are matches, so the padding depends
  // on not-empty; a fixed one would leave a gap.
  return (
    <BaseCombobox.Empty
      data-slot="combobox-empty"
      className={joinClassNames('text-center text-xs text-muted-foreground not-empty:p-3', className)}
      {...props}
    />
  )
}

export function ComboboxItem({ className, children, ...props }: PrimitiveProps<typeof BaseCombobox.Item>) {
  // The check mark is positioned absolutely at the end of the row. The extra end padding keeps
  // room for it, so a long label does not run beneath it and choosing an item does not shift the
  // text.
  return (
    <BaseCombobox.Item data-slot="combobox-item" className={joinClassNames(MENU_ROW, 'pe-8', className)} {...props}>
      {children}
      <BaseCombobox.ItemIndicator className="absolute end-2">
        <ControlIconCheck className="size-3.5 text-foreground!" />
      </BaseCombobox.ItemIndicator>
    </BaseCombobox.Item>
  )
}
