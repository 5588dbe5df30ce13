import { useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { getCurrentRecoveryOwner, sameRecordingOwner } from '#renderer/foundation/session/recording-owner'
import {
  recordingDiscard,
  recordingDiscardDetail,
  recordingDiscardFailed,
  recordingDiscardNoteStays,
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
  // A finish call that has left this machine makes its note, whether or not its reply arrives.
  const mayHaveNote = useStoreSelector(
    recording,
    ({ sealed, confirmedSampleCount }) => sealed && confirmedSampleCount > 0,
  )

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
      description={[recordingDiscardDetail(), ...(mayHaveNote ? [recordingDiscardNoteStays()] : [])].join(' ')}
      confirmLabel={recordingDiscard()}
      confirmVariant="destructive"
      onConfirm={() => void abandon()}
    >
      <RecordingName recording={recording} />
    </ConfirmDialog>
  )
}

/** Mounted only while the dialog shows: a live recording changes ten times a second, and formatting a date is slow. */
function RecordingName({ recording }: { recording: LocalRecordingHandle }) {
  return <p className="truncate text-sm font-medium">{useStoreSelector(recording, recordingNameOf)}</p>
}
