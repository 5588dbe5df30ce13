import type { QueryClient } from '@tanstack/react-query'
import { addDays } from '#shared/calendar-domain/day'
import type { CalendarEventDraft } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { providerOf } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { externalEventsQuery } from './account-queries'
import { eventsOfDays } from './cached-days'
import { calendarDaysQuery } from './calendar-queries'

/** Whether the backend has an event just like this one. */
export async function isStored(draft: CalendarEventDraft, client: QueryClient, token: string): Promise<boolean> {
  const { from } = scheduleDayRange(draft.schedule)
  const range = { from, to: addDays(from, 1) }
  const events = providerOf(draft)
    ? await client.fetchQuery({ ...externalEventsQuery(range, [draft.calendarId ?? 'primary'], token), staleTime: 0 })
    : eventsOfDays(await client.fetchQuery({ ...calendarDaysQuery(range, token), staleTime: 0 }))
  return events.some((event) => isAsWritten(event, draft))
}
