import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dateText, dayBucketOf } from '#renderer/messages/date-texts'
import { voiceHistoryToday, voiceHistoryYesterday } from '#renderer/messages/voice-input-history'
import type { VoiceInputHistorySnapshot } from '#shared/ipc/voice-input'

export type HistoryEntry = VoiceInputHistorySnapshot['entries'][number]

/** The list as it is drawn: the entries of a day follow its name. */
export type HistoryRow =
  | { readonly kind: 'day'; readonly key: string; readonly label: string }
  | { readonly kind: 'entry'; readonly key: string; readonly entry: HistoryEntry }

const olderDay = dateText({ weekday: 'long', day: 'numeric', month: 'long' })

function dayLabel(dayMs: number, nowMs: number): string {
  const bucket = dayBucketOf(dayMs, nowMs)
  if (bucket === 'older') return olderDay(dayMs, getCurrentLocale())
  return bucket === 'today' ? voiceHistoryToday() : voiceHistoryYesterday()
}

export function toHistoryRows(entries: readonly HistoryEntry[], nowMs: number): HistoryRow[] {
  const rows: HistoryRow[] = []
  let lastDayMs: number | null = null
  for (const entry of entries) {
    const dayMs = new Date(entry.timestamp).setHours(0, 0, 0, 0)
    if (dayMs !== lastDayMs) rows.push({ kind: 'day', key: `day ${dayMs}`, label: dayLabel(dayMs, nowMs) })
    lastDayMs = dayMs
    rows.push({ kind: 'entry', key: entry.id, entry })
  }
  return rows
}
