import type { ReactNode } from 'react'
import { uiCancel } from '#renderer/messages/ui'
import { Button, type ButtonVariant } from './button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './dialog'
import { useFocusReturn } from './focus-return'
import { Spinner } from './spinner'

export interface ConfirmDialogProps {
  open: boolean
  title: ReactNode
  description?: ReactNode
  confirmLabel: ReactNode
  confirmVariant?: ButtonVariant
  /** The confirmed action is running. Its caller closes the dialog when it has ended. */
  isPending?: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
  /** Finds what gets the focus when the button that opened the dialog is deleted with its row. */
  findNextFocus?: () => HTMLElement | undefined
  children?: ReactNode
}

/** Asks before something is done that the user may regret. */
export function ConfirmDialog({
  open,
  title,
  description,
  onOpenChange,
  findNextFocus,
  children,
  ...actions
}: ConfirmDialogProps) {
  const focusReturn = useFocusReturn(undefined, findNextFocus)
  return (
    <Dialog open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DialogContent {...focusReturn}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        {children}
        <DialogFooter>
          <ConfirmActions onCancel={() => onOpenChange(false)} {...actions} />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

interface ConfirmActionsProps
  extends Pick<ConfirmDialogProps, 'confirmLabel' | 'confirmVariant' | 'isPending' | 'onConfirm'> {
  cancelLabel?: ReactNode
  onCancel: () => void
}

/** The two buttons that answer a confirmation. */
export function ConfirmActions({
  cancelLabel = uiCancel(),
  confirmLabel,
  confirmVariant = 'destructive',
  isPending = false,
  onCancel,
  onConfirm,
}: ConfirmActionsProps) {
  return (
    <>
      <Button variant="ghost" onClick={onCancel}>
        {cancelLabel}
      </Button>
      <Button variant={confirmVariant} disabled={isPending} onClick={onConfirm}>
        {isPending && <Spinner />}
        <span>{confirmLabel}</span>
      </Button>
    </>
  )
}
