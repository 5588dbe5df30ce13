import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useWithPendingChanges } from '#renderer/foundation/changes/pending-changes'
import type { DayRange } from '#shared/calendar-domain/day'
import type { CalendarAccount } from '../model/calendar-account'
import type { CalendarEvent } from '../model/calendar-event'
import { accountListQuery, externalEventsQuery } from './account-queries'

const NO_EVENTS: readonly CalendarEvent[] = []
const NO_ACCOUNTS: readonly CalendarAccount[] = []

export interface ExternalEvents {
  readonly events: readonly CalendarEvent[]
  readonly accounts: readonly CalendarAccount[]
  /** The events are the backend's answer for this very range. */
  readonly hasFetchedData: boolean
  readonly isError: boolean
  refetch(): void
}

/** The events of the linked calendars that the user wants to see. */
export function useExternalCalendarEvents(range: DayRange, token: string): ExternalEvents {
  const accountQuery = accountListQuery(token)
  const accountList = useQuery(accountQuery)
  const accounts = useWithPendingChanges(accountQuery.queryKey, accountList.data ?? NO_ACCOUNTS)
  const calendarIds = useMemo(() => {
    const shown = accounts.filter(({ connected, showEnabled }) => connected && showEnabled)
    return [...new Set(shown.flatMap(({ selectedCalendarIds }) => selectedCalendarIds))]
  }, [accounts])
  const events = useQuery(externalEventsQuery(range, calendarIds, token))
  const { data = NO_EVENTS, isPlaceholderData } = events
  const isShown = calendarIds.length > 0
  // The placeholder can hold a calendar that was just hidden.
  const shown = useMemo(
    () => (isPlaceholderData ? data.filter(({ calendarId = 'primary' }) => calendarIds.includes(calendarId)) : data),
    [data, isPlaceholderData, calendarIds],
  )
  return {
    accounts,
    events: isShown ? shown : NO_EVENTS,
    hasFetchedData: isShown && events.isSuccess && !isPlaceholderData,
    isError: accountList.isError || (isShown && events.isError),
    refetch() {
      if (accountList.isError) void accountList.refetch()
      if (events.isError) void events.refetch()
    },
  }
}
