import { Dialog as BaseDialog } from '@base-ui/react/dialog'
import type { ReactNode, RefObject } from 'react'
import { ConfirmActions, type ConfirmDialogProps } from './confirm-dialog'
import { DIALOG_BUTTONS, DIALOG_SURFACE } from './dialog'
import { useFocusReturn } from './focus-return'
import { joinClassNames } from './join-class-names'

/** For screens that open another kind of dialog from a drawer. */
export { resolveFocusReturnTarget } from './focus-return'

interface DrawerConfirmDialogProps extends ConfirmDialogProps {
  cancelLabel?: ReactNode
  returnFocusRef?: RefObject<HTMLElement | null>
}

/** A confirmation opened from inside a drawer: it covers the drawer and handles Escape itself. */
export function DrawerConfirmDialog({
  open,
  title,
  description,
  onOpenChange,
  returnFocusRef,
  children,
  ...actions
}: DrawerConfirmDialogProps) {
  const focusReturn = useFocusReturn(returnFocusRef)
  return (
    <BaseDialog.Root open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <BaseDialog.Portal>
        <BaseDialog.Backdrop
          data-slot="drawer-confirm-dialog-overlay"
          forceRender
          className="app-no-drag pointer-events-auto fixed inset-0 z-drawer-confirm bg-scrim-strong transition-opacity duration-popup supports-backdrop-filter:backdrop-blur-[1px] data-starting-style:opacity-0 data-ending-style:opacity-0"
        />
        <BaseDialog.Popup
          data-slot="drawer-confirm-dialog-content"
          className={joinClassNames(DIALOG_SURFACE, 'app-no-drag z-drawer-confirm')}
          {...focusReturn}
        >
          <div className="flex flex-col gap-1">
            <BaseDialog.Title className="text-sm font-medium">{title}</BaseDialog.Title>
            {description && (
              <BaseDialog.Description className="text-xs/relaxed text-muted-foreground">
                {description}
              </BaseDialog.Description>
            )}
          </div>
          {children}
          <div className={DIALOG_BUTTONS}>
            <ConfirmActions onCancel={() => onOpenChange(false)} {...actions} />
          </div>
        </BaseDialog.Popup>
      </BaseDialog.Portal>
    </BaseDialog.Root>
  )
}
