import type { QueryClient } from '@tanstack/react-query'
import { addDays, earlierDay, laterDay } from '#shared/calendar-domain/day'
import type { EditorCard } from '../cards/card-state'
import { buildEventDraftFromForm, buildEventPatchFromForm } from '../editor/editor-form'
import type { CalendarEvent, CalendarEventDraft } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { clientTargetId, providerOf } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { applyEventPatch } from '../series/series-patch'
import type { GroupedTodos } from '../todos/grouped-todos'
import { externalEventsQuery } from './account-queries'
import { eventsOfDays } from './cached-days'
import { calendarApi } from './calendar-api'
import { groupedTodosQuery } from './calendar-queries'

export type UnansweredState = 'repeatable' | 'saved' | 'outdated'

/**
 * Whether a save can be repeated as it is: nobody has changed the edited event since. It is "saved" when the event has
 * all of it besides later changes. Fails while the backend cannot be read.
 */
export async function readUnanswered(card: EditorCard, client: QueryClient, token: string): Promise<UnansweredState> {
  const { form, initial, edited } = card
  if (form.kind === 'todo') {
    await readTodos(client, token)
    return 'repeatable'
  }
  const withEdit = (event: CalendarEvent) => applyEventPatch(event, buildEventPatchFromForm(form, initial))
  const written = edited ? withEdit(edited) : buildEventDraftFromForm(form)
  const events = await readEvents(client, token, edited ?? written, written)
  if (edited === undefined) return 'repeatable'
  const stored = events.find((event) => clientTargetId(event) === form.editEventId)
  if (stored === undefined) return 'outdated'
  // An edit that was made already can be made once more.
  if ([edited, written].some((known) => isAsWritten(stored, known))) return 'repeatable'
  return isAsWritten(stored, withEdit(stored)) ? 'saved' : 'outdated'
}

/** The todos as the backend has them now. */
export function readTodos(client: QueryClient, token: string): Promise<GroupedTodos> {
  return client.fetchQuery({ ...groupedTodosQuery(token), staleTime: 0, retry: false })
}

/**
 * Reads the event's calendar on the day on which it begins, and up to the day to which it may have been moved. It is no
 * query of the shown days, which other saves would end.
 */
export async function readEvents(
  client: QueryClient,
  token: string,
  event: CalendarEventDraft,
  moved = event,
): Promise<readonly CalendarEvent[]> {
  const { from: day } = scheduleDayRange(event.schedule)
  const { from: movedDay } = scheduleDayRange(moved.schedule)
  const range = { from: earlierDay(day, movedDay), to: addDays(laterDay(day, movedDay), 1) }
  return providerOf(event)
    ? client.fetchQuery({ ...externalEventsQuery(range, [event.calendarId ?? 'primary'], token), staleTime: 0 })
    : eventsOfDays(await calendarApi.page(range, token, {}))
}
