import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import { recordingDiscard } from '#renderer/messages/recording'
import { recoveryDeleteBackup } from '#renderer/messages/recording-recovery'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { useRecoverySurface } from './recovery-surface'
import { describeDeletion } from './recovery-texts'

export function RecoveryDeleteDialog() {
  const { removing, cancelDelete, confirmDelete } = useRecoverySurface()
  const entry = useRetainedValue(removing)
  if (entry === undefined) return null
  return (
    <ConfirmDialog
      open={removing !== null}
      {...describeDeletion(entry)}
      confirmLabel={entry.backup === null ? recordingDiscard() : recoveryDeleteBackup()}
      onOpenChange={cancelDelete}
      onConfirm={confirmDelete}
    />
  )
}
