import { getCurrentLocale } from '#renderer/messages/current-locale'
import { voiceHistoryToday, voiceHistoryYesterday } from '#renderer/messages/voice-input-history'
import type { VoiceInputHistorySnapshot } from '#shared/ipc/voice-input'

export type HistoryEntry = VoiceInputHistorySnapshot['entries'][number]

/** The list as it is drawn: the entries of a day follow its name. */
export type HistoryRow =
  | { readonly kind: 'day'; readonly key: string; readonly label: string }
  | { readonly kind: 'entry'; readonly key: string; readonly entry: HistoryEntry }

function startOfDay(timestamp: number): number {
  return new Date(timestamp).setHours(0, 0, 0, 0)
}

function dayLabel(dayMs: number, nowMs: number): string {
  const today = startOfDay(nowMs)
  if (dayMs === today) return voiceHistoryToday()
  if (dayMs === startOfDay(today - 1)) return voiceHistoryYesterday()
  return new Intl.DateTimeFormat(getCurrentLocale(), { weekday: 'long', day: 'numeric', month: 'long' }).format(dayMs)
}

export function toHistoryRows(entries: readonly HistoryEntry[], nowMs: number): HistoryRow[] {
  const rows: HistoryRow[] = []
  let lastDayMs: number | null = null
  for (const entry of entries) {
    const dayMs = startOfDay(entry.timestamp)
    if (dayMs !== lastDayMs) rows.push({ kind: 'day', key: `day ${dayMs}`, label: dayLabel(dayMs, nowMs) })
    lastDayMs = dayMs
    rows.push({ kind: 'entry', key: entry.id, entry })
  }
  return rows
}
