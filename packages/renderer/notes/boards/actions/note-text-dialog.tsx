import { type FormEvent, useState } from 'react'
import * as m from '#renderer/messages/note-actions'
import { uiCancel } from '#renderer/messages/ui'
import { DiscardTextDialog } from '#renderer/shell/leave/discard-text-dialog'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { Input } from '#renderer/ui/input'
import { Spinner } from '#renderer/ui/spinner'
import { Textarea } from '#renderer/ui/textarea'
import type { NoteRecord } from '#shared/backend-api/notes'
import { findListedNote } from './find-listed-note'
import type { NoteActions } from './note-actions'
import { usePendingAction } from './use-pending-action'

export interface NoteTextRequest {
  readonly note: NoteRecord
  readonly field: 'title' | 'summary'
}

interface NoteTextDialogProps {
  request: NoteTextRequest | null
  actions: NoteActions
  onClose: () => void
}

/** Edits a note's title or summary. It stays open until the text is saved, also after a failure. */
export function NoteTextDialog({ request, ...props }: NoteTextDialogProps) {
  return request && <OpenDialog {...request} {...props} />
}

function OpenDialog({ note, field, actions, onClose }: NoteTextRequest & Omit<NoteTextDialogProps, 'request'>) {
  const [text, setText] = useState(note[field])
  const [base, setBase] = useState(text)
  const [isDiscarding, setDiscarding] = useState(false)
  const { pending, run } = usePendingAction<'save'>()
  const focusReturn = useFocusReturn(undefined, () => findListedNote(note.id))
  const isUnchanged = text.trim() === base.trim()

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault()
    const send = () =>
      field === 'title'
        ? actions.edit(note.id, { title: text.trim() })
        : actions.editSummary(note.id, { text: text.trim(), base, showBoth })
    if (isUnchanged || (await run('save', send))) onClose()
  }

  function showBoth(both: string, stored: string): void {
    setText(both)
    setBase(stored)
  }

  function close(): void {
    if (pending !== null) return
    // A title is quickly typed again.
    if (field === 'title' || isUnchanged) onClose()
    else setDiscarding(true)
  }

  return (
    <Dialog open onOpenChange={close} disablePointerDismissal>
      <DialogContent {...focusReturn}>
        <form className="flex flex-col gap-4" onSubmit={save}>
          <DialogTitle>{field === 'title' ? m.noteRenameTitle() : m.noteEditSummary()}</DialogTitle>
          {field === 'title' ? (
            <Input
              aria-label={m.noteTitleField()}
              value={text}
              onChange={({ target }) => setText(target.value)}
              onFocus={({ target }) => target.select()}
            />
          ) : (
            <Textarea
              aria-label={m.noteSummaryField()}
              className="max-h-72 min-h-28"
              value={text}
              onChange={({ target }) => setText(target.value)}
            />
          )}
          <DialogFooter>
            <Button variant="ghost" disabled={pending !== null} onClick={close}>
              {uiCancel()}
            </Button>
            <Button type="submit" disabled={pending !== null}>
              {pending !== null && <Spinner />}
              {m.noteSave()}
            </Button>
          </DialogFooter>
        </form>
        <DiscardTextDialog open={isDiscarding} onOpenChange={setDiscarding} onDiscard={onClose} />
      </DialogContent>
    </Dialog>
  )
}
