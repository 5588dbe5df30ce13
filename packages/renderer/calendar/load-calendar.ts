import type { QueryClient } from '@tanstack/react-query'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { firstDayOfWeek } from '#renderer/messages/date-texts'
import { withinBudget } from '#shared/async/within-budget'
import { localDayOf } from '#shared/calendar-domain/day'
import { calendarViewSetting } from './calendar-preferences'
import type { CalendarSearch } from './calendar-search'
import { calendarDaysQuery, groupedTodosQuery } from './data/calendar-queries'
import { viewRange } from './model/calendar-view'

const PATIENCE_MS = 1000

export async function loadCalendar(client: QueryClient, token: string, search: CalendarSearch): Promise<void> {
  const { date = localDayOf(Date.now()), view = calendarViewSetting.get() } = search
  const range = viewRange(view, date, firstDayOfWeek(getCurrentLocale()))
  void client.prefetchQuery(groupedTodosQuery(token))
  // A late answer does not hold back the page, which then waits for it by itself.
  const days = await withinBudget(client.ensureQueryData(calendarDaysQuery(range, token)), PATIENCE_MS)
  if (days.kind === 'failed' && !isAbortError(days.error)) throw days.error
}
