import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { listGroupedTodos } from '#shared/backend-api/todos'
import { type DayRange, localDayOf } from '#shared/calendar-domain/day'
import { mapGroupedTodos } from '../todos/grouped-todos'
import { calendarApi } from './calendar-api'

const STALE_MS = 60_000

export const calendarQueryKeys = {
  daysRoot: ['calendar', 'days'] as const,
  days: ({ from, to }: DayRange, token: string) =>
    ['calendar', 'days', { from, to }, accessTokenDigest(token)] as const,
  todosRoot: ['calendar', 'todos'] as const,
  groupedTodos: (token: string) => ['calendar', 'todos', 'grouped', accessTokenDigest(token)] as const,
}

export function calendarDaysQuery(range: DayRange, token: string) {
  const today = localDayOf(Date.now())
  return queryOptions({
    queryKey: calendarQueryKeys.days(range, token),
    queryFn: (context) => calendarApi.page(range, token, withQueryFetchReporting(context, { allowNonGet: true })),
    enabled: token !== '',
    staleTime: STALE_MS,
    placeholderData: keepPreviousData,
    // The next start opens on today, so other periods are not worth the storage.
    meta: range.from <= today && today < range.to ? { persist: true } : undefined,
  })
}

export function groupedTodosQuery(token: string) {
  return queryOptions({
    queryKey: calendarQueryKeys.groupedTodos(token),
    queryFn: async (context) =>
      mapGroupedTodos(
        await callBackend(listGroupedTodos, { token, domain: 'todo', ...withQueryFetchReporting(context) }),
      ),
    enabled: token !== '',
    staleTime: STALE_MS,
  })
}

export function placeSearchQuery(keyword: string, token: string) {
  return queryOptions({
    queryKey: ['places', keyword, accessTokenDigest(token)],
    queryFn: (context) =>
      calendarApi.searchPlaces(keyword, token, withQueryFetchReporting(context, { allowNonGet: true })),
    enabled: token !== '' && keyword !== '',
    staleTime: STALE_MS,
    placeholderData: keepPreviousData,
    retry: false,
  })
}
