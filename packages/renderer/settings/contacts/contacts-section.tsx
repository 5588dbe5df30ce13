/*
 * Shows the contacts settings: a toolbar with search and sort order, the list, and the dialogs for
 * adding, editing and deleting. The contacts come from a shared query, while keyword, sort order
 * and the open dialog are local state. `dialog` holds at most one dialog, and closing sets it back
 * to undefined. A form kept from earlier can reopen the editor with what was written.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import {
  compareContacts,
  compareContactsByFrequency,
  frequentContacts,
  matchesContactSearch,
} from '#renderer/data/contacts/contact-index'
import { contactRepo } from '#renderer/data/contacts/contact-repo'
import { useAccessToken } from '#renderer/foundation/session/session'
import { settingsContacts } from '#renderer/messages/settings'
import { type KeptForm, useKeptForm } from '#renderer/shell/leave/kept-form'
import { SettingsDivider, SettingsLoadErrorRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import type { Contact } from '#shared/backend-api/contacts'
import { CONTACT_FIELDS, type ContactField } from './contact-changes'
import { CONTACT_FORM, ContactEditor, type ContactForm } from './contact-editor'
import { ContactList } from './contact-list'
import { ContactListSkeleton, ContactsEmptyState, ContactsNoResults } from './contacts-states'
import { type ContactSort, ContactsToolbar } from './contacts-toolbar'
import { DeleteContactDialog } from './delete-contact-dialog'

/**
 * `written` carries the text of a kept form. Dialogs opened from the list or the add button go
 * without it.
 */
type OpenDialog =
  | { readonly kind: 'add'; readonly written?: ContactForm }
  | { readonly kind: 'edit'; readonly contact: Contact; readonly written?: ContactForm }
  | { readonly kind: 'delete'; readonly contact: Contact }

export function ContactsSection() {
  const token = useAccessToken()
  // The branches below test `contacts` before `isError`, so a failed refetch leaves a loaded list
  // on screen. The error row appears only when there is no data at all.
  const { data: contacts, isError, refetch } = useQuery(contactRepo.listQuery(token))
  const [keyword, setKeyword] = useState('')
  const [sort, setSort] = useState<ContactSort>('alpha')
  const [dialog, setDialog] = useState<OpenDialog>()
  const close = () => setDialog(undefined)
  const add = () => setDialog({ kind: 'add' })
  function openKept({ id, stored, written }: KeptForm<ContactField>): void {
    // A missing field counts as empty text and the written side is trimmed, so a contact without a
    // phone equals a form whose phone holds only spaces.
    const isSame = (contact: Contact) =>
      CONTACT_FIELDS.every((field) => (contact[field] ?? '') === written[field].trim())
    // Nothing opens when the list already holds what was written. For an edit only the contact
    // with that id counts; for a new contact, whose id is null, any contact with the same fields
    // does.
    if (contacts?.some((contact) => (id === null || id === contact.contactId) && isSame(contact))) return
    // The contact is rebuilt from the kept `stored` fields and not looked up in the list, so the
    // editor opens even if the list no longer has that id.
    setDialog(id === null ? { kind: 'add', written } : { kind: 'edit', contact: { contactId: id, ...stored }, written })
  }
  // The last argument says whether the list has loaded, which the comparison in `openKept` depends
  // on.
  useKeptForm(CONTACT_FORM, CONTACT_FIELDS, openKept, contacts !== undefined)

  return (
    <SettingsSectionBlock title={settingsContacts()}>
      {contacts?.length === 0 ? (
        <ContactsEmptyState onAdd={add} />
      ) : (
        <>
          <ContactsToolbar
            keyword={keyword}
            sort={sort}
            canAdd={contacts !== undefined}
            onKeywordChange={setKeyword}
            onSortChange={setSort}
            onAdd={add}
          />
          <SettingsDivider />
          {contacts !== undefined && (
            <FoundContacts contacts={contacts} keyword={keyword} sort={sort} onOpen={setDialog} />
          )}
          {contacts === undefined && (isError ? <SettingsLoadErrorRow onRetry={refetch} /> : <ContactListSkeleton />)}
        </>
      )}
      {dialog?.kind === 'delete' && (
        <DeleteContactDialog token={token} contact={dialog.contact} onClose={close} onDeleted={close} />
      )}
      {dialog !== undefined && dialog.kind !== 'delete' && (
        <ContactEditor
          token={token}
          contact={dialog.kind === 'edit' ? dialog.contact : undefined}
          written={dialog.written}
          onClose={close}
        />
      )}
    </SettingsSectionBlock>
  )
}

interface FoundContactsProps {
  readonly contacts: readonly Contact[]
  readonly keyword: string
  readonly sort: ContactSort
  readonly onOpen: (dialog: OpenDialog) => void
}

function FoundContacts({ contacts, keyword, sort, onOpen }: FoundContactsProps) {
  // `toSorted` returns a copy, because the array belongs to the query cache and must not be
  // reordered in place. The memo spares a new sort on each keystroke in the search field.
  const sorted = useMemo(
    () => contacts.toSorted(sort === 'alpha' ? compareContacts : compareContactsByFrequency),
    [contacts, sort],
  )
  // Taken from all contacts and not from the search results, so the keyword does not change it.
  const frequent = useMemo(() => frequentContacts(contacts), [contacts])
  // A keyword of spaces only is no search: the full list stays, and grouped if sorted by name.
  const isSearching = keyword.trim() !== ''
  const found = isSearching ? sorted.filter((contact) => matchesContactSearch(contact, keyword)) : sorted
  if (found.length === 0) return <ContactsNoResults />
  return (
    <ContactList
      contacts={found}
      frequentContacts={frequent}
      grouped={sort === 'alpha' && !isSearching}
      onEdit={(contact) => onOpen({ kind: 'edit', contact })}
      onDelete={(contact) => onOpen({ kind: 'delete', contact })}
    />
  )
}
