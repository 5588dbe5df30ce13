import { type FormEvent, useState } from 'react'
import { useRetainedValue } from '#renderer/foundation/browser/use-retained-value'
import * as m from '#renderer/messages/note-actions'
import { uiCancel } from '#renderer/messages/ui'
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
export function NoteTextDialog({ request, actions, onClose }: NoteTextDialogProps) {
  const shown = useRetainedValue(request)
  const { pending, run } = usePendingAction<'save'>()
  const focusReturn = useFocusReturn(undefined, () => findListedNote(shown?.note.id ?? ''))
  return (
    <Dialog open={request !== null} onOpenChange={() => pending === null && onClose()} disablePointerDismissal>
      <DialogContent {...focusReturn}>
        {shown && (
          <NoteTextForm
            key={`${shown.note.id} ${shown.field}`}
            {...shown}
            isSaving={pending !== null}
            onSave={(text) => run('save', () => actions.edit(shown.note.id, { [shown.field]: text }))}
            onClose={onClose}
          />
        )}
      </DialogContent>
    </Dialog>
  )
}

interface NoteTextFormProps extends NoteTextRequest {
  isSaving: boolean
  /** Resolves to whether the text was saved. */
  onSave: (text: string) => Promise<boolean>
  onClose: () => void
}

function NoteTextForm({ note, field, isSaving, onSave, onClose }: NoteTextFormProps) {
  const [text, setText] = useState(note[field])

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault()
    const isUnchanged = text.trim() === note[field].trim()
    if (isUnchanged || (await onSave(text.trim()))) onClose()
  }

  return (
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
        <Button variant="ghost" disabled={isSaving} onClick={onClose}>
          {uiCancel()}
        </Button>
        <Button type="submit" disabled={isSaving}>
          {isSaving && <Spinner />}
          {m.noteSave()}
        </Button>
      </DialogFooter>
    </form>
  )
}
