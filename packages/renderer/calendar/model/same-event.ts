import { reminderToMinutes } from '../reminders/reminder'
import { type CalendarEvent, type CalendarEventDraft, isReminderCleared, type ScopeChoice } from './calendar-event'
import { toCalendarEventBody } from './event-body'

/** Whether the stored event has everything that was written into it. */
export function isAsWritten(stored: CalendarEvent, written: CalendarEventDraft & ScopeChoice): boolean {
  const contentOf = (event: CalendarEventDraft) => JSON.stringify(comparableContent(event, written))
  return contentOf(stored) === contentOf(written)
}

function comparableContent(event: CalendarEventDraft, { editScope }: ScopeChoice): unknown[] {
  const body = toCalendarEventBody(event)
  const time = body.allDay ? [body.startDate, body.endDate] : [body.start, body.end]
  const { reminder, reminderMinutes, recurrenceRule } = event
  const minutes = isReminderCleared(event) ? null : (reminderMinutes ?? (reminder && reminderToMinutes(reminder)))
  // One occurrence keeps the rule of its series, and the rest of a split series gets a rule of its own.
  const rule = editScope === 'single' || (editScope === 'following' ? Boolean(recurrenceRule) : recurrenceRule || null)
  const place = [body.location || null, body.locationGeo?.name ?? null, body.locationGeo?.address ?? null]
  return [body.title, ...time, ...place, body.remark || null, minutes ?? null, rule]
}
