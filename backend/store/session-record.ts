import type { StoredRecord } from './account-records'

/** Sessions are stored like the data of an account that has no name. */
const ACCOUNT = ''

/** Of a page that runs in a browser and not in the application. */
const BROWSER_FIELD = 'browserSessions'

export function sessionRecord(id: number, token: string, account: string, isInBrowser = false): StoredRecord {
  const field = isInBrowser ? BROWSER_FIELD : 'sessions'
  return { id, account: ACCOUNT, field, key: token, place: null, value: account }
}

export const isSession = ({ account }: Pick<StoredRecord, 'account'>): boolean => account === ACCOUNT

export const isSessionInBrowser = ({ field }: Pick<StoredRecord, 'field'>): boolean => field === BROWSER_FIELD
