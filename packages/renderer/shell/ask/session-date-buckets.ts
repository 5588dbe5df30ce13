import { type DayBucket, dayBucketOf } from '#renderer/messages/date-texts'
import type { SessionSummary } from '#shared/backend-api/agent-sessions'

const BUCKET_ORDER: readonly DayBucket[] = ['today', 'yesterday', 'older']

/** Groups chats by the local day of their last change. `offset` counts the chats of the earlier buckets. */
export function groupSessionsByDate<Session extends Pick<SessionSummary, 'updateTime'>>(
  all: readonly Session[],
  nowMs: number,
) {
  let count = 0
  return BUCKET_ORDER.flatMap((key) => {
    const sessions = all.filter(({ updateTime }) => dayBucketOf(Date.parse(updateTime), nowMs) === key)
    count += sessions.length
    return sessions.length === 0 ? [] : { key, sessions, offset: count - sessions.length }
  })
}
