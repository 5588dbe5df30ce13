import { chatTodayAt, chatYesterdayAt } from '#renderer/messages/chat'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dayBucketOf, shortDateTime, timeLabel } from '#renderer/messages/date-texts'

/** The empty text for a time that cannot be read. */
export function formatChatTime(serverTime: string | undefined): string {
  const atMs = Date.parse(serverTime ?? '')
  if (Number.isNaN(atMs)) return ''
  const locale = getCurrentLocale()
  const bucket = dayBucketOf(atMs, Date.now())
  if (bucket === 'older') return shortDateTime(atMs, locale)
  return (bucket === 'today' ? chatTodayAt : chatYesterdayAt)({ time: timeLabel(atMs, locale) })
}
