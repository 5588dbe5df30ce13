import { type FormEvent, useState } from 'react'
import * as m from '#renderer/messages/note-actions'
import { uiCancel } from '#renderer/messages/ui'
import { useDiscardQuestion } from '#renderer/shell/leave/use-discard-question'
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
  const { pending, run } = usePendingAction<'save'>()
  const focusReturn = useFocusReturn(undefined, () => findListedNote(note.id))
  const isUnchanged = text.trim() === base.trim()
  const isSaving = pending !== null
  // A title is quickly typed again.
  const { close, question } = useDiscardQuestion({ isUnsaved: field === 'summary' && !isUnchanged, isSaving, onClose })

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

  return (
    <Dialog open onOpenChange={close} disablePointerDismissal>
      <DialogContent {...focusReturn}>
        <form className="flex flex-col gap-4" onSubmit={save}>
          <DialogTitle>{field === 'title' ? m.noteRenameTitle() : m.noteEditSummary()}</DialogTitle>
          {field === 'title' ? (
            <Input
              aria-label={m.noteTitleField()}
              value={text}
              readOnly={isSaving}
              onChange={({ target }) => setText(target.value)}
              onFocus={({ target }) => target.select()}
            />
          ) : (
            <Textarea
              aria-label={m.noteSummaryField()}
              className="max-h-72 min-h-28"
              value={text}
              readOnly={isSaving}
              onChange={({ target }) => setText(target.value)}
            />
          )}
          <DialogFooter>
            <Button variant="ghost" disabled={isSaving} onClick={close}>
              {uiCancel()}
            </Button>
            <Button type="submit" disabled={isSaving}>
              {isSaving && <Spinner />}
              {m.noteSave()}
            </Button>
          </DialogFooter>
        </form>
        {question}
      </DialogContent>
    </Dialog>
  )
}
