import { useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { getCurrentRecoveryOwner, sameRecordingOwner } from '#renderer/foundation/session/recording-owner'
import {
  recordingDiscard,
  recordingDiscardDetail,
  recordingDiscardFailed,
  recordingDiscardTitle,
} from '#renderer/messages/recording'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { toastApi } from '#renderer/ui/toast-api'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { recordingNameOf } from './recording-name'

interface RecordingAbandonDialogProps {
  open: boolean
  recording: LocalRecordingHandle
  onOpenChange(open: boolean): void
}

export function RecordingAbandonDialog({ open, recording, onOpenChange }: RecordingAbandonDialogProps) {
  const [isPending, setPending] = useState(false)
  const name = useStoreSelector(recording, recordingNameOf)

  async function abandon(): Promise<void> {
    if (!open || isPending || !sameRecordingOwner(recording.owner, getCurrentRecoveryOwner())) return
    setPending(true)
    try {
      await recording.abandon()
      onOpenChange(false)
    } catch {
      // The engine has reported the cause.
      toastApi.error(recordingDiscardFailed())
    } finally {
      setPending(false)
    }
  }

  return (
    <ConfirmDialog
      {...{ open, onOpenChange, isPending }}
      title={recordingDiscardTitle()}
      description={recordingDiscardDetail()}
      confirmLabel={recordingDiscard()}
      confirmVariant="destructive"
      onConfirm={() => void abandon()}
    >
      <p className="truncate text-sm font-medium">{name}</p>
    </ConfirmDialog>
  )
}
