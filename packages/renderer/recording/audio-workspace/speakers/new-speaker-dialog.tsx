/*
 * Asks for a name and notes, then creates a contact and assigns it to the speaker in one call. The
 * typed values are local state; unsaved notes are also handed to the form keeping, under a name
 * built from the memo and the speaker, and put back when the dialog opens again. A successful
 * submit closes the dialog. A failed one leaves it open and remembers the attempt, so that the
 * next submit can reuse a contact that was already created.
 */
import { useQuery } from '@tanstack/react-query'
import { type SubmitEvent, useRef, useState } from 'react'
import { contactRepo } from '#renderer/data/contacts/contact-repo'
import { isSameContactName } from '#renderer/data/contacts/ensure-contact'
import { useAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/audio-workspace'
import { contactNotesTooLong } from '#renderer/messages/contacts'
import { useFormKeeping, useKeptForm } from '#renderer/shell/leave/kept-form'
import { useDiscardQuestion } from '#renderer/shell/leave/use-discard-question'
import { Dialog, DialogContent, DialogTitle } from '#renderer/ui/dialog'
import { FormFooter } from '#renderer/ui/form-footer'
import { Input } from '#renderer/ui/input'
import { Textarea } from '#renderer/ui/textarea'
import { CONTACT_NAME_MAX_LENGTH, CONTACT_NOTES_MAX_LENGTH } from '#shared/backend-api/contacts'
import type { SpeakerAssignment } from './use-speaker-assignment'

/**
 * These must match the keys of `written`, which is what gets kept and read back.
 */
const SPEAKER_FIELDS = ['name', 'notes'] as const

interface NewSpeakerDialogProps {
  speakerId: string
  initialName: string
  speakerAssignment: SpeakerAssignment
  onClose(): void
}

export function NewSpeakerDialog({ speakerId, initialName, speakerAssignment, onClose }: NewSpeakerDialogProps) {
  // Until the list has loaded it is empty, and no name counts as taken.
  const { data: candidates = [] } = useQuery(contactRepo.listQuery(useAccessToken()))
  const nameField = useRef<HTMLInputElement>(null)
  const [typedName, setTypedName] = useState(initialName)
  const [notes, setNotes] = useState('')
  const [isSubmitting, setSubmitting] = useState(false)
  // Undefined until a submit fails. The `contactId` inside can be undefined too, and a retry then
  // passes no existing contact.
  const [failed, setFailed] = useState<{ name: string; contactId: string | undefined }>()
  // A name is quickly typed again.
  const isUnsaved = notes.trim() !== ''
  const written = { name: typedName, notes }
  const formName = `speaker.${speakerAssignment.memoId}.${speakerId}`
  // Spoken words look for the field again by its id, and belong to this speaker alone.
  const notesId = `${formName}.notes`
  // Null while the notes are blank, so a typed name alone is not kept.
  const isKept = useFormKeeping(formName, isUnsaved ? { id: null, stored: { name: '', notes: '' }, written } : null)
  // Cancel and the dialog's own ways of closing all go through `close`, which can ask first. A
  // successful submit calls `onClose` directly, as nothing is lost then.
  const { close, question } = useDiscardQuestion({ isUnsaved, isSaving: isSubmitting, isKept, onClose })
  // Nothing else opens this dialog again, so the speaker's next one shows what was lost.
  useKeptForm(formName, SPEAKER_FIELDS, (kept) => {
    // A name given by the caller wins over the kept one.
    if (initialName === '') setTypedName(kept.written.name)
    setNotes(kept.written.notes)
  })

  // The checks and the request use the trimmed name, while the counter shows the typed length: "
  // Ann " counts as 5 but is sent as "Ann".
  const name = typedName.trim()
  // A failed attempt may have created the contact, which must not count as a duplicate of itself.
  const isRetry = failed !== undefined && isSameContactName(failed.name, name)
  // During a submit the list may already contain the contact being created, so the check rests
  // until it is over. If "Ann" failed, submitting "Ann" again is a retry, but "Bob" is checked
  // like a new name.
  const isDuplicate =
    name !== '' && !isSubmitting && !isRetry && candidates.some((contact) => isSameContactName(contact.name, name))
  // The field has no maximum length, so a long text is accepted whole and flagged rather than cut
  // off.
  const areNotesTooLong = notes.length > CONTACT_NOTES_MAX_LENGTH
  const canSubmit = name !== '' && !isDuplicate && !areNotesTooLong && !isSubmitting

  async function submit(event: SubmitEvent): Promise<void> {
    event.preventDefault()
    // The form has `noValidate`, so `required` does not hold back an empty name; this check does.
    if (!canSubmit) return
    setSubmitting(true)
    // Only the same name takes over the contact of the failed attempt. After a change of name the
    // id is left out, so the old contact is not assigned under the new name.
    const existingContactId = isRetry ? failed.contactId : undefined
    const { ok, contactId } = await speakerAssignment.createAndAssignSpeaker({
      speakerId,
      name,
      notes,
      existingContactId,
    })
    // This relies on failures arriving as `ok: false`. A rejection would skip this line and leave
    // the fields read-only.
    setSubmitting(false)
    if (ok) onClose()
    else setFailed({ name, contactId })
  }

  // The dialog is open for as long as it is mounted, so `onClose` has to unmount it. React events
  // bubble through the component tree even out of a portal, so clicks inside are stopped before
  // they reach the handlers of the components around it.
  return (
    <Dialog open disablePointerDismissal onOpenChange={close}>
      <DialogContent data-audio-workspace="" initialFocus={nameField} onClick={(event) => event.stopPropagation()}>
        <DialogTitle>{m.speakerNew()}</DialogTitle>
        <form noValidate className="flex flex-col gap-4" onSubmit={(event) => void submit(event)}>
          <div className="flex flex-col gap-1.5 text-xs">
            <div className="flex justify-between">
              <label htmlFor="new-speaker-name" className="font-medium">
                {m.speakerName()}
              </label>
              <span className="text-subtle-foreground tabular-nums">{`${typedName.length}/${CONTACT_NAME_MAX_LENGTH}`}</span>
            </div>
            <Input
              ref={nameField}
              id="new-speaker-name"
              required
              maxLength={CONTACT_NAME_MAX_LENGTH}
              placeholder={m.speakerName()}
              value={typedName}
              readOnly={isSubmitting}
              aria-invalid={isDuplicate}
              aria-describedby={isDuplicate ? 'new-speaker-error' : undefined}
              onChange={({ target }) => setTypedName(target.value)}
            />
            {isDuplicate && (
              <p id="new-speaker-error" role="alert" className="text-destructive">
                {m.speakerNameTaken()}
              </p>
            )}
          </div>
          <div className="flex flex-col gap-1.5 text-xs">
            <label htmlFor={notesId} className="font-medium">
              {m.speakerNotes()}
            </label>
            <Textarea
              id={notesId}
              rows={3}
              placeholder={m.speakerNotesPlaceholder()}
              value={notes}
              readOnly={isSubmitting}
              aria-invalid={areNotesTooLong}
              aria-describedby={areNotesTooLong ? 'new-speaker-notes-error' : undefined}
              onChange={({ target }) => setNotes(target.value)}
            />
            {areNotesTooLong && (
              <p id="new-speaker-notes-error" role="alert" className="text-destructive">
                {contactNotesTooLong({ max: CONTACT_NOTES_MAX_LENGTH, length: notes.length })}
              </p>
            )}
          </div>
          <FormFooter saveLabel={m.speakerAdd()} canSave={canSubmit} isSaving={isSubmitting} onCancel={close} />
        </form>
        {question}
      </DialogContent>
    </Dialog>
  )
}
