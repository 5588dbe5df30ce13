import { readLocalPreference, writeLocalPreference } from '../browser/local-preference'

const STORAGE_KEY = 'tessaloom.client-id'

let clientId: string | undefined

/** A random UUID in its text form. */
export function createRandomId(): string {
  return crypto.randomUUID()
}

/** Names this installation to the backend; where nothing can be stored it lasts as long as the page. */
export function getClientId(): string {
  clientId ??= readLocalPreference(STORAGE_KEY) || createStoredId()
  return clientId
}

function createStoredId(): string {
  const id = createRandomId()
  writeLocalPreference(STORAGE_KEY, id)
  return id
}
