import { getUsageDetail, type UsageRecord } from '#shared/backend-api/usage'
import type { Account } from '../account/account-store'
import type { BackendArea } from '../area'

/** The source is named when it is shown, so that no title outlasts its note or chat. */
export interface StoredUse extends UsageRecord {
  readonly sourceId?: string
}

declare module '../account/account-data' {
  interface AccountData {
    /** Newest first. */
    usage: StoredUse[]
  }
}

function toRecord({ data }: Account, { sourceId = '', ...use }: StoredUse): UsageRecord {
  const source = data.notes[sourceId] ?? data.chatSessions[sourceId]
  return { ...use, sourceTitle: source?.title ?? use.sourceTitle }
}

export const usageArea: BackendArea = {
  emptyData: () => ({ usage: [] }),
  start({ routes }) {
    routes.read(getUsageDetail, ({ account, body: { bounds, category, page, size } }) => {
      const { from = 0, to = Number.POSITIVE_INFINITY } = bounds
      const records = account.data.usage.filter(
        ({ createTime, feature }) =>
          createTime >= from && createTime < to && (category === 'all' || feature === category),
      )
      const shown = records.slice((page - 1) * size, page * size)
      return { records: shown.map((use) => toRecord(account, use)), total: records.length }
    })
    return undefined
  },
}
