import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import type {
  CalendarDay,
  CalendarEvent,
  CalendarEventDraft,
  CalendarEventPatch,
  CalendarEventSchedule,
  ScopeChoice,
} from '../model/calendar-event'
import { scheduleDayRange } from '../model/day-placement'
import { clientTargetId, isRecurring, resolveOccurrenceKey } from '../model/event-identity'
import { isAsWritten } from '../model/same-event'
import { resolveEventWritability } from '../model/writability'
import { expandInRange } from '../series/expand-event'
import { applyEventPatch, applyScopedPatch, isInScope } from '../series/series-patch'
import { changeDays, type EventListChange, eventsOfDays, isInRange } from './cached-days'
import type { calendarApi, SavedEvent } from './calendar-api'
import { calendarQueryKeys } from './calendar-queries'
import { buildUpdateCommand } from './update-command'

interface EventMutationsOptions {
  readonly client: QueryClient
  readonly token: string
  readonly api: Pick<typeof calendarApi, 'create' | 'update' | 'remove'>
}

export type EventMutations = ReturnType<typeof createEventMutations>

/** Writes to the user's own calendar. A change shows at once; requests go out one by one, since each needs a version. */
export function createEventMutations({ client, token, api }: EventMutationsOptions) {
  const pending = pendingChangesOf(client)
  const inTurn = createKeyedQueue()
  const cachedRanges = () => client.getQueriesData<readonly CalendarDay[]>({ queryKey: calendarQueryKeys.daysRoot })

  function write<Result>(
    change: EventListChange,
    submit: () => Promise<Result>,
    confirm: (result: Result) => EventListChange = () => change,
  ): Promise<Result> {
    const applying = (apply: EventListChange) => (days: readonly CalendarDay[], queryKey: QueryKey) =>
      changeDays(days, queryKey, apply)
    return pending.run<readonly CalendarDay[], Result>({
      queryKey: calendarQueryKeys.daysRoot,
      apply: applying(change),
      send: () => inTurn('events', submit),
      confirm: (result) => applying(confirm(result)),
      isSendSure: true,
    })
  }

  /** The event as the backend has it: what it was shown with may have been refused since. */
  function storedEvent(shown: CalendarEvent): CalendarEvent {
    const isShown = (event: CalendarEvent) => clientTargetId(event) === clientTargetId(shown)
    for (const [, days = []] of cachedRanges()) {
      const stored = eventsOfDays(days).find(isShown)
      if (stored !== undefined) return stored
    }
    return shown
  }

  /** Undefined when no cached range holds the time. */
  function knownIdsAround(schedule: CalendarEventSchedule): string[] | undefined {
    const { from } = scheduleDayRange(schedule)
    const around = cachedRanges().filter(([queryKey, days]) => days !== undefined && isInRange(queryKey, from))
    return around.length === 0 ? undefined : around.flatMap(([, days = []]) => eventsOfDays(days).map(({ id }) => id))
  }

  function create(draft: CalendarEventDraft): Promise<SavedEvent> {
    const now = new Date().toISOString()
    const { title, color, schedule } = draft
    const blank = { id: `temp-${crypto.randomUUID()}`, createdAt: now, updatedAt: now, title, color, schedule }
    const event = applyEventPatch(blank, draft)
    const idsBefore = new Set(knownIdsAround(schedule))
    // A list can have the event before the answer is here.
    const isListed = (listed: CalendarEvent) => !idsBefore.has(listed.id) && isAsWritten(listed, draft)
    const adding =
      (added: CalendarEvent): EventListChange =>
      (events, range) =>
        events.some((listed) => listed.id === added.id || isListed(listed))
          ? events
          : [...events, ...expandInRange(added, range)]
    return write(
      adding(event),
      () => api.create(draft, token, knownIdsAround(schedule)),
      ({ id }) => adding({ ...event, id, version: 0 }),
    )
  }

  function update(cached: CalendarEvent, patch: CalendarEventPatch): Promise<SavedEvent> {
    const { optimisticPatch } = buildUpdateCommand(cached, patch)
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
        return api.update(buildUpdateCommand(storedEvent(cached), patch).localTarget, token)
      },
    )
  }

  function remove(cached: CalendarEvent, { editScope, occurrenceKey }: ScopeChoice = {}): Promise<void> {
    return write(
      (events) => events.filter((event) => !isInScope(event, cached, { editScope })),
      async () => {
        assertWritable(cached)
        if (cached.source !== 'app') throw new Error('Cannot delete calendar event without a supported source')
        const { id, version, schedule } = storedEvent(cached)
        const occurrence = occurrenceKey ?? resolveOccurrenceKey(cached)
        await api.remove({ id, version, schedule, editScope, occurrenceKey: occurrence }, token)
      },
    )
  }

  return { create, update, remove }
}

function assertWritable(event: CalendarEvent): void {
  if (!resolveEventWritability(event).writable) throw new Error('Calendar event is read-only')
}
