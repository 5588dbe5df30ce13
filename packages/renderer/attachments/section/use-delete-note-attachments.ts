import { useMutation, useQueryClient } from '@tanstack/react-query'
import type { DeleteHandle } from '#renderer/data/notes/model/note'
import { refreshAfterAttachmentChange } from '#renderer/data/notes/note-list-cache'
import { deleteAttachments } from '#renderer/data/notes/note-writes'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { attachmentsDeleteFailed } from '#renderer/messages/attachments'
import { useNoteUploadQueue } from '../uploads/use-note-uploads'

export type AttachmentDeletion = ReturnType<typeof useDeleteNoteAttachments>

/** The strip and the grid share one, so that both are locked while it runs. It ends once the note is refreshed. */
export function useDeleteNoteAttachments(token: string, noteId: string) {
  const client = useQueryClient()
  const queue = useNoteUploadQueue()
  return useMutation({
    // Offline it must fail at once instead of waiting behind a dialog.
    networkMode: 'always',
    mutationFn: (fileParams: DeleteHandle[]) => deleteAttachments(token, { noteId, fileParams }),
    async onSuccess(_, files) {
      await refreshAfterAttachmentChange(client, token, noteId)
      queue.removeByFileIds(
        noteId,
        files.map(({ fileId }) => fileId),
      )
    },
    onError(error) {
      showApiErrorToast(error, attachmentsDeleteFailed)
      reportActionFailure(error, 'attachment-delete', { noteId })
    },
  })
}
