import { useEffect, useRef, useState } from 'react'
import * as m from '#renderer/messages/leave'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { createDeferred } from '#shared/async/deferred'
import { useDraftLeaveGuard, useSaveLeaveGuard } from './leave-participants'
import { saveOrKeep } from './unsaved-keeper'

interface DiscardQuestionOptions {
  /** The dialog holds a text that would be missed. */
  readonly isUnsaved: boolean
  readonly isSaving: boolean
  /** Whether all of it is kept on this device. */
  readonly isKept: () => boolean
  readonly onClose: () => void
}

/**
 * Keeps the text of a dialog from being lost unasked. `close` is for all that closes the dialog, which renders the
 * `question` inside itself. The page asks, too, before it is left.
 */
export function useDiscardQuestion({ isUnsaved, isSaving, isKept, onClose }: DiscardQuestionOptions) {
  const [isAsking, setAsking] = useState(false)
  const answer = useRef(Promise.resolve(true))
  useEffect(() => {
    if (!isSaving) return
    const { promise, resolve } = createDeferred<boolean>()
    answer.current = promise
    return () => resolve(true)
  }, [isSaving])
  // Whether there is anything to discard is known when the save has been answered.
  const save = () => saveOrKeep(answer.current)
  useSaveLeaveGuard(isUnsaved && isSaving ? { save, discard: onClose } : null)
  useDraftLeaveGuard({ dirty: isUnsaved && !isSaving, isKept, discard: onClose })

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
