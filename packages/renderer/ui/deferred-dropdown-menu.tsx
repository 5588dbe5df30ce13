import type { Menu } from '@base-ui/react/menu'
import {
  type ComponentProps,
  createContext,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useContext,
  useId,
  useRef,
  useState,
} from 'react'
import { DropdownMenu, DropdownMenuContent, type DropdownMenuContentProps } from './dropdown-menu'
import { isFocusFree } from './focus-return'

/**
 * A dropdown menu that costs only its trigger until it is opened: for lists in which every row has a menu.
 */

type RootProps = Pick<
  Menu.Root.Props,
  'modal' | 'disabled' | 'loopFocus' | 'highlightItemOnHover' | 'orientation' | 'closeParentOnEsc'
>

interface DeferredMenu {
  open: boolean
  /** The menu exists: it is open, or still on its way out. */
  mounted: boolean
  triggerId: string
  triggerRef: RefObject<HTMLElement | null>
  lastCloseReasonRef: RefObject<string | null>
  setTriggerElement(element: HTMLElement | null): void
  handleTriggerClick(event: MouseEvent): void
  handleTriggerKeyDown(event: KeyboardEvent): void
  handleMenuKeyDown(event: KeyboardEvent): void
  handleMenuFocus(event: FocusEvent): void
  handleMenuOpenChange(open: boolean, details: Menu.Root.ChangeEventDetails): void
  handleMenuOpenChangeComplete(open: boolean): void
  rootProps: RootProps
}

const DeferredMenuContext = createContext<DeferredMenu | null>(null)

interface DeferredDropdownMenuProps extends RootProps {
  onOpenChange?: (open: boolean) => void
  children: ReactNode
}

export function DeferredDropdownMenu({ onOpenChange, children, ...rootProps }: DeferredDropdownMenuProps) {
  return <DeferredMenuContext value={useDeferredMenu(rootProps, onOpenChange)}>{children}</DeferredMenuContext>
}

function useDeferredMenu(rootProps: RootProps, onOpenChange?: (open: boolean) => void): DeferredMenu {
  const [open, setOpen] = useState(false)
  const [mounted, setMounted] = useState(false)
  // Updated synchronously, so that two requests in one event see each other.
  const openRef = useRef(false)
  const triggerId = useId()
  const triggerRef = useRef<HTMLElement | null>(null)
  const lastCloseReasonRef = useRef<string | null>(null)
  const startsAtItemRef = useRef(false)

  function changeOpen(next: boolean): void {
    if (openRef.current === next) return
    openRef.current = next
    if (next) {
      lastCloseReasonRef.current = null
      setMounted(true)
    }
    setOpen(next)
    onOpenChange?.(next)
  }

  return {
    open,
    mounted,
    triggerId,
    triggerRef,
    lastCloseReasonRef,
    rootProps,
    setTriggerElement(element) {
      // Every render detaches the trigger for a moment, and it is in that moment that a closed menu looks for it.
      if (element !== null) triggerRef.current = element
    },
    handleTriggerClick({ detail }) {
      if (openRef.current) lastCloseReasonRef.current = 'trigger-press'
      // A key press is a click without a count.
      else startsAtItemRef.current = detail === 0
      changeOpen(!openRef.current)
    },
    handleTriggerKeyDown(event) {
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
      event.preventDefault()
      startsAtItemRef.current = true
      changeOpen(true)
    },
    handleMenuKeyDown(event) {
      // The menu does not know its trigger, so the Tab key would leave it open and go to the start of the page.
      if (event.key !== 'Tab' || event.defaultPrevented) return
      event.preventDefault()
      changeOpen(false)
    },
    handleMenuFocus({ target, currentTarget }) {
      // Opened with the keyboard, the menu passes its focus on to the first item.
      if (target !== currentTarget || !startsAtItemRef.current) return
      startsAtItemRef.current = false
      currentTarget.querySelector<HTMLElement>('[role^="menuitem"]:not([aria-disabled="true"])')?.focus()
    },
    handleMenuOpenChange(next, details) {
      if (!next && isPressOnTrigger(details, triggerRef.current)) {
        // The trigger's own press handler closes the menu.
        details.cancel()
        return
      }
      const isPressed = isPressOverTrigger(details, triggerRef.current)
      if (!next) lastCloseReasonRef.current = isPressed ? 'trigger-press' : details.reason
      changeOpen(next)
    },
    handleMenuOpenChangeComplete(isOpen) {
      if (!isOpen && !openRef.current) setMounted(false)
    },
  }
}

function isPressOnTrigger({ reason, event }: Menu.Root.ChangeEventDetails, trigger: HTMLElement | null): boolean {
  const isPrimaryButton = !('button' in event) || event.button === 0
  return (
    reason === 'outside-press' && isPrimaryButton && event.target instanceof Node && !!trigger?.contains(event.target)
  )
}

/** A modal menu covers its trigger, so that a second click on that lands on the cover. */
function isPressOverTrigger({ event }: Menu.Root.ChangeEventDetails, trigger: HTMLElement | null): boolean {
  if (trigger === null || !('clientX' in event)) return false
  const { left, right, top, bottom } = trigger.getBoundingClientRect()
  return event.clientX >= left && event.clientX <= right && event.clientY >= top && event.clientY <= bottom
}

type TriggerAttributes = Omit<ComponentProps<'button'>, 'children'>

interface DeferredDropdownMenuTriggerProps extends ComponentProps<'button'> {
  /** Draws another element with these attributes as the trigger. */
  render?: (attributes: TriggerAttributes, state: { open: boolean; disabled: boolean }) => ReactNode
}

export function DeferredDropdownMenuTrigger({
  render,
  children,
  disabled: isSelfDisabled = false,
  onClick,
  onKeyDown,
  ref,
  ...props
}: DeferredDropdownMenuTriggerProps) {
  const menu = useContext(DeferredMenuContext)
  if (menu === null) throw new Error('DeferredDropdownMenuTrigger must be rendered inside DeferredDropdownMenu')

  const { open, rootProps } = menu
  const disabled = isSelfDisabled || rootProps.disabled === true
  const attributes: TriggerAttributes & Record<`data-${string}`, string | undefined> = {
    id: menu.triggerId,
    ...props,
    ref(element) {
      menu.setTriggerElement(element)
      if (typeof ref === 'function') return ref(element)
      if (ref) ref.current = element
    },
    disabled,
    onClick(event) {
      onClick?.(event)
      if (!disabled && !event.defaultPrevented) menu.handleTriggerClick(event)
    },
    onKeyDown(event) {
      onKeyDown?.(event)
      if (!disabled && !event.defaultPrevented) menu.handleTriggerKeyDown(event)
    },
    'data-slot': 'dropdown-menu-trigger',
    'aria-haspopup': 'menu',
    'aria-expanded': open,
    'data-popup-open': open ? '' : undefined,
  }
  if (render !== undefined) return render(attributes, { open, disabled })
  return (
    <button type="button" {...attributes}>
      {children}
    </button>
  )
}

export function DeferredDropdownMenuContent({ anchor, finalFocus, ...props }: DropdownMenuContentProps) {
  const menu = useContext(DeferredMenuContext)
  if (menu === null) return <DropdownMenuContent anchor={anchor} finalFocus={finalFocus} {...props} />
  if (!menu.mounted) return null

  return (
    <DropdownMenu
      open={menu.open}
      onOpenChange={menu.handleMenuOpenChange}
      onOpenChangeComplete={menu.handleMenuOpenChangeComplete}
      {...menu.rootProps}
    >
      <DeferredMenuContext value={null}>
        <DropdownMenuContent
          aria-labelledby={menu.triggerRef.current?.id}
          anchor={anchor ?? menu.triggerRef}
          finalFocus={finalFocus ?? (() => focusAfterClose(menu))}
          onFocus={menu.handleMenuFocus}
          onKeyDown={menu.handleMenuKeyDown}
          {...props}
        />
      </DeferredMenuContext>
    </DropdownMenu>
  )
}

/** The trigger gets the focus back, unless the user has already gone elsewhere. */
function focusAfterClose({ triggerRef, lastCloseReasonRef }: DeferredMenu) {
  const trigger = triggerRef.current
  const reason = lastCloseReasonRef.current
  if (!trigger?.isConnected || reason === 'outside-press') return false
  return reason === 'escape-key' || isFocusFree() ? trigger : false
}
