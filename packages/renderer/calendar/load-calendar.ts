import type { QueryClient } from '@tanstack/react-query'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { firstDayOfWeek } from '#renderer/messages/date-texts'
import { localDayOf } from '#shared/calendar-domain/day'
import { calendarViewSetting } from './calendar-preferences'
import type { CalendarSearch } from './calendar-search'
import { calendarDaysQuery, groupedTodosQuery } from './data/calendar-queries'
import { viewRange } from './model/calendar-view'

export async function loadCalendar(client: QueryClient, token: string, search: CalendarSearch): Promise<void> {
  const { date = localDayOf(Date.now()), view = calendarViewSetting.get() } = search
  const range = viewRange(view, date, firstDayOfWeek(getCurrentLocale()))
  void client.prefetchQuery(groupedTodosQuery(token))
  try {
    await client.ensureQueryData(calendarDaysQuery(range, token))
  } catch (error) {
    if (!isAbortError(error)) throw error
  }
}
