import { useLayoutEffect, useRef } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import type { CardState, DetailCard } from '../cards/card-state'
import type { CalendarEvent } from '../model/calendar-event'
import { clientTargetId } from '../model/event-identity'
import { isSameSchedule } from '../series/series-patch'

/** The same event under the id that a save or a split of its series gave it. */
function findSuccessor(events: readonly CalendarEvent[], former: CalendarEvent): CalendarEvent | undefined {
  return events.find(
    (event) =>
      event.clientEventId === former.id ||
      (event.title === former.title &&
        event.calendarId === former.calendarId &&
        isSameSchedule(event.schedule, former.schedule)),
  )
}

/** The event of the open detail card. The card follows it to a new id, and closes when it is gone. */
export function useEventDetailBinding(
  detail: CardState['detail'],
  events: readonly CalendarEvent[],
): { card: DetailCard; event: CalendarEvent } | null {
  const card = useStore(detail)
  const remembered = useRef<CalendarEvent | undefined>(undefined)
  const event =
    card === null
      ? undefined
      : (events.find((candidate) => clientTargetId(candidate) === card.eventId) ??
        (remembered.current && findSuccessor(events, remembered.current)))

  useLayoutEffect(() => {
    remembered.current = event
    if (card === null) return
    if (event === undefined) detail.set(null)
    else if (clientTargetId(event) !== card.eventId) detail.set({ ...card, eventId: clientTargetId(event) })
  }, [detail, card, event])

  return card && event ? { card, event } : null
}
