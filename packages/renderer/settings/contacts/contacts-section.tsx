import { useQuery } from '@tanstack/react-query'
import { memo, useCallback, useDeferredValue, useState } from 'react'
import { useAccessToken } from '#renderer/foundation/session/session'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { settingsContacts } from '#renderer/messages/settings'
import {
  compareContacts,
  compareContactsByFrequency,
  frequentContacts,
  matchesContactSearch,
} from '#renderer/notes/contacts/contact-index'
import type { Contact } from '#shared/backend-api/contacts'
import { SettingsDivider, SettingsLoadErrorRow } from '../rows'
import { SettingsSectionBlock } from '../section-block'
import { ContactEditor } from './contact-editor'
import { ContactList } from './contact-list'
import { contactRepo } from './contact-repo'
import { ContactListSkeleton, ContactsEmptyState, ContactsNoResults } from './contacts-states'
import { type ContactSort, ContactsToolbar } from './contacts-toolbar'
import { DeleteContactDialog } from './delete-contact-dialog'

type OpenDialog = { readonly kind: 'add' } | { readonly kind: 'edit' | 'delete'; readonly contact: Contact }

export function ContactsSection() {
  const token = useAccessToken()
  const { data: contacts, isError, refetch } = useQuery(contactRepo.listQuery(token))
  const [keyword, setKeyword] = useState('')
  const [sort, setSort] = useState<ContactSort>('alpha')
  const [dialog, setDialog] = useState<OpenDialog>()
  const shownKeyword = useDeferredValue(keyword)
  const close = () => setDialog(undefined)
  const add = () => setDialog({ kind: 'add' })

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
            <FoundContacts contacts={contacts} keyword={shownKeyword} sort={sort} onOpen={setDialog} />
          )}
          {contacts === undefined && (isError ? <SettingsLoadErrorRow onRetry={refetch} /> : <ContactListSkeleton />)}
        </>
      )}
      {dialog?.kind === 'delete' && (
        <DeleteContactDialog token={token} contact={dialog.contact} onClose={close} onDeleted={close} />
      )}
      {dialog !== undefined && dialog.kind !== 'delete' && (
        <ContactEditor token={token} contact={dialog.kind === 'edit' ? dialog.contact : undefined} onClose={close} />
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

/** Drawn anew only when its content changes, so that typing stays quick above thousands of contacts. */
const FoundContacts = memo(function FoundContacts({ contacts, keyword, sort, onOpen }: FoundContactsProps) {
  const edit = useCallback((contact: Contact) => onOpen({ kind: 'edit', contact }), [onOpen])
  const remove = useCallback((contact: Contact) => onOpen({ kind: 'delete', contact }), [onOpen])
  const isSearching = keyword.trim() !== ''
  const found = isSearching
    ? contacts.filter((contact) => matchesContactSearch(contact, keyword, getCurrentLocale()))
    : contacts
  if (found.length === 0) return <ContactsNoResults />
  const grouped = sort === 'alpha' && !isSearching
  return (
    <ContactList
      // Grouping sorts by itself.
      contacts={grouped ? found : found.toSorted(sort === 'alpha' ? compareContacts : compareContactsByFrequency)}
      frequentContacts={grouped ? frequentContacts(contacts) : []}
      grouped={grouped}
      onEdit={edit}
      onDelete={remove}
    />
  )
})
