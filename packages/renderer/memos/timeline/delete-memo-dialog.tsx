import { useState } from 'react'
import type { TimelineEntry } from '#renderer/data/notes/model/note'
import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import * as m from '#renderer/messages/note-page'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'

interface DeleteMemoDialogProps {
  entry: TimelineEntry | null
  /** The memo below it, or else the one above, which gets the focus. */
  neighbourId: string | undefined
  onDelete(memoId: string): Promise<void>
  onClose(): void
}

function findMemoCard(id = ''): HTMLElement | undefined {
  const selector = `[data-timeline-row="${CSS.escape(id)}"] [data-slot="note-memo-card"]`
  return document.querySelector<HTMLElement>(selector) ?? undefined
}

export function DeleteMemoDialog({ entry, neighbourId, onDelete, onClose }: DeleteMemoDialogProps) {
  const [isPending, setPending] = useState(false)
  const hasAudio = useRetainedValue(entry)?.hasAudio
  const nextId = useRetainedValue(neighbourId)

  async function confirm(memoId: string): Promise<void> {
    setPending(true)
    try {
      await onDelete(memoId)
    } catch (error) {
      reportActionFailure(error, 'memo-delete', { memoId })
      showApiErrorToast(error, m.memoDeleteFailed)
    }
    setPending(false)
    onClose()
  }

  return (
    <ConfirmDialog
      open={entry !== null}
      title={m.memoDeleteTitle()}
      description={hasAudio ? m.memoDeleteAudioDescription() : m.memoDeleteDescription()}
      confirmLabel={m.memoDelete()}
      isPending={isPending}
      onOpenChange={onClose}
      onConfirm={() => entry && void confirm(entry.id)}
      findNextFocus={() => findMemoCard(nextId)}
    />
  )
}
