import { dayBucketOf } from '#renderer/messages/date-texts'
import type { SessionSummary } from '#shared/backend-api/agent-sessions'
import { groupBy } from '#shared/state/group-by'

/** A month is its first day, as "2026-05-01"; "older" holds what has no date. */
export type SessionBucketKey = 'today' | 'yesterday' | 'older' | `${number}-${string}-01`

function bucketOf(updateTime: string, nowMs: number): SessionBucketKey {
  const day = new Date(updateTime)
  if (Number.isNaN(day.getTime())) return 'older'
  const bucket = dayBucketOf(day.getTime(), nowMs)
  return bucket === 'older' ? `${day.getFullYear()}-${String(day.getMonth() + 1).padStart(2, '0')}-01` : bucket
}

/** Groups chats by the local day of their last change, and before yesterday by month. `offset` counts the earlier ones. */
export function groupSessionsByDate<Session extends Pick<SessionSummary, 'updateTime'>>(
  all: readonly Session[],
  nowMs: number,
) {
  const groups = groupBy(all, ({ updateTime }) => bucketOf(updateTime, nowMs))
  const months = [...groups.keys()].filter((key) => key.endsWith('-01')).sort()
  let offset = 0
  return (['today', 'yesterday', ...months.reverse(), 'older'] as const).flatMap((key) => {
    const sessions = groups.get(key) ?? []
    offset += sessions.length
    return sessions.length === 0 ? [] : { key, sessions, offset: offset - sessions.length }
  })
}
