import type { QueryClient } from '@tanstack/react-query'
import type { SentEvent } from '../cards/card-state'
import type { CalendarDay, CalendarEvent, CalendarEventDraft } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { isRecurring, providerOf, uniqueEvents } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { externalQueryKeys } from './account-queries'
import { isInRange } from './cached-days'
import type { CalendarMutations } from './calendar-mutations'
import { calendarQueryKeys } from './calendar-queries'
import { setCalendarColor } from './event-colors'
import { readEvents } from './is-stored'

export type SentEvents = ReturnType<typeof createSentEvents>

/** Finds out what has become of new events whose answers were lost. */
export function createSentEvents(client: QueryClient, token: string, { remove }: Pick<CalendarMutations, 'remove'>) {
  /** The page's events around a new one. Null when it has not read that day. */
  function eventsAround(draft: CalendarEventDraft): readonly CalendarEvent[] | null {
    const { from } = scheduleDayRange(draft.schedule)
    const queryKey = providerOf(draft) ? externalQueryKeys.eventsRoot : calendarQueryKeys.daysRoot
    const lists = client
      .getQueriesData<readonly (CalendarDay | CalendarEvent)[]>({ queryKey })
      .flatMap(([key, list]) => (list !== undefined && isInRange(key, from) ? [list] : []))
    return lists.length === 0 ? null : lists.flat().flatMap((item) => ('events' in item ? item.events : item))
  }

  async function findCopies({ draft, idsBefore }: SentEvent, wanted: CalendarEventDraft) {
    const events = await readEvents(client, token, draft)
    const equal = events.filter((event) => isAsWritten(event, draft) && !idsBefore?.includes(event.id))
    // One that the page had not seen can be older, and is not to be removed.
    return idsBefore === null ? equal.filter((event) => isAsWritten(event, wanted)).slice(0, 1) : equal
  }

  return {
    /** Call it before the event is sent. */
    add(sent: readonly SentEvent[], draft: CalendarEventDraft): readonly SentEvent[] {
      const content = JSON.stringify(draft)
      if (sent.some((earlier) => JSON.stringify(earlier.draft) === content)) return sent
      const equal = eventsAround(draft)?.filter((event) => isAsWritten(event, draft))
      return [...sent, { draft, idsBefore: equal?.map(({ id }) => id) ?? null }]
    },

    /** Leaves one event if it is as the user wants it now, and returns whether there is one. */
    async settle(sent: readonly SentEvent[], draft: CalendarEventDraft): Promise<boolean> {
      const copies = uniqueEvents((await Promise.all(sent.map((each) => findCopies(each, draft)))).flat())
      const kept = copies.find((copy) => isAsWritten(copy, draft))
      const others = copies.filter((copy) => copy !== kept)
      await Promise.all(others.map((copy) => remove(copy, isRecurring(copy) ? { editScope: 'all' } : {})))
      // Only a save with an answer has noted its color.
      if (kept && !providerOf(kept)) setCalendarColor(kept.id, draft.color, token)
      return kept !== undefined
    },
  }
}
