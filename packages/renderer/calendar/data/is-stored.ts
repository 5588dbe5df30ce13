import type { QueryClient } from '@tanstack/react-query'
import { addDays } from '#shared/calendar-domain/day'
import { buildEventDraftFromForm, buildTodoFromForm, type CalendarEditorForm } from '../editor/editor-form'
import { scheduleDayRange } from '../model/day-placement'
import { providerOf } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { isSameNewTodo, listTodos } from '../todos/grouped-todos'
import { externalEventsQuery } from './account-queries'
import { eventsOfDays } from './cached-days'
import { calendarDaysQuery, groupedTodosQuery } from './calendar-queries'

/** Whether the backend has an event or a todo just like the new one in the form. */
export async function isStored(form: CalendarEditorForm, client: QueryClient, token: string): Promise<boolean> {
  if (form.kind === 'todo') {
    const todos = await client.fetchQuery({ ...groupedTodosQuery(token), staleTime: 0 })
    const written = buildTodoFromForm(form, todos.groups)
    return listTodos(todos).some((target) => isSameNewTodo(target, written))
  }
  const draft = buildEventDraftFromForm(form)
  const { from } = scheduleDayRange(draft.schedule)
  const range = { from, to: addDays(from, 1) }
  const events = providerOf(draft)
    ? await client.fetchQuery({ ...externalEventsQuery(range, [draft.calendarId ?? 'primary'], token), staleTime: 0 })
    : eventsOfDays(await client.fetchQuery({ ...calendarDaysQuery(range, token), staleTime: 0 }))
  return events.some((event) => isAsWritten(event, draft))
}
