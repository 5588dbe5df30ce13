import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import type { Contact } from '#shared/backend-api/contacts'
import { ContactChangeUnconfirmedError } from './unconfirmed-error'

export type ContactCreation =
  | { readonly ok: true; readonly contactId: string }
  /** `contactId` is set when the backend acknowledged the contact. Pass it to the next attempt. */
  | { readonly ok: false; readonly contactId?: string; readonly error: unknown }

interface EnsureContactOptions {
  readonly name: string
  readonly acknowledgedId: string | undefined
  add(): Promise<string>
  readList(): Promise<readonly Contact[]>
}

export function isSameContactName(one: string, other: string): boolean {
  const fold = (name: string) => name.trim().toLocaleLowerCase(getCurrentLocale())
  return fold(one) === fold(other)
}

/**
 * Finds or creates the contact with this name. It succeeds only when the list holds the contact, and a retry after a
 * lost reply creates no second one. Never rejects.
 */
export async function ensureContact(options: EnsureContactOptions): Promise<ContactCreation> {
  const findByName = async () =>
    (await options.readList()).find(({ name }) => isSameContactName(name, options.name))?.contactId

  async function create(): Promise<string> {
    try {
      return await options.add()
    } catch (error) {
      const committedId = error instanceof ApiBusinessError ? undefined : await findByName()
      if (committedId === undefined) throw error
      return committedId
    }
  }

  let contactId = options.acknowledgedId
  try {
    contactId ??= (await findByName()) ?? (await create())
    const isListed = (await options.readList()).some((contact) => contact.contactId === contactId)
    return isListed ? { ok: true, contactId } : { ok: false, contactId, error: new ContactChangeUnconfirmedError() }
  } catch (error) {
    return { ok: false, contactId, error }
  }
}
