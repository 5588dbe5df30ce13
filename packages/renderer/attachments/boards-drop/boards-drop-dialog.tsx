/*
 * Shows a drop session with its files, status text and the actions its phase allows. It keeps no
 * state: everything is derived from `session`, and each button calls the controller, whose next
 * session renders the dialog anew. Closing by keyboard or outside click goes to `dismiss`, which
 * the controller ignores until the session is settled, so running work cannot be hidden.
 */
import * as m from '#renderer/messages/attachments'
import { uiCancel, uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { NoteDropItemCard } from '../uploads/note-drop-item-card'
import type { BoardsDropController } from './boards-drop-controller'
import {
  type BoardsDropSession,
  boardsDropStatusText,
  countItems,
  deriveBoardsDropOutcome,
} from './boards-drop-session'

interface BoardsDropDialogProps {
  session: BoardsDropSession
  controller: BoardsDropController
}

export function BoardsDropDialog({ session, controller }: BoardsDropDialogProps) {
  const { errorMessage } = deriveBoardsDropOutcome(session)
  // Among a hundred files nobody would look for the one that failed.
  const items = session.items.toSorted((a, b) => Number(b.status === 'failed') - Number(a.status === 'failed'))
  return (
    <Dialog open onOpenChange={controller.dismiss}>
      <DialogContent showCloseButton={false} className="max-h-[min(560px,100dvh-4rem)]">
        <DialogHeader>
          <DialogTitle>{m.boardsDropTitle()}</DialogTitle>
          <DialogDescription role="status">{boardsDropStatusText(session)}</DialogDescription>
        </DialogHeader>
        <ul className="flex min-h-0 flex-col gap-1.5 overflow-y-auto">
          {items.map((item) => (
            <li key={item.id}>
              <NoteDropItemCard item={item} />
            </li>
          ))}
        </ul>
        {errorMessage && (
          <p role="alert" className="text-xs text-destructive">
            {errorMessage}
          </p>
        )}
        <DialogFooter>
          <SessionActions session={session} controller={controller} />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/** The first button stays in place through all phases, and with it the focus. */
function SessionActions({ session, controller }: BoardsDropDialogProps) {
  const { state, items, isStopping, creationMode } = session
  const { completed, retryable } = countItems(items)
  const isAwaiting = state.phase === 'awaiting-create'
  const isSettled = state.phase === 'settled'
  // Completed items are then finished notes. Leaving does not undo them, so the button says done
  // instead of discard, and there is nothing to continue.
  const hasNotes = creationMode === 'per-audio' && completed > 0
  // Label and handler are chosen as a pair and spread into one button, so React keeps the same
  // element from cancel to done.
  const leave = isSettled
    ? { children: m.attachmentsDone(), onClick: controller.dismiss }
    : isAwaiting
      ? { children: hasNotes ? m.attachmentsDone() : m.boardsDropDiscard(), onClick: controller.discard }
      : { children: uiCancel(), onClick: controller.cancel }
  // `aria-disabled` keeps the focus on the button, which `disabled` would not. Retry is outlined
  // when continue stands beside it as the main action.
  return (
    <>
      <Button variant={isSettled ? 'default' : 'ghost'} aria-disabled={isStopping} {...leave} />
      {isAwaiting && retryable > 0 && (
        <Button variant={completed > 0 && !hasNotes ? 'outline' : 'default'} onClick={controller.retry}>
          {uiRetry()}
        </Button>
      )}
      {isAwaiting && completed > 0 && !hasNotes && (
        <Button onClick={controller.continueCreate}>{m.boardsDropContinue()}</Button>
      )}
    </>
  )
}
