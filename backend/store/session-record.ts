import type { StoredRecord } from './account-records'

/** Sessions are stored like the data of an account that has no name. */
const ACCOUNT = ''

export function sessionRecord(id: number, token: string, account: string): StoredRecord {
  return { id, account: ACCOUNT, field: 'sessions', key: token, place: null, value: account }
}

export const isSession = ({ account }: Pick<StoredRecord, 'account'>): boolean => account === ACCOUNT
