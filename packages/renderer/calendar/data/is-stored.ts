import type { QueryClient } from '@tanstack/react-query'
import { addDays, earlierDay, laterDay } from '#shared/calendar-domain/day'
import type { EditorCard } from '../cards/card-state'
import {
  buildEventDraftFromForm,
  buildEventPatchFromForm,
  buildTodoFromForm,
  type CalendarEditorForm,
} from '../editor/editor-form'
import type { CalendarEvent, CalendarEventDraft } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { clientTargetId, providerOf } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { applyEventPatch } from '../series/series-patch'
import { isSameNewTodo, listTodos } from '../todos/grouped-todos'
import { externalEventsQuery } from './account-queries'
import { eventsOfDays } from './cached-days'
import { calendarDaysQuery, groupedTodosQuery } from './calendar-queries'
import { setCalendarColor } from './event-colors'

/** What became of a save without an answer. "changed" means that somebody else has changed the edited event since. */
export type SaveOutcome = 'saved' | 'unsaved' | 'changed'

/** Whether the backend has an event or a todo just like the new one in the form. */
export async function isStored(form: CalendarEditorForm, client: QueryClient, token: string): Promise<boolean> {
  if (form.kind === 'todo') {
    const todos = await client.fetchQuery({ ...groupedTodosQuery(token), staleTime: 0 })
    const written = buildTodoFromForm(form, todos.groups)
    return listTodos(todos).some((target) => isSameNewTodo(target, written))
  }
  const draft = buildEventDraftFromForm(form)
  const stored = (await readEvents(client, token, draft)).find((event) => isAsWritten(event, draft))
  // Only a save with an answer has noted its color.
  if (stored !== undefined && !providerOf(stored)) setCalendarColor(stored.id, draft.color, token)
  return stored !== undefined
}

export async function findOutcome(card: EditorCard, client: QueryClient, token: string): Promise<SaveOutcome> {
  const { form, initial, edited } = card
  if (edited === undefined) return (await isStored(form, client, token)) ? 'saved' : 'unsaved'
  const written = applyEventPatch(edited, buildEventPatchFromForm(form, initial))
  const events = await readEvents(client, token, edited, written)
  const stored = events.find((event) => clientTargetId(event) === form.editEventId)
  // An edit that was made already can be made once more.
  return stored && [edited, written].some((known) => isAsWritten(stored, known)) ? 'unsaved' : 'changed'
}

/** Reads the event's calendar on the day on which it begins, and up to the day to which it may have been moved. */
async function readEvents(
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
    : eventsOfDays(await client.fetchQuery({ ...calendarDaysQuery(range, token), staleTime: 0 }))
}
