import type { CalendarEvents } from '../data/use-calendar-events'
import type { CalendarEvent } from '../model/calendar-event'
import { clientTargetId } from '../model/event-identity'
import { resolveEventWritability } from '../model/writability'
import type { TodoTarget } from '../todos/grouped-todos'

/** What the day, week and month views draw. */
export interface GridProps extends Pick<CalendarEvents, 'events' | 'accounts' | 'isPending'> {
  readonly days: readonly string[]
  readonly today: string
  readonly todosByDay: ReadonlyMap<string, readonly TodoTarget[]>
}

export function findWritableEvent({ events, accounts }: GridProps, eventId: string): CalendarEvent | undefined {
  const event = events.find((candidate) => clientTargetId(candidate) === eventId)
  return event && resolveEventWritability(event, accounts).writable ? event : undefined
}
