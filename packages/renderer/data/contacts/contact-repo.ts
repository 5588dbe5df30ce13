import { type QueryClient, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { createRandomId } from '#renderer/foundation/platform/client-id'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import type { CallBody } from '#shared/backend-api/call'
import { addContact, type Contact, deleteContact, editContact, listContacts } from '#shared/backend-api/contacts'

const domain = 'contact'
const STALE_MS = 60_000

export type NewContact = Omit<CallBody<typeof addContact>, 'contactId'> & { readonly contactId?: string }
export type ContactEdit = Omit<CallBody<typeof editContact>, 'contactId'>

export const createContactId = (): string => createRandomId().replaceAll('-', '')

/** A write that fails with `ApiBusinessError` had no effect. After any other failure it may have been applied. */
export const contactRepo = {
  listQuery: (token: string) =>
    queryOptions({
      queryKey: ['contact', 'list', accessTokenDigest(token)],
      queryFn: async (context): Promise<Contact[]> =>
        (await callBackend(listContacts, { token, domain, ...withQueryFetchReporting(context) })) ?? [],
      enabled: token !== '',
      staleTime: STALE_MS,
    }),

  /**
   * Returns the new id. Read the list back before reporting the contact as saved. With the `contactId` of an earlier
   * attempt it creates nothing that the attempt has created already.
   */
  add: (token: string, { contactId = createContactId(), ...fields }: NewContact): Promise<string> =>
    callBackend(addContact, { token, body: { ...fields, contactId }, domain }),

  async edit(token: string, contactId: string, fields: ContactEdit): Promise<void> {
    await callBackend(editContact, { token, body: { ...fields, contactId }, domain })
  },

  async delete(token: string, contactId: string): Promise<void> {
    await callBackend(deleteContact, { token, body: { contactId }, domain })
  },
}

/** Reads the list as it is now and caches it. The read is not shared with one that began before a write. */
export async function readContactsAfresh(client: QueryClient, token: string): Promise<Contact[]> {
  const contacts = (await callBackend(listContacts, { token, domain })) ?? []
  const { queryKey } = contactRepo.listQuery(token)
  await client.cancelQueries({ queryKey })
  client.setQueryData(queryKey, contacts)
  return contacts
}
