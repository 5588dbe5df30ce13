import { type FormEvent, useState } from 'react'
import * as m from '#renderer/messages/note-actions'
import { useFormKeeping } from '#renderer/shell/leave/kept-form'
import { useDiscardQuestion } from '#renderer/shell/leave/use-discard-question'
import { Dialog, DialogContent, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { FormFooter } from '#renderer/ui/form-footer'
import { Input } from '#renderer/ui/input'
import { Textarea } from '#renderer/ui/textarea'
import type { NoteRecord } from '#shared/backend-api/notes'
import { findListedNote } from './find-listed-note'
import type { NoteActions } from './note-actions'
import { usePendingAction } from './use-pending-action'

export const SUMMARY_FORM = 'summary'
export const SUMMARY_FIELDS = ['summary'] as const

export interface NoteTextRequest {
  readonly note: Pick<NoteRecord, 'id'> & { readonly title?: string; readonly summary?: string }
  readonly field: 'title' | 'summary'
  /** What was in the dialog when a session ended. */
  readonly written?: string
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

function OpenDialog({
  note,
  field,
  written,
  actions,
  onClose,
}: NoteTextRequest & Omit<NoteTextDialogProps, 'request'>) {
  const [base, setBase] = useState(note[field] ?? '')
  const [text, setText] = useState(written ?? base)
  const { pending, run } = usePendingAction<'save'>()
  const focusReturn = useFocusReturn(undefined, () => findListedNote(note.id))
  const isUnchanged = text.trim() === base.trim()
  const isSaving = pending !== null
  // A title is quickly typed again.
  const isUnsaved = field === 'summary' && !isUnchanged
  const isKept = useFormKeeping(
    SUMMARY_FORM,
    isUnsaved ? { id: note.id, stored: { summary: base }, written: { summary: text } } : null,
  )
  const { close, question } = useDiscardQuestion({ isUnsaved, isSaving, isKept, onClose })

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
          <FormFooter saveLabel={m.noteSave()} isSaving={isSaving} onCancel={close} />
        </form>
        {question}
      </DialogContent>
    </Dialog>
  )
}
