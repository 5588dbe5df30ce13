import type { ExternalDeleteRequest, ExternalEventRequest } from '#shared/backend-api/external-calendars'
import { recreatesSeries } from '#shared/calendar-domain/series-recreation'
import {
  type CalendarEvent,
  type CalendarEventDraft,
  type CalendarEventPatch,
  type ExternalProvider,
  isReminderCleared,
  type ScopeChoice,
  withoutUndefined,
} from '../model/calendar-event'
import { serializeLocationGeo, toEventTime } from '../model/event-body'
import { clientTargetId, occurrenceDay, rawEventId, scheduleStart, seriesIdOf } from '../model/event-identity'
import { applyEventPatch, endsSeries } from '../series/series-patch'
import {
  type CreateIntent,
  createLockKey,
  type DeleteIntent,
  type ExternalTarget,
  lockKeyOf,
  normalizeCalendarId,
  type UpdateIntent,
} from '../sync/sync-snapshot'

/** A write to an external calendar, with what the page needs to show it before it is through. */
export type ExternalCreateCommand = Omit<CreateIntent, 'phase'> & { readonly request: ExternalEventRequest }
export type ExternalUpdateCommand = Omit<UpdateIntent, 'phase'> & { readonly request: ExternalEventRequest }
export type ExternalDeleteCommand = Omit<DeleteIntent, 'phase'> & { readonly request: ExternalDeleteRequest }
export type ExternalCommand = ExternalCreateCommand | ExternalUpdateCommand | ExternalDeleteCommand

type Writable = CalendarEventDraft & ScopeChoice & { readonly id?: string }

interface RequestOptions {
  readonly operationId: string
  readonly includeReminder?: boolean
  readonly omitTimeFields?: boolean | undefined
}

export function buildExternalEventRequest(
  event: Writable,
  { operationId, includeReminder = true, omitTimeFields = false }: RequestOptions,
): ExternalEventRequest {
  const { id, calendarId, title, locationGeo, recurrenceRule, editScope } = event
  const keepsTime = id !== undefined && omitTimeFields && editScope !== 'following'
  // An empty text clears what an existing event has.
  const textToSend = (text: string | undefined) => (id === undefined && !text ? undefined : text)
  return withoutUndefined<ExternalEventRequest>({
    provider: event.source === 'outlook' ? 'outlook' : 'google',
    operationId,
    calendarId,
    eventId: id && rawEventId(id),
    title,
    remark: textToSend(event.remark ?? event.note),
    location: textToSend(event.location),
    locationGeo: serializeLocationGeo(locationGeo),
    recurrenceRule: recurrenceRule ?? undefined,
    editScope,
    ...(includeReminder && { reminderMinutes: isReminderCleared(event) ? -1 : (event.reminderMinutes ?? null) }),
    ...(!keepsTime && toEventTime(event.schedule)),
  })
}

export function buildExternalCreate(
  draft: CalendarEventDraft,
  provider: ExternalProvider,
  { tempId, operationId, nowIso }: { readonly tempId: string; readonly operationId: string; readonly nowIso: string },
): ExternalCreateCommand {
  const calendarId = normalizeCalendarId(draft.calendarId)
  const { title, color, schedule } = draft
  const blank = { id: tempId, createdAt: nowIso, updatedAt: nowIso, title, color, schedule }
  return {
    kind: 'create',
    provider,
    calendarId,
    operationId,
    targetId: tempId,
    rawEventId: tempId,
    lockKey: createLockKey(provider, calendarId, operationId),
    request: buildExternalEventRequest({ ...draft, calendarId }, { operationId }),
    optimisticEvent: { ...applyEventPatch(blank, draft), operationId, syncStatus: 'pending' },
  }
}

export function buildExternalUpdate(
  cached: CalendarEvent,
  patch: CalendarEventPatch,
  provider: ExternalProvider,
  operationId: string,
): ExternalUpdateCommand {
  const { editScope } = patch
  const isSeries = seriesIdOf(cached) !== undefined
  const isEnding = endsSeries(patch)
  const isMoved =
    patch.schedule !== undefined &&
    !patch.omitTimeFields &&
    recreatesSeries(provider, scheduleStart(cached.schedule), scheduleStart(patch.schedule))
  const recreates = editScope === 'following' || (editScope === 'all' && isMoved)
  const expectRawEventIdChange = isSeries && !isEnding && recreates
  const repeatsAnew = isSeries && !isEnding && editScope === 'all' && Boolean(patch.recurrenceRule)
  const merged = {
    ...cached,
    ...patch,
    // Sent only when they change.
    location: patch.location,
    locationGeo: patch.locationGeo,
    recurrenceRule: editScope === 'single' ? undefined : (patch.recurrenceRule ?? (isEnding ? '' : undefined)),
    reminderMinutes: patch.reminderMinutes === undefined ? cached.reminderMinutes : patch.reminderMinutes,
  }
  const includeReminder = 'reminder' in patch || 'reminderMinutes' in patch
  const omitTimeFields = patch.omitTimeFields ?? patch.schedule === undefined
  return {
    ...targetOf(cached, provider, editScope),
    kind: 'update',
    operationId,
    lockKey: lockKeyOf(cached),
    anchorSchedule: cached.schedule,
    keepSeriesPreview: expectRawEventIdChange || repeatsAnew,
    expectRawEventIdChange,
    patch,
    request: buildExternalEventRequest(merged, { operationId, includeReminder, omitTimeFields }),
  }
}

export function buildExternalDelete(
  cached: CalendarEvent,
  { editScope }: ScopeChoice,
  provider: ExternalProvider,
  operationId: string,
): ExternalDeleteCommand {
  const target = targetOf(cached, provider, editScope)
  const { rawEventId: eventId } = target
  const { calendarId } = cached
  return {
    ...target,
    kind: 'delete',
    operationId,
    lockKey: lockKeyOf(cached),
    request: withoutUndefined<ExternalDeleteRequest>({ provider, calendarId, eventId, operationId, editScope }),
  }
}

function targetOf(
  cached: CalendarEvent,
  provider: ExternalProvider,
  editScope: ExternalTarget['editScope'],
): ExternalTarget {
  return {
    provider,
    calendarId: normalizeCalendarId(cached.calendarId),
    targetId: clientTargetId(cached),
    rawEventId: rawEventId(cached.id),
    seriesId: seriesIdOf(cached),
    editScope,
    anchorDay: occurrenceDay(cached),
  }
}
