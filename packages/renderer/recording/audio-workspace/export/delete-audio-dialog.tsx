import { useMutation, useQueryClient } from '@tanstack/react-query'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { deleteAttachments, deleteMemo } from '#renderer/data/notes/note-writes'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { removeMemoFromNoteDetail } from '#renderer/memos/editor/note-detail-updates'
import { applyNoteChange } from '#renderer/memos/editor/note-persistence'
import * as m from '#renderer/messages/audio-workspace'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { memoIdOf } from '../memo-audio-access'

export interface AudioDeletion {
  readonly token: string
  readonly noteId: string
  /** Lets running saves end first. */
  beforeDelete(): Promise<unknown>
  onDeleted(): void
}

interface DeleteAudioDialogProps extends AudioDeletion {
  audio: NoteAudio
  open: boolean
  onOpenChange(open: boolean): void
}

export function isAudioDeletable({ transcriptionSourceType, deleteHandle }: NoteAudio): boolean {
  return transcriptionSourceType === 'memo' || deleteHandle !== null
}

export function DeleteAudioDialog({
  audio,
  token,
  noteId,
  open,
  onOpenChange,
  beforeDelete,
  onDeleted,
}: DeleteAudioDialogProps) {
  const client = useQueryClient()
  const memoId = audio.transcriptionSourceType === 'memo' ? memoIdOf(audio) : undefined
  const deletion = useMutation({
    async mutationFn() {
      await beforeDelete()
      if (memoId !== undefined) await deleteMemo(token, { noteId, memoId })
      else if (audio.deleteHandle !== null) await deleteAttachments(token, { noteId, fileParams: [audio.deleteHandle] })
      else throw new Error('Cannot delete this recording source')
    },
    onSuccess() {
      applyNoteChange({ client, token, noteId }, (note) => (memoId ? removeMemoFromNoteDetail(note, memoId) : note))
      onOpenChange(false)
      onDeleted()
    },
    onError(error) {
      showApiErrorToast(error, m.audioDeleteFailed)
      reportActionFailure(error, memoId ? 'memo-delete' : 'attachment-delete', { noteId, memoId })
    },
  })
  return (
    <ConfirmDialog
      open={open}
      title={m.audioDeleteTitle()}
      description={memoId ? m.audioDeleteMemoDescription() : m.audioDeleteDescription()}
      confirmLabel={m.audioDelete()}
      isPending={deletion.isPending}
      onOpenChange={onOpenChange}
      onConfirm={() => deletion.mutate()}
    />
  )
}
