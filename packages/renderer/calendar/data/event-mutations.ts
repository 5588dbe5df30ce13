import type { QueryClient } from '@tanstack/react-query'
import type { CalendarEvent, CalendarEventDraft, CalendarEventPatch, ScopeChoice } from '../model/calendar-event'
import { buildInstanceKey, clientTargetId, isRecurring, resolveOccurrenceKey } from '../model/event-identity'
import { resolveEventWritability } from '../model/writability'
import { expandInRange } from '../series/expand-event'
import { applyEventPatch, applyScopedPatch, isInScope } from '../series/series-patch'
import { changeCachedEvents, type EventListChange } from './cached-days'
import type { calendarApi, SavedEvent } from './calendar-api'
import { calendarQueryKeys } from './calendar-queries'
import { buildUpdateCommand } from './update-command'

interface EventMutationsOptions {
  readonly client: QueryClient
  readonly token: string
  readonly api: Pick<typeof calendarApi, 'create' | 'update' | 'remove'>
}

export interface EventWrite<Result> {
  /** Resolves when the cache holds the change. */
  readonly shown: Promise<void>
  /** Rejects after the change was taken back. */
  readonly saved: Promise<Result>
}

export type EventMutations = ReturnType<typeof createEventMutations>

/** Writes to the user's own calendar. A change shows at once; requests go out one by one, since each needs a version. */
export function createEventMutations({ client, token, api }: EventMutationsOptions) {
  const allRanges = { queryKey: calendarQueryKeys.daysRoot }
  let lastRequest: Promise<unknown> = Promise.resolve()
  let runningCount = 0

  function write<Result>(change: EventListChange, submit: () => Promise<Result>): EventWrite<Result> {
    runningCount += 1
    const applied = client.cancelQueries(allRanges).then(() => changeCachedEvents(client, change))
    const turn = lastRequest

    async function save(): Promise<Result> {
      const undo = await applied
      await turn
      try {
        return await submit()
      } catch (error) {
        undo()
        throw error
      } finally {
        runningCount -= 1
        // An earlier refetch would hide the changes that are still waiting.
        if (runningCount === 0) void client.invalidateQueries(allRanges)
      }
    }

    const saved = save()
    lastRequest = Promise.allSettled([saved])
    return { shown: applied.then(() => {}), saved }
  }

  function create(draft: CalendarEventDraft): EventWrite<SavedEvent> {
    const tempId = `temp-${crypto.randomUUID()}`
    const now = new Date().toISOString()
    const { title, color, schedule } = draft
    const event = applyEventPatch({ id: tempId, createdAt: now, updatedAt: now, title, color, schedule }, draft)
    return write(
      (events, range) => [...events, ...expandInRange(event, range)],
      async () => {
        const saved = await api.create(draft, token)
        changeCachedEvents(client, (events) => replaceId(events, (candidate) => candidate.id === tempId, saved.id))
        return saved
      },
    )
  }

  function update(cached: CalendarEvent, patch: CalendarEventPatch): EventWrite<SavedEvent> {
    const { localTarget, optimisticPatch } = buildUpdateCommand(cached, patch)
    const startsSeries = !isRecurring(cached) && Boolean(patch.recurrenceRule)
    const isTarget = (event: CalendarEvent) => clientTargetId(event) === clientTargetId(cached)
    return write(
      (events, range) => {
        // The event may move into a range that did not hold it.
        const list = events.some(isTarget) ? events : [...events, cached]
        const patched = applyScopedPatch(list, cached, optimisticPatch)
        return startsSeries
          ? patched.flatMap((event) => (isTarget(event) ? expandInRange(event, range) : event))
          : patched
      },
      async () => {
        assertWritable(cached)
        return api.update(localTarget, token)
      },
    )
  }

  function remove(cached: CalendarEvent, { editScope, occurrenceKey }: ScopeChoice = {}): EventWrite<void> {
    const { id, version } = cached
    return write(
      (events) => events.filter((event) => !isInScope(event, cached, { editScope })),
      async () => {
        assertWritable(cached)
        if (cached.source !== 'app') throw new Error('Cannot delete calendar event without a supported source')
        await api.remove(
          { id, version, editScope, occurrenceKey: occurrenceKey ?? resolveOccurrenceKey(cached) },
          token,
        )
      },
    )
  }

  return { create, update, remove }
}

function assertWritable(event: CalendarEvent): void {
  if (!resolveEventWritability(event).writable) throw new Error('Calendar event is read-only')
}

function replaceId(
  events: readonly CalendarEvent[],
  matches: (event: CalendarEvent) => boolean,
  id: string,
): readonly CalendarEvent[] {
  if (!events.some(matches)) return events
  return events.map((event) =>
    matches(event) ? { ...event, id, instanceKey: buildInstanceKey(id, event.occurrenceKey), version: 0 } : event,
  )
}
