import { Drawer as BaseDrawer } from '@base-ui/react/drawer'
import { type ComponentProps, createContext, type RefObject, useContext, useLayoutEffect, useRef } from 'react'
import { isFeedbackDialogOpen, isInsideOpenDialog } from './escape-ownership'
import { joinClassNames } from './join-class-names'
import { asChildProps, type PrimitiveProps } from './primitive-props'

type DrawerDirection = 'top' | 'bottom' | 'left' | 'right'

type EscapeHandler = (event: KeyboardEvent) => void

interface DrawerContextValue {
  direction: DrawerDirection
  /** What the content's caller does with an Escape key press, before the drawer decides. */
  escapeHandler: RefObject<EscapeHandler | undefined>
}

const DrawerContext = createContext<DrawerContextValue | null>(null)

function useDrawer(): DrawerContextValue {
  const drawer = useContext(DrawerContext)
  if (drawer === null) throw new Error('DrawerContent must be rendered inside Drawer')
  return drawer
}

const SWIPE_DIRECTIONS = { top: 'up', bottom: 'down', left: 'left', right: 'right' } as const

interface DrawerProps extends Omit<BaseDrawer.Root.Props, 'swipeDirection'> {
  /** The edge of the window that the drawer comes from. */
  direction?: DrawerDirection
}

export function Drawer({ direction = 'bottom', onOpenChange, ...props }: DrawerProps) {
  const escapeHandler = useRef<EscapeHandler | undefined>(undefined)

  function requestOpenChange(open: boolean, details: BaseDrawer.Root.ChangeEventDetails): void {
    if (!open && details.reason === 'escape-key') {
      const { event } = details
      escapeHandler.current?.(event)
      if (event.defaultPrevented || isFeedbackDialogOpen() || isInsideOpenDialog(event.target)) {
        // The key belongs to a layer above: the drawer stays open and the event propagates.
        details.cancel()
        details.allowPropagation()
        return
      }
    }
    onOpenChange?.(open, details)
  }

  return (
    <DrawerContext value={{ direction, escapeHandler }}>
      <BaseDrawer.Root swipeDirection={SWIPE_DIRECTIONS[direction]} onOpenChange={requestOpenChange} {...props} />
    </DrawerContext>
  )
}

export function DrawerOverlay({ className, ...props }: PrimitiveProps<typeof BaseDrawer.Backdrop>) {
  return (
    <BaseDrawer.Backdrop
      data-slot="drawer-overlay"
      className={joinClassNames(
        'app-no-drag fixed inset-0 z-overlay bg-scrim-strong supports-backdrop-filter:backdrop-blur-[1px]',
        'opacity-[calc(1-var(--drawer-swipe-progress))] transition-opacity duration-column data-swiping:duration-0',
        'data-starting-style:opacity-0 data-ending-style:opacity-0',
        className,
      )}
      {...props}
    />
  )
}

const VIEWPORTS: Record<DrawerDirection, string> = {
  bottom: 'items-end',
  top: 'items-start',
  left: 'justify-start',
  right: 'justify-end pt-(--window-buttons-height)',
}

const SHEET = [
  'app-no-drag relative isolate flex flex-col gap-4 p-6 text-popover-foreground outline-none',
  // The visible surface is inside the sheet, so that it never touches the edge of the window.
  '[--drawer-border-radius:var(--radius-xl)] before:absolute before:inset-2 before:-z-1',
  'before:rounded-(--drawer-border-radius) before:bg-popover before:shadow-dialog',
  'translate-x-(--drawer-swipe-movement-x) translate-y-(--drawer-swipe-movement-y)',
  'transition-[translate,opacity] duration-column ease-panel data-swiping:duration-0',
  'motion-reduce:data-starting-style:opacity-0 motion-reduce:data-ending-style:opacity-0',
].join(' ')

const SHEETS: Record<DrawerDirection, string> = {
  bottom:
    'max-h-[min(80dvh,100dvh-6rem)] w-full motion-safe:data-starting-style:translate-y-full motion-safe:data-ending-style:translate-y-full',
  top: 'max-h-[min(80dvh,100dvh-6rem)] w-full motion-safe:data-starting-style:-translate-y-full motion-safe:data-ending-style:-translate-y-full',
  left: 'h-full w-3/4 motion-safe:data-starting-style:-translate-x-full motion-safe:data-ending-style:-translate-x-full sm:max-w-96',
  right:
    'h-full w-3/4 motion-safe:data-starting-style:translate-x-full motion-safe:data-ending-style:translate-x-full sm:max-w-96',
}

interface DrawerContentProps extends Omit<PrimitiveProps<typeof BaseDrawer.Popup>, 'style'> {
  /** Corner radius of the visible surface, as a CSS length. */
  borderRadius?: string
  onEscapeKeyDown?: EscapeHandler
  style?: ComponentProps<'div'>['style']
}

export function DrawerContent({
  borderRadius,
  onEscapeKeyDown,
  style,
  className,
  children,
  ...props
}: DrawerContentProps) {
  const { direction, escapeHandler } = useDrawer()
  useLayoutEffect(() => {
    escapeHandler.current = onEscapeKeyDown
  })

  const radius = borderRadius === undefined ? undefined : { '--drawer-border-radius': borderRadius }
  return (
    <BaseDrawer.Portal data-slot="drawer-portal">
      <DrawerOverlay />
      <BaseDrawer.Viewport className={joinClassNames('fixed inset-0 z-overlay flex', VIEWPORTS[direction])}>
        <BaseDrawer.Popup
          data-slot="drawer-content"
          style={{ ...style, ...radius }}
          className={joinClassNames(SHEET, SHEETS[direction], className)}
          {...props}
        >
          {direction === 'bottom' && (
            <div className="mx-auto -mt-2 h-1.5 w-25 shrink-0 rounded-full bg-foreground/12" aria-hidden="true" />
          )}
          {children}
        </BaseDrawer.Popup>
      </BaseDrawer.Viewport>
    </BaseDrawer.Portal>
  )
}

export function DrawerHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div className={joinClassNames('flex flex-col gap-1', className)} {...props} />
}

export function DrawerTitle({ className, ...props }: PrimitiveProps<typeof BaseDrawer.Title>) {
  return <BaseDrawer.Title className={joinClassNames('text-sm font-semibold text-pretty', className)} {...props} />
}

export function DrawerDescription({ className, ...props }: PrimitiveProps<typeof BaseDrawer.Description>) {
  return (
    <BaseDrawer.Description
      className={joinClassNames('text-xs/relaxed text-pretty text-muted-foreground', className)}
      {...props}
    />
  )
}

export function DrawerFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div className={joinClassNames('mt-auto flex flex-col gap-2', className)} {...props} />
}

interface DrawerCloseProps extends PrimitiveProps<typeof BaseDrawer.Close> {
  asChild?: boolean
}

/** For a drawer that has a closing button of its own. */
export function DrawerClose({ asChild, children, ...props }: DrawerCloseProps) {
  return <BaseDrawer.Close {...props} {...asChildProps(asChild, children)} />
}
