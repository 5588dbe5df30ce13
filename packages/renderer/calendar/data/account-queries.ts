import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { CALENDAR_ACCOUNTS_KEY, EXTERNAL_EVENTS_KEY } from '#renderer/oauth/calendar-connection'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import * as api from '#shared/backend-api/external-calendars'
import { addDays, type DayRange } from '#shared/calendar-domain/day'
import { type CalendarAccount, mapCalendarAccount } from '../model/calendar-account'
import { mapServerCalendarEvent } from '../model/map-server-event'

const STALE_MS = 60_000
const domain = 'calendar'

export const externalQueryKeys = {
  accountsRoot: CALENDAR_ACCOUNTS_KEY,
  eventsRoot: EXTERNAL_EVENTS_KEY,
  events: ({ from, to }: DayRange, calendarIds: readonly string[], token: string) =>
    [...EXTERNAL_EVENTS_KEY, { from, to }, calendarIds, accessTokenDigest(token)] as const,
}

export function accountListQuery(token: string) {
  return queryOptions({
    queryKey: [...externalQueryKeys.accountsRoot, accessTokenDigest(token)],
    async queryFn(context): Promise<CalendarAccount[]> {
      const reporting = withQueryFetchReporting(context)
      const accounts = await callBackend(api.listCalendarAccounts, { token, domain, ...reporting })
      return (accounts ?? []).flatMap((account) => mapCalendarAccount(account) ?? [])
    },
    enabled: token !== '',
    staleTime: STALE_MS,
    // At a later start the calendar's side panel is whole at once, and its todos do not jump.
    meta: { persist: (accounts: CalendarAccount[]) => accounts.map(({ reusableConnector, ...account }) => account) },
  })
}

export function externalEventsQuery(range: DayRange, calendarIds: readonly string[], token: string) {
  return queryOptions({
    queryKey: externalQueryKeys.events(range, calendarIds, token),
    async queryFn(context) {
      const body = { startDate: range.from, endDate: addDays(range.to, -1), calendarIds: [...calendarIds] }
      const reporting = withQueryFetchReporting(context, { allowNonGet: true })
      const reply = await callBackend(api.listExternalEvents, { token, domain, body, ...reporting })
      return (reply?.events ?? []).flatMap((event) => mapServerCalendarEvent(event) ?? [])
    },
    enabled: token !== '' && calendarIds.length > 0,
    staleTime: STALE_MS,
    placeholderData: keepPreviousData,
  })
}
