import { useState } from 'react'
import * as m from '#renderer/messages/leave'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { useDraftLeaveGuard } from './leave-participants'

interface DiscardQuestionOptions {
  /** The dialog holds a text that would be missed. */
  readonly isUnsaved: boolean
  readonly isSaving: boolean
  readonly onClose: () => void
}

/**
 * Keeps the text of a dialog from being lost unasked. `close` is for all that closes the dialog, which renders the
 * `question` inside itself. The page asks, too, before it is left.
 */
export function useDiscardQuestion({ isUnsaved, isSaving, onClose }: DiscardQuestionOptions) {
  const [isAsking, setAsking] = useState(false)
  useDraftLeaveGuard({ dirty: isUnsaved, discard: onClose })

  function close(): void {
    if (isSaving) return
    if (isUnsaved) setAsking(true)
    else onClose()
  }

  const question = (
    <ConfirmDialog
      open={isAsking}
      title={m.leaveTextTitle()}
      description={m.leaveTextDescription()}
      confirmLabel={m.leaveDiscard()}
      onOpenChange={setAsking}
      onConfirm={onClose}
    />
  )
  return { close, question }
}
