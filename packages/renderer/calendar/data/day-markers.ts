import type { CalendarEvent } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'

const DAY_MARKERS = ['event', 'todo', 'note'] as const
export type DayMarker = (typeof DAY_MARKERS)[number]

interface MarkerSources {
  readonly events: readonly CalendarEvent[]
  readonly noteDays: ReadonlySet<string>
  readonly todoDays: ReadonlySet<string | null>
}

/** Days without a marker are left out. */
export function computeDayMarkers(
  days: readonly string[],
  { events, noteDays, todoDays }: MarkerSources,
): Map<string, DayMarker[]> {
  const ranges = events.map(({ schedule }) => scheduleDayRange(schedule))
  const markers = new Map<string, DayMarker[]>()
  for (const day of days) {
    const has = {
      event: ranges.some(({ from, to }) => from <= day && day < to),
      todo: todoDays.has(day),
      note: noteDays.has(day),
    }
    const found = DAY_MARKERS.filter((marker) => has[marker])
    if (found.length > 0) markers.set(day, found)
  }
  return markers
}
