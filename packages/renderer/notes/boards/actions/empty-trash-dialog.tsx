import { useMutation, useQueryClient } from '@tanstack/react-query'
import { noteKeys } from '#renderer/data/notes/note-keys'
import { clearTrash } from '#renderer/data/notes/note-writes'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { currentAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/sidebar'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { toastApi } from '#renderer/ui/toast-api'

export function EmptyTrashDialog({ open, onOpenChange }: { open: boolean; onOpenChange(open: boolean): void }) {
  const client = useQueryClient()
  const emptying = useMutation({
    mutationFn: () => clearTrash(currentAccessToken()),
    onSuccess() {
      void client.invalidateQueries({ queryKey: noteKeys.lists })
      toastApi.success(m.sidebarTrashEmptied())
    },
    onError(error) {
      reportActionFailure(error, 'note:clear-trash')
      showApiErrorToast(error, m.sidebarEmptyTrashFailed)
    },
    onSettled: () => onOpenChange(false),
  })

  return (
    <ConfirmDialog
      open={open}
      title={m.sidebarEmptyTrashTitle()}
      description={m.sidebarEmptyTrashDescription()}
      confirmLabel={m.sidebarEmptyTrash()}
      isPending={emptying.isPending}
      onOpenChange={onOpenChange}
      onConfirm={() => emptying.mutate()}
    />
  )
}
