import { randomUUID } from 'node:crypto'
import type { UsageRecord } from '#shared/backend-api/usage'
import type { Account } from '../account/account-store'

/** Adds what the account has just used to its history. */
export function recordUse(
  { data }: Account,
  use: Pick<UsageRecord, 'feature' | 'tier' | 'amount' | 'sourceTitle'>,
): void {
  data.usage.unshift({ ...use, id: randomUUID(), createTime: Date.now(), direction: 'EXPENSE', muted: false })
}
