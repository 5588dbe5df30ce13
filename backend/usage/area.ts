import { getUsageDetail, type UsageRecord } from '#shared/backend-api/usage'
import type { Account } from '../account/account-store'
import type { BackendArea } from '../area'
import { seedId } from '../notes/seed/seed-id'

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

const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS
const SEEDED_DAYS = 90

const USES: readonly Pick<UsageRecord, 'feature' | 'tier' | 'amount' | 'sourceTitle'>[] = [
  { feature: 'chat', tier: 'pro', amount: 12, sourceTitle: 'How do other tide mills explain their gates?' },
  { feature: 'dictation', amount: 2 },
  { feature: 'transcription', amount: 34.5, sourceTitle: 'Interview with the last lock keeper' },
  { feature: 'chat', tier: 'lite', amount: 1, sourceTitle: 'What is left to do before the opening?' },
  { feature: 'chat', tier: 'max', amount: 48, sourceTitle: 'Write an order for the rooms as a note' },
]

/** One use a day, and credits on every thirtieth. The oldest credits have been used up, and so are muted. */
function sampleUsage(now: number): UsageRecord[] {
  return Array.from({ length: SEEDED_DAYS }, (_, day): UsageRecord => {
    const entry = { id: seedId(`usage ${day}`), createTime: now - day * DAY_MS - HOUR_MS }
    if (day % 30 === 6) {
      return { ...entry, feature: 'monthly', direction: 'INCOME', amount: 1000, muted: day > 60 }
    }
    return { ...entry, feature: 'dictation', amount: 2, ...USES[day % USES.length], direction: 'EXPENSE', muted: false }
  })
}

function toRecord({ data }: Account, { sourceId = '', ...use }: StoredUse): UsageRecord {
  const source = data.notes[sourceId] ?? data.chatSessions[sourceId]
  return { ...use, sourceTitle: source?.title ?? use.sourceTitle }
}

export const usageArea: BackendArea = {
  emptyData: () => ({ usage: [] }),
  start({ routes, isClosed }) {
    routes.read(getUsageDetail, ({ account, body: { bounds, category, page, size } }) => {
      const { from = 0, to = Number.POSITIVE_INFINITY } = bounds
      const records = account.data.usage.filter(
        ({ createTime, feature }) =>
          createTime >= from && createTime < to && (category === 'all' || feature === category),
      )
      const shown = records.slice((page - 1) * size, page * size)
      return { records: shown.map((use) => toRecord(account, use)), total: records.length }
    })

    return {
      seed({ data }) {
        // A user's own server gives no credits.
        data.usage = sampleUsage(Date.now()).filter(({ direction }) => !isClosed || direction === 'EXPENSE')
      },
    }
  },
}
