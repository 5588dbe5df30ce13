import type { CalendarProvider } from '../backend-api/external-calendars'
import type { SeriesStart } from './rrule'

type Start = Pick<SeriesStart, 'day' | 'allDay'>

/** Whether the provider answers an edit of a whole series with a new series, under another id. */
export function recreatesSeries(provider: CalendarProvider, before: Start, after: Start): boolean {
  return provider === 'google' ? before.allDay !== after.allDay : before.day !== after.day
}
