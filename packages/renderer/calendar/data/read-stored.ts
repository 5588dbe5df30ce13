import type { QueryClient } from '@tanstack/react-query'
import { addDays, earlierDay, laterDay } from '#shared/calendar-domain/day'
import type { EditorCard, SentEdit } from '../cards/card-state'
import type { CalendarEvent } from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { clientTargetId, providerOf, rawEventId } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { applyEventPatch } from '../series/series-patch'
import type { GroupedTodos } from '../todos/grouped-todos'
import { externalEventsQuery } from './account-queries'
import { eventsOfDays } from './cached-days'
import { calendarApi } from './calendar-api'
import type { CalendarMutations } from './calendar-mutations'
import { groupedTodosQuery } from './calendar-queries'

interface ReadOptions {
  readonly client: QueryClient
  readonly token: string
  readonly mutations: Pick<CalendarMutations, 'findEdited'>
}

/** An edit that was sent without an answer, as the backend can tell about it now. */
export interface SentEditState {
  readonly isMade: boolean
  /** The event that was edited. Undefined when it is gone. */
  readonly stored: CalendarEvent | undefined
}

/** Finds out what has become of the edit of an event. Fails while the backend cannot be read. */
export async function readSentEdit(
  { edited, patch, key }: SentEdit,
  { client, token, mutations }: ReadOptions,
): Promise<SentEditState> {
  const id = await mutations.findEdited(edited, patch, key)
  const events = await readEvents(client, token, edited, applyEventPatch(edited, patch))
  const isEdited = (event: CalendarEvent) => clientTargetId(event) === clientTargetId(edited)
  // The rest of a split series has a new id.
  const stored = events.find(isEdited) ?? events.find((event) => rawEventId(event.id) === id)
  return { isMade: id !== undefined, stored }
}

/**
 * Whether a save can be repeated as it is: it is known to the backend, or nobody has changed the edited event since.
 * Fails while the backend cannot be read.
 */
export async function canRepeatSave({ sentEdit }: EditorCard, options: ReadOptions): Promise<boolean> {
  if (sentEdit === undefined) {
    await readTodos(options.client, options.token)
    return true
  }
  const { isMade, stored } = await readSentEdit(sentEdit, options)
  return isMade || (stored !== undefined && isAsWritten(stored, sentEdit.edited))
}

/** The todos as the backend has them now. */
export async function readTodos(client: QueryClient, token: string): Promise<GroupedTodos> {
  const query = groupedTodosQuery(token)
  // An answer that is on its way may be from before.
  await client.cancelQueries(query)
  return client.fetchQuery({ ...query, staleTime: 0, retry: false })
}

/**
 * Reads the event's calendar on the day on which it begins, and up to the day to which it may have been moved. It is no
 * query of the shown days, which other saves would end.
 */
async function readEvents(
  client: QueryClient,
  token: string,
  event: CalendarEvent,
  moved: CalendarEvent,
): Promise<readonly CalendarEvent[]> {
  const { from: day } = scheduleDayRange(event.schedule)
  const { from: movedDay } = scheduleDayRange(moved.schedule)
  const range = { from: earlierDay(day, movedDay), to: addDays(laterDay(day, movedDay), 1) }
  return providerOf(event)
    ? client.fetchQuery({ ...externalEventsQuery(range, [event.calendarId ?? 'primary'], token), staleTime: 0 })
    : eventsOfDays(await calendarApi.page(range, token, {}))
}
