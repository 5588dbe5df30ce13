import { randomUUID } from 'node:crypto'
import type { Account } from '../account/account-store'
import type { StoredUse } from './area'

/** Adds what the account has just used to its history. */
export function recordUse({ data }: Account, use: Pick<StoredUse, 'feature' | 'tier' | 'amount' | 'sourceId'>): void {
  data.usage.unshift({ ...use, id: randomUUID(), createTime: Date.now(), direction: 'EXPENSE', muted: false })
}
