/*
 * Asks for confirmation before a contact is deleted and keeps the dialog open if that fails. The
 * mutation hook supplies the pending state and the error, which drive both the dialog and the
 * guard against leaving the page.
 */
import { ContactChangeUnconfirmedError } from '#renderer/data/contacts/unconfirmed-error'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import * as m from '#renderer/messages/contacts'
import { useSaveLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import type { Contact } from '#shared/backend-api/contacts'
import { useContactMutation } from './use-contact-mutation'

interface DeleteContactDialogProps {
  readonly token: string
  readonly contact: Contact
  readonly onClose: () => void
  readonly onDeleted: () => void
}

export function DeleteContactDialog({ token, contact, onClose, onDeleted }: DeleteContactDialogProps) {
  const { run, isPending, error, waitForPending } = useContactMutation(token)

  // `onDeleted` runs only after a successful deletion. A failure is passed on to the caller: the
  // confirm button ignores it, while the leave guard gets to see it.
  async function remove(): Promise<void> {
    await run({ kind: 'delete', contactId: contact.contactId })
    onDeleted()
  }

  // A running deletion is awaited and not sent twice; after a failure it is tried again. If it
  // fails here, the promise rejects and never yields true.
  async function saveBeforeLeaving(): Promise<boolean> {
    await (isPending ? waitForPending() : remove())
    return true
  }
  // There is no guard before the user confirms, so leaving an untouched dialog cannot delete the
  // contact.
  useSaveLeaveGuard(isPending || error !== null ? { save: saveBeforeLeaving, discard: onClose } : null)

  return (
    <ConfirmDialog
      open
      title={m.contactDeleteTitle({ name: contact.name })}
      description={m.contactDeleteDescription()}
      confirmLabel={m.contactDelete()}
      isPending={isPending}
      onOpenChange={() => !isPending && onClose()}
      // The dialog shows the failure.
      onConfirm={() => void remove().catch(() => {})}
    >
      {error !== null && (
        <p role="alert" className="text-xs text-destructive">
          {error instanceof ContactChangeUnconfirmedError
            ? m.contactDeleteUnconfirmed()
            : errorUserText(error, m.contactDeleteFailed)}
        </p>
      )}
    </ConfirmDialog>
  )
}
