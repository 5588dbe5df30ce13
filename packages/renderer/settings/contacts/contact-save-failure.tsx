/*
 * Turns the error of a failed contact save into an alert, with a button to create the contact
 * again where that applies. The kind of error picks the sentence, and the presence of
 * `onCreateAgain` tells a new contact from an edited one.
 */
import { ContactChangeUnconfirmedError } from '#renderer/data/contacts/unconfirmed-error'
import { UserFacingError } from '#renderer/data/notes/note-errors'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { speakerNotes } from '#renderer/messages/audio-workspace'
import * as m from '#renderer/messages/contacts'
import { settingsEmail, settingsName, settingsPhone } from '#renderer/messages/settings'
import { uiListSeparator } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'

/**
 * The values are functions, so the text is looked up when the message is built. A field missing
 * here appears under its raw key.
 */
const FIELD_NAMES: Readonly<Record<string, () => string>> = {
  name: settingsName,
  email: settingsEmail,
  phone: settingsPhone,
  notes: speakerNotes,
  photo: m.contactPhoto,
}

/**
 * The order of the checks matters. An unconfirmed creation is answered before `fields` is read, so
 * an empty list means a missing contact only for edits. Fields `name` and `x` give the translated
 * name label, the list separator, then `x`.
 */
function describe(error: Error, isNew: boolean): string {
  if (error instanceof UserFacingError) return error.userMessage
  if (!(error instanceof ContactChangeUnconfirmedError)) return errorUserText(error, m.contactSaveFailed)
  if (isNew) return m.contactNotCreated()
  if (error.fields.length === 0) return m.contactGone()
  return m.contactNotSaved({
    fields: error.fields.map((field) => FIELD_NAMES[field]?.() ?? field).join(uiListSeparator()),
  })
}

interface ContactSaveFailureProps {
  readonly error: Error
  /** The change may have been saved all the same. */
  readonly isUncertain: boolean
  /** Given once a new contact has been sent. */
  readonly onCreateAgain: (() => void) | undefined
}

export function ContactSaveFailure({ error, isUncertain, onCreateAgain }: ContactSaveFailureProps) {
  // An unconfirmed error has its own wording, so the general note about an uncertain save is left
  // out for it.
  const isUnconfirmed = error instanceof ContactChangeUnconfirmedError
  return (
    <div role="alert" className="flex items-center gap-3 rounded-md bg-destructive-tint/10 p-2.5 text-xs/4.5">
      <div className="min-w-0 flex-1 text-destructive">
        <p>{describe(error, onCreateAgain !== undefined)}</p>
        {isUncertain && !isUnconfirmed && <p>{m.contactSaveUncertain()}</p>}
      </div>
      {isUnconfirmed && onCreateAgain && (
        <Button variant="outline" size="sm" onClick={onCreateAgain}>
          {m.contactCreateAgain()}
        </Button>
      )}
    </div>
  )
}
