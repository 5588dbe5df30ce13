import { addDays, daysBetween } from '#shared/calendar-domain/day'
import { endRuleBefore } from '#shared/calendar-domain/rrule'
import {
  type CalendarEvent,
  type CalendarEventPatch,
  type CalendarEventSchedule,
  isReminderCleared,
  type ScopeChoice,
  withoutUndefined,
} from '../model/calendar-event'
import { clientTargetId, isSameSeries, occurrenceDay, scheduleDay, scheduleStart } from '../model/event-identity'
import { shiftScheduleByDays } from './expand-event'

const NO_SERIES = {
  recurrenceInSubset: undefined,
  seriesEventId: undefined,
  editScopes: undefined,
  occurrenceKey: undefined,
  originalStart: undefined,
  originalStartDate: undefined,
  recurrencePreview: undefined,
  recurrencePreviewComplete: undefined,
}

export function endsSeries({ recurrenceRule, editScope }: CalendarEventPatch): boolean {
  return (recurrenceRule === null || recurrenceRule === '') && editScope !== 'single'
}

export function applyEventPatch(event: CalendarEvent, patch: CalendarEventPatch): CalendarEvent {
  const { omitTimeFields, editScope, occurrenceKey, ...fields } = withoutUndefined(patch)
  const merged = { ...event, ...fields }
  const hasReminder = !isReminderCleared(patch)
  return withoutUndefined<CalendarEvent>({
    ...merged,
    reminder: (hasReminder && merged.reminder) || undefined,
    reminderMinutes: hasReminder ? (merged.reminderMinutes ?? undefined) : undefined,
    recurrenceRule: merged.recurrenceRule || undefined,
    locationGeo: merged.locationGeo ?? undefined,
    ...(endsSeries(patch) && NO_SERIES),
  })
}

/**
 * How many days an edit moves the others of its series. An occurrence that was moved by itself before only hands its own
 * day on when a series begins with it and the edit changed that day.
 */
export function seriesShift(anchor: Pick<CalendarEvent, 'schedule'>, patch: CalendarEventPatch): number {
  const { schedule, editScope, occurrenceKey } = patch
  if (schedule === undefined || editScope === undefined || editScope === 'single') return 0
  const [shownDay, editedDay] = [scheduleDay(anchor.schedule), scheduleDay(schedule)]
  const handsDayOn = editScope === 'following' && shownDay !== editedDay
  return daysBetween((handsDayOn && occurrenceKey?.slice(0, 10)) || shownDay, editedDay)
}

/** The patch that was made on the anchor, with its time carried over to another member of the series. */
export function alignPatchToInstance(
  anchor: Pick<CalendarEvent, 'schedule'>,
  member: CalendarEvent,
  patch: CalendarEventPatch,
): CalendarEventPatch {
  if (patch.schedule === undefined || patch.editScope === 'single') return patch
  if (isSameSchedule(patch.schedule, anchor.schedule)) return { ...patch, schedule: undefined }
  const shift = seriesShift(anchor, patch)
  const day = shift === 0 ? scheduleDay(member.schedule) : addDays(occurrenceDay(member), shift)
  return { ...patch, schedule: shiftScheduleByDays(patch.schedule, daysBetween(scheduleDay(patch.schedule), day)) }
}

function isSameSchedule(a: CalendarEventSchedule, b: CalendarEventSchedule): boolean {
  if (a.kind === 'allDay') return b.kind === 'allDay' && a.date === b.date && a.endDate === b.endDate
  return b.kind === 'timed' && a.startUtc === b.startUtc && a.endUtc === b.endUtc
}

/** Whether an edit of the anchor with that scope reaches the event. */
export function isInScope(event: CalendarEvent, anchor: CalendarEvent, { editScope }: ScopeChoice): boolean {
  if (clientTargetId(event) === clientTargetId(anchor)) return true
  if (editScope === undefined || editScope === 'single' || !isSameSeries(event, anchor)) return false
  return editScope === 'all' || occurrenceDay(event) >= occurrenceDay(anchor)
}

/** A series ends before the anchor when the rest of it is deleted or becomes a series of its own. */
export function endSeriesBefore(
  events: readonly CalendarEvent[],
  anchor: CalendarEvent,
  { editScope }: ScopeChoice,
): readonly CalendarEvent[] {
  const { recurrenceRule, schedule } = anchor
  if (editScope !== 'following' || !recurrenceRule) return events
  const day = occurrenceDay(anchor)
  const ended = endRuleBefore(recurrenceRule, day, { ...scheduleStart(schedule), day })
  return events.map((event) =>
    isSameSeries(event, anchor) && occurrenceDay(event) < day ? { ...event, recurrenceRule: ended } : event,
  )
}

/** Returns the same list when the patch reaches none of its events. */
export function applyScopedPatch(
  events: readonly CalendarEvent[],
  anchor: CalendarEvent,
  patch: CalendarEventPatch,
): readonly CalendarEvent[] {
  if (!events.some((event) => isInScope(event, anchor, patch))) return events
  const dayShift = seriesShift(anchor, patch)

  return events.flatMap((event) => {
    if (!isInScope(event, anchor, patch)) return event
    const isAnchor = clientTargetId(event) === clientTargetId(anchor)
    if (!isAnchor && endsSeries(patch)) return []
    const patched = applyEventPatch(event, isAnchor ? patch : alignPatchToInstance(anchor, event, patch))
    if (dayShift === 0 || patched.occurrenceKey === undefined) return patched
    return { ...patched, occurrenceKey: addDays(occurrenceDay(event), dayShift) + patched.occurrenceKey.slice(10) }
  })
}

/**
 * The backend moves a whole series by the distance between the sent time and the occurrence's key. An occurrence that
 * was moved by itself is off its key already, so only the edit's own distance may count.
 */
export function alignSeriesSchedule(
  before: CalendarEventSchedule,
  edited: CalendarEventSchedule,
  occurrenceKey: string,
): CalendarEventSchedule {
  return shiftScheduleByDays(edited, daysBetween(scheduleDay(before), occurrenceKey.slice(0, 10)))
}
