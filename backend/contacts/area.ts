import type { Contact } from '#shared/backend-api/contacts'
import type { BackendArea } from '../area'
import { seedId } from '../notes/seed/seed-id'
import { addContactCalls } from './contact-calls'

interface StoredContact extends Omit<Contact, 'photo' | 'noteCount'> {
  photoKey?: string | null
}

declare module '../account/account-data' {
  interface AccountData {
    contacts: StoredContact[]
  }
}

const SAMPLE_CONTACTS: readonly Omit<StoredContact, 'contactId'>[] = [
  { name: 'Marit Oosterlee', phone: '+31 20 555 0142', notes: 'The last lock keeper. Best reached in the morning.' },
  {
    name: 'Joris Oosterlee',
    email: 'joris@ferry.example',
    notes: 'The lock keeper’s son. Can fetch her from the ferry on opening night.',
  },
  { name: 'Anouk de Wit', email: 'anouk@museum.example' },
  { name: '林晓潮' },
]

export const contactsArea: BackendArea = {
  emptyData: () => ({ contacts: [] }),
  start(services) {
    addContactCalls(services)
    return {
      seed({ data }) {
        data.contacts = SAMPLE_CONTACTS.map((contact) => ({ ...contact, contactId: seedId(contact.name) }))
      },
    }
  },
}
