import type { ReactNode } from 'react'
import { InterfaceIconClock } from '#renderer/icons/interface-icons'
import { contactsFrequent } from '#renderer/messages/contacts'
import { settingsContacts } from '#renderer/messages/settings'
import { groupContactsByInitial } from '#renderer/notes/contacts/contact-index'
import type { Contact } from '#shared/backend-api/contacts'
import { ContactRow, type ContactRowActions } from './contact-row'

interface ContactListProps extends ContactRowActions {
  readonly contacts: readonly Contact[]
  /** Shown above the letter groups, where they appear again. */
  readonly frequentContacts: readonly Contact[]
  readonly grouped: boolean
}

/** The contacts in the order given, or under the letters of the alphabet. */
export function ContactList({ contacts, frequentContacts, grouped, ...actions }: ContactListProps) {
  return (
    <ul aria-label={settingsContacts()} className="pb-2">
      {!grouped && contacts.map((contact) => <ContactRow key={contact.contactId} contact={contact} {...actions} />)}
      {grouped && frequentContacts.length > 0 && (
        <GroupHeader key="group-frequent">
          <InterfaceIconClock className="size-3.5" />
          {contactsFrequent()}
        </GroupHeader>
      )}
      {grouped &&
        frequentContacts.map((contact) => (
          <ContactRow key={`freq-${contact.contactId}`} idPrefix="freq-" contact={contact} {...actions} />
        ))}
      {grouped &&
        groupContactsByInitial(contacts).flatMap((group) => [
          <GroupHeader key={`group-${group.initial}`}>{group.initial}</GroupHeader>,
          ...group.contacts.map((contact) => <ContactRow key={contact.contactId} contact={contact} {...actions} />),
        ])}
    </ul>
  )
}

function GroupHeader({ children }: { children: ReactNode }) {
  return (
    <li
      role="presentation"
      aria-hidden="true"
      className="flex items-center gap-1.5 pt-4 pb-1 text-xs font-semibold text-muted-foreground first:pt-3"
    >
      {children}
    </li>
  )
}
