/*
 * Draws one contact of the list: avatar, name, an optional second line, a note count and the edit
 * and delete buttons. The row keeps no state and hands the whole contact back through its
 * callbacks, so the parent decides what opens.
 */
import type { ComponentType } from 'react'
import { ContactAvatar } from '#renderer/data/contacts/contact-avatar'
import { contactSecondaryLine } from '#renderer/data/contacts/contact-index'
import { InterfaceIconPencil, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/contacts'
import { Button } from '#renderer/ui/button'
import type { Contact } from '#shared/backend-api/contacts'

export interface ContactRowActions {
  readonly onEdit: (contact: Contact) => void
  readonly onDelete: (contact: Contact) => void
}

interface ContactRowProps extends ContactRowActions {
  readonly contact: Contact
  /** Tells the ids of a contact that is listed twice apart. */
  readonly idPrefix?: string
}

export function ContactRow({ contact, idPrefix = '', onEdit, onDelete }: ContactRowProps) {
  // A contact without a note count is treated as having 0, and a count of 0 shows no label.
  const { contactId, name, photo, noteCount = 0 } = contact
  // The icon buttons point to this id, so a screen reader can tell whose edit or delete button has
  // focus. It must be unique on the page: a contact `a1` listed a second time with the prefix
  // `top-` gets `top-contact-a1` beside `contact-a1`.
  const nameId = `${idPrefix}contact-${contactId}`
  const details = contactSecondaryLine(contact)
  return (
    <div className="-mx-2 flex h-full items-center gap-3 rounded-md px-2 hover:bg-foreground/3">
      <ContactAvatar name={name} photo={photo} />
      <div className="min-w-0 flex-1">
        <p id={nameId} title={name} className="truncate text-row font-medium">
          {name}
        </p>
        {details !== '' && (
          <p title={details} className="truncate text-xs text-muted-foreground">
            {details}
          </p>
        )}
      </div>
      {noteCount > 0 && (
        <span className="shrink-0 text-xs text-subtle-foreground tabular-nums">
          {m.contactNoteCount({ count: noteCount })}
        </span>
      )}
      <div className="flex shrink-0 gap-1">
        <ContactRowIconButton
          label={m.contactEdit()}
          describedBy={nameId}
          icon={InterfaceIconPencil}
          onClick={() => onEdit(contact)}
        />
        <ContactRowIconButton
          label={m.contactDelete()}
          describedBy={nameId}
          icon={InterfaceIconTrash}
          onClick={() => onDelete(contact)}
        />
      </div>
    </div>
  )
}

interface ContactRowIconButtonProps {
  readonly label: string
  readonly describedBy: string
  readonly icon: ComponentType<{ className?: string }>
  readonly onClick: () => void
}

/**
 * The `after` layer enlarges the clickable area without changing the layout. At Tailwind's default
 * spacing it adds 2px on each side and 8px above and below. The row leaves a 4px gap between the
 * buttons, so the two areas meet but do not overlap; widen one only together with the other.
 */
function ContactRowIconButton({ label, describedBy, icon: Icon, onClick }: ContactRowIconButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={label}
      aria-describedby={describedBy}
      data-tip={label}
      className="relative after:absolute after:-inset-x-0.5 after:-inset-y-2"
      onClick={onClick}
    >
      <Icon className="size-4" />
    </Button>
  )
}
