import type { QueryClient } from '@tanstack/react-query'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import type { CardState, NewEntry, SentEntry } from '../cards/card-state'
import { buildEventDraftFromForm, buildTodoFromForm, type CalendarEditorForm } from '../editor/editor-form'
import type { CalendarDay, CalendarEvent } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { isRecurring, providerOf } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { isSameNewTodo, listTodos, type NewTodo, type TodoTarget } from '../todos/grouped-todos'
import type { CalendarTodoController } from '../todos/todo-controller'
import { externalQueryKeys } from './account-queries'
import { isInRange } from './cached-days'
import type { CalendarMutations } from './calendar-mutations'
import { calendarQueryKeys, groupedTodosQuery } from './calendar-queries'
import { setCalendarColor } from './event-colors'
import { readEvents, readTodos } from './read-stored'

export type SentEntries = ReturnType<typeof createSentEntries>

interface StoredEntry {
  readonly id: string
  isAsWritten(entry: NewEntry): boolean
  remove(): Promise<unknown>
}

export const isTodo = (entry: NewEntry): entry is NewTodo => 'content' in entry

const isSame = (one: NewEntry, other: NewEntry) => JSON.stringify(one) === JSON.stringify(other)

const copiesIn = (entries: readonly StoredEntry[], { draft, idsBefore }: SentEntry) =>
  entries.filter((entry) => entry.isAsWritten(draft) && !idsBefore?.includes(entry.id))

/** Finds out what has become of new events and todos whose answers were lost. */
export function createSentEntries(
  client: QueryClient,
  token: string,
  cards: Pick<CardState, 'waiting' | 'saving'>,
  events: Pick<CalendarMutations, 'remove'>,
  todos: Pick<CalendarTodoController, 'removeDouble'>,
) {
  const toStoredEvent = (event: CalendarEvent): StoredEntry => ({
    id: event.id,
    isAsWritten: (entry) => !isTodo(entry) && providerOf(event) === providerOf(entry) && isAsWritten(event, entry),
    remove: () => events.remove(event, isRecurring(event) ? { editScope: 'all' } : {}),
  })
  const toStoredTodo = (target: TodoTarget): StoredEntry => ({
    id: target.todo.todoId,
    isAsWritten: (entry) => isTodo(entry) && isSameNewTodo(target, entry),
    remove: () => todos.removeDouble(target.todo.todoId),
  })
  const cachedTodos = () => client.getQueryData(groupedTodosQuery(token).queryKey)

  /** What the page has around a new entry. Null when it has not read that. */
  function entriesAround(entry: NewEntry): readonly StoredEntry[] | null {
    if (isTodo(entry)) {
      const grouped = cachedTodos()
      return grouped ? listTodos(grouped).map(toStoredTodo) : null
    }
    const { from } = scheduleDayRange(entry.schedule)
    const queryKey = providerOf(entry) ? externalQueryKeys.eventsRoot : calendarQueryKeys.daysRoot
    const lists = client
      .getQueriesData<readonly (CalendarDay | CalendarEvent)[]>({ queryKey })
      .flatMap(([key, list]) => (list !== undefined && isInRange(key, from) ? [list] : []))
    const listed = lists.flat().flatMap((item) => ('events' in item ? item.events : item))
    return lists.length === 0 ? null : listed.map(toStoredEvent)
  }

  /** Those that the page listed when something was changed. The user can have changed or deleted them since. */
  const listed = new WeakSet<NewEntry>()
  pendingChangesOf(client).changes.subscribe(() => {
    for (const sent of [...cards.waiting.get(), ...cards.saving.get()].flatMap((card) => card.sent ?? [])) {
      if (copiesIn(entriesAround(sent.draft) ?? [], sent).length > 0) listed.add(sent.draft)
    }
  })

  async function findCopies(sent: SentEntry, wanted: NewEntry): Promise<readonly StoredEntry[]> {
    const { draft, idsBefore } = sent
    const stored = isTodo(draft)
      ? listTodos(await readTodos(client, token)).map(toStoredTodo)
      : (await readEvents(client, token, draft)).map(toStoredEvent)
    const equal = copiesIn(stored, sent)
    // One that the page had not seen can be older, and is not to be removed.
    return idsBefore === null ? equal.filter((entry) => entry.isAsWritten(wanted)).slice(0, 1) : equal
  }

  return {
    /** The new event or todo that the form describes. */
    fromForm: (form: CalendarEditorForm): NewEntry =>
      form.kind === 'todo' ? buildTodoFromForm(form, cachedTodos()?.groups ?? []) : buildEventDraftFromForm(form),

    /** Call it before the entry is sent. */
    add(sent: readonly SentEntry[], draft: NewEntry): readonly SentEntry[] {
      if (sent.some((earlier) => isSame(earlier.draft, draft))) return sent
      const equal = entriesAround(draft)?.filter((entry) => entry.isAsWritten(draft))
      return [...sent, { draft, idsBefore: equal?.map(({ id }) => id) ?? null }]
    },

    /** Leaves one entry if it is as the user wants it now, and returns whether there is one. */
    async settle(sent: readonly SentEntry[], draft: NewEntry): Promise<boolean> {
      const found = (await Promise.all(sent.map((each) => findCopies(each, draft)))).flat()
      const copies = [...new Map(found.map((copy) => [copy.id, copy])).values()]
      const kept = copies.find((copy) => copy.isAsWritten(draft))
      await Promise.all(copies.filter((copy) => copy !== kept).map((copy) => copy.remove()))
      // Only a save with an answer has noted its color.
      if (kept && !isTodo(draft) && !providerOf(draft)) setCalendarColor(kept.id, draft.color, token)
      return kept !== undefined || sent.some((each) => listed.has(each.draft) && isSame(each.draft, draft))
    },
  }
}
