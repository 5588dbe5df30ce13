import * as m from '#renderer/messages/leave'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'

interface DiscardTextDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onDiscard: () => void
}

/** Asks before a dialog closes with a text that is not saved. Render it inside that dialog. */
export function DiscardTextDialog({ onDiscard, ...props }: DiscardTextDialogProps) {
  return (
    <ConfirmDialog
      {...props}
      title={m.leaveTextTitle()}
      description={m.leaveTextDescription()}
      confirmLabel={m.leaveDiscard()}
      onConfirm={onDiscard}
    />
  )
}
