import { type DayNote, EDIT_SCOPES, type ServerEvent } from '#shared/backend-api/calendar'
import { type DayRange, earlierDay, laterDay, listDays } from '#shared/calendar-domain/day'
import { parseRecurrence } from '#shared/calendar-domain/rrule'
import { zonedDayOf } from '#shared/calendar-domain/zoned-time'
import type { Account } from '../account/account-store'
import { recordingLengthOf, type StoredNote } from '../notes/stored-note'
import { coveredDays, moveToDay, type Occurrence, occurrencesNear, type StoredEvent, startDayOf } from './stored-event'

/** The events and notes of each day in the viewer's zone. Days without any are left out. */
export function listCalendar(account: Account, range: DayRange, viewerZone: string | undefined) {
  const days = new Map(listDays(range).map((date) => [date, createDay(date)]))
  for (const event of Object.values(account.data.events)) {
    for (const occurrence of occurrencesNear(event, range)) {
      const { from, to } = coveredDays(occurrence.time, viewerZone)
      if (to <= range.from || from >= range.to) continue
      const view = toServerEvent(account, event, occurrence)
      const shown = { from: laterDay(from, range.from), to: earlierDay(to, range.to) }
      for (const day of listDays(shown)) days.get(day)?.events.push(view)
    }
  }
  for (const note of Object.values(account.data.notes)) {
    const { summary, createTime, isTrashed } = note
    if (!isTrashed) days.get(zonedDayOf(createTime, viewerZone))?.notes.push({ ...toLinkedNote(note), summary })
  }
  return [...days.values()].filter(({ events, notes }) => events.length + notes.length > 0)
}

function createDay(date: string) {
  const events: ServerEvent[] = []
  const notes: DayNote[] = []
  return { date, events, notes }
}

function toLinkedNote(note: StoredNote) {
  return { noteId: note.id, title: note.title, audioDuration: recordingLengthOf(note) }
}

export function toServerEvent({ data }: Account, event: StoredEvent, { details, time, day }: Occurrence): ServerEvent {
  const linkedNotes = event.linkedNoteIds.flatMap((noteId) => {
    const note = data.notes[noteId]
    return note === undefined || note.isTrashed ? [] : toLinkedNote(note)
  })
  return {
    eventId: event.eventId,
    source: 'app',
    version: event.version,
    ...time,
    title: details.title,
    location: details.location || undefined,
    locationGeo: details.locationGeo ?? undefined,
    remark: details.remark || undefined,
    reminder: details.reminder ?? undefined,
    reminderMinutes: details.reminderMinutes ?? undefined,
    linkedNotes: linkedNotes.length > 0 ? linkedNotes : undefined,
    ...(day !== undefined && seriesFields(event, day)),
  }
}

function seriesFields(event: StoredEvent, day: string): ServerEvent {
  const recurrenceInSubset = parseRecurrence(event.recurrenceRule, startDayOf(event.time)) !== null
  const original = event.exceptions[day]?.time && moveToDay(event.time, day)
  return {
    recurrenceRule: event.recurrenceRule,
    recurrenceInSubset,
    occurrenceKey: day,
    instanceKey: `${event.eventId}::${day}`,
    editScopes: recurrenceInSubset ? [...EDIT_SCOPES] : ['all'],
    ...(original && (original.allDay ? { originalStartDate: day } : { originalStart: original.start })),
  }
}
