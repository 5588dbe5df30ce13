import * as m from '#renderer/messages/recording-panels'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'

interface DeleteMarkerDialogProps {
  open: boolean
  onClose(): void
  onDelete(): void
}

export function DeleteMarkerDialog({ open, onClose, onDelete }: DeleteMarkerDialogProps) {
  function confirm(): void {
    onClose()
    onDelete()
  }
  return (
    <ConfirmDialog
      open={open}
      title={m.markerDeleteTitle()}
      description={m.markerDeleteDescription()}
      confirmLabel={m.markerDelete()}
      onOpenChange={onClose}
      onConfirm={confirm}
    />
  )
}
