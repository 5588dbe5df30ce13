import { addDays, localInstant } from '#shared/calendar-domain/day'
import { deviceTimeZone } from '#shared/calendar-domain/zoned-time'
import type { CalendarEvent, CalendarEventSchedule, TimedSchedule } from './model/calendar-event'

export const MONDAY = '2024-05-06'
export const WEEK = Array.from({ length: 7 }, (_, index) => addDays(MONDAY, index))

/** In the device's zone. Hours above 24 lie on the following days. */
export function timed(day: string, fromHour: number, toHour: number): TimedSchedule {
  const at = (hour: number) => new Date(localInstant(day, Math.round(hour * 60))).toISOString()
  return { kind: 'timed', startUtc: at(fromHour), endUtc: at(toHour), timeZone: deviceTimeZone() }
}

export function allDay(date: string, days = 1): CalendarEventSchedule {
  return { kind: 'allDay', date, ...(days > 1 && { endDate: addDays(date, days) }) }
}

export function event(id: string, schedule: CalendarEventSchedule, fields: Partial<CalendarEvent> = {}): CalendarEvent {
  return { id, title: id, schedule, color: 'sky', source: 'app', createdAt: '', updatedAt: '', ...fields }
}
