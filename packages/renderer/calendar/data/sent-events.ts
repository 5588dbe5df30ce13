import type { QueryClient } from '@tanstack/react-query'
import type { SentEvent } from '../cards/card-state'
import type { CalendarDay, CalendarEvent, CalendarEventDraft } from '../model/calendar-event'
import { isRecurring, providerOf, uniqueEvents } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { externalQueryKeys } from './account-queries'
import { eventsOfDays } from './cached-days'
import type { CalendarMutations } from './calendar-mutations'
import { calendarQueryKeys } from './calendar-queries'
import { setCalendarColor } from './event-colors'
import { readEvents } from './is-stored'

export type SentEvents = ReturnType<typeof createSentEvents>

/** Finds out what has become of new events whose answers were lost. */
export function createSentEvents(client: QueryClient, token: string, { remove }: Pick<CalendarMutations, 'remove'>) {
  function knownEvents(): readonly CalendarEvent[] {
    const own = client.getQueriesData<readonly CalendarDay[]>({ queryKey: calendarQueryKeys.daysRoot })
    const external = client.getQueriesData<readonly CalendarEvent[]>({ queryKey: externalQueryKeys.eventsRoot })
    return [...own.flatMap(([, days = []]) => eventsOfDays(days)), ...external.flatMap(([, events = []]) => events)]
  }

  async function findCopies({ draft, idsBefore }: SentEvent): Promise<readonly CalendarEvent[]> {
    const events = await readEvents(client, token, draft)
    return events.filter((event) => isAsWritten(event, draft) && !idsBefore.includes(event.id))
  }

  return {
    /** Call it before the event is sent. */
    add(sent: readonly SentEvent[], draft: CalendarEventDraft): readonly SentEvent[] {
      const content = JSON.stringify(draft)
      if (sent.some((earlier) => JSON.stringify(earlier.draft) === content)) return sent
      const equal = knownEvents().filter((event) => isAsWritten(event, draft))
      return [...sent, { draft, idsBefore: equal.map(({ id }) => id) }]
    },

    /** Leaves one event if it is as the user wants it now, and returns whether there is one. */
    async settle(sent: readonly SentEvent[], draft: CalendarEventDraft): Promise<boolean> {
      const copies = uniqueEvents((await Promise.all(sent.map(findCopies))).flat())
      const kept = copies.find((copy) => isAsWritten(copy, draft))
      const others = copies.filter((copy) => copy !== kept)
      await Promise.all(others.map((copy) => remove(copy, isRecurring(copy) ? { editScope: 'all' } : {})))
      // Only a save with an answer has noted its color.
      if (kept && !providerOf(kept)) setCalendarColor(kept.id, draft.color, token)
      return kept !== undefined
    },
  }
}
