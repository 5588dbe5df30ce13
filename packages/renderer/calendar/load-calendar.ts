import type { QueryClient } from '@tanstack/react-query'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { firstDayOfWeek } from '#renderer/messages/date-texts'
import { localDayOf } from '#shared/calendar-domain/day'
import { calendarViewSetting } from './calendar-preferences'
import type { CalendarSearch } from './calendar-search'
import { calendarDaysQuery, groupedTodosQuery } from './data/calendar-queries'
import { viewRange } from './model/calendar-view'

/** Starts what the page will read. The page does not wait for it. */
export function loadCalendar(client: QueryClient, token: string, search: CalendarSearch): void {
  // A search without a date means today on the device, and one without a view falls back to the
  // stored setting. The range depends on both, so they are settled first.
  const { date = localDayOf(Date.now()), view = calendarViewSetting.get() } = search
  const range = viewRange(view, date, firstDayOfWeek(getCurrentLocale()))
  void client.prefetchQuery(calendarDaysQuery(range, token))
  void client.prefetchQuery(groupedTodosQuery(token))
}
