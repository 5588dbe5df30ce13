import { useStore } from '#renderer/foundation/browser/use-store'
import * as m from '#renderer/messages/calendar'
import { ConfirmActions } from '#renderer/ui/confirm-dialog'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { useCalendarSession } from '../page/calendar-session'

export function DiscardDraftDialog() {
  const { heldAction, editor } = useCalendarSession().cards
  const isTodo = useStore(editor)?.form.kind === 'todo'
  const discard = useStore(heldAction)
  const focusReturn = useFocusReturn()
  const keepEditing = () => heldAction.set(null)
  if (discard === null) return null
  return (
    <Dialog open onOpenChange={keepEditing}>
      <DialogContent role="alertdialog" data-calendar-discard-dialog="" showCloseButton={false} {...focusReturn}>
        <DialogHeader>
          <DialogTitle>{isTodo ? m.calendarDiscardTodoTitle() : m.calendarDiscardTitle()}</DialogTitle>
          <DialogDescription>{m.calendarDiscardMessage()}</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <ConfirmActions
            cancelLabel={m.calendarKeepEditing()}
            confirmLabel={m.calendarDiscard()}
            onCancel={keepEditing}
            onConfirm={discard}
          />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
