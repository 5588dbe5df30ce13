import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { useAccountId } from '#renderer/foundation/session/session'
import type { DayNote } from '#shared/backend-api/calendar'
import type { DayRange } from '#shared/calendar-domain/day'
import type { CalendarAccount } from '../model/calendar-account'
import type { CalendarDay, CalendarEvent } from '../model/calendar-event'
import { eventsOfDays } from './cached-days'
import { calendarDaysQuery } from './calendar-queries'
import { colorRevision, readCalendarColors } from './event-colors'

const NO_DAYS: readonly CalendarDay[] = []
const NO_ACCOUNTS: readonly CalendarAccount[] = []

export interface CalendarEvents {
  readonly events: readonly CalendarEvent[]
  readonly accounts: readonly CalendarAccount[]
  readonly notesByDay: ReadonlyMap<string, readonly DayNote[]>
  /** Nothing is known about this range yet. The events may still be those of the last one. */
  readonly isPending: boolean
  readonly isError: boolean
  refetch(): void
}

/** Everything that a view shows for a range, each event once. */
export function useCalendarEvents(range: DayRange, token: string): CalendarEvents {
  const {
    data: days = NO_DAYS,
    isPending,
    isPlaceholderData,
    isError,
    refetch,
  } = useQuery(calendarDaysQuery(range, token))
  const revision = useStore(colorRevision)
  const accountId = useAccountId()

  // biome-ignore lint/correctness/useExhaustiveDependencies: the stored colors change with the revision and the account
  const events = useMemo(() => withStoredColors(eventsOfDays(days), token), [days, token, revision, accountId])
  const notesByDay = useMemo(() => new Map(days.map(({ date, notes }) => [date, notes])), [days])

  // Slot: the linked accounts, and their events and pending writes merged into `events`.
  return { events, accounts: NO_ACCOUNTS, notesByDay, isPending: isPending || isPlaceholderData, isError, refetch }
}

function withStoredColors(events: readonly CalendarEvent[], token: string): CalendarEvent[] {
  const colors = readCalendarColors(token)
  return events.map((event) => {
    const color = colors[event.id] ?? event.color
    return color === event.color ? event : { ...event, color }
  })
}
