/*
 * Turns minutes, instants and schedules into the texts the calendar shows. Most functions build on
 * minuteText, which takes a minute of the day, so instants are first converted to local time or to
 * a given zone. The locale is read at each call and not kept, so a component must render again to
 * show a new language. Day ranges come as a start and an exclusive end, and the functions step
 * back one day to name the last one.
 */
import * as m from '#renderer/messages/calendar'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { clearDayLabel, dateText, dayLabel, minuteLabel, weekdayShort } from '#renderer/messages/date-texts'
import { addDays, DAY_MINUTES, localDayOf, localMinuteOf, MINUTE_MS } from '#shared/calendar-domain/day'
import { zonedDayOf, zonedWallClockParts } from '#shared/calendar-domain/zoned-time'
import { spaceUnits } from '#shared/text/space-units'
import type { CalendarEventSchedule, TimedSchedule } from './model/calendar-event'
import { scheduleDayRange } from './model/day-placement'
import { reminderFromMinutes } from './reminders/reminder'

const longDay = dateText({ weekday: 'long', month: 'long', day: 'numeric' })
const hourOnly = dateText({ hour: 'numeric' })

export function minuteText(minute: number): string {
  // The end of a day, 1440, gets its own text, so that it does not read like the start of one.
  return minute === DAY_MINUTES ? '24:00' : minuteLabel(minute, getCurrentLocale())
}

/** Without the ":00" where the language names the half of the day instead: "9 AM", but "09:30". */
export function shortMinuteText(minute: number): string {
  const isBare = minute % 60 === 0 && getCurrentLocale() === 'en'
  // The date is arbitrary, as only the hour is printed. The Date constructor carries minutes over
  // into hours, so 540 becomes 9 o'clock.
  return isBare ? hourOnly(new Date(2001, 0, 1, 0, minute), 'en') : minuteText(minute)
}

export function startTimeText({ startUtc }: TimedSchedule): string {
  return minuteText(localMinuteOf(startUtc))
}

export function timeRangeText(schedule: TimedSchedule): string {
  return `${startTimeText(schedule)} – ${minuteText(localMinuteOf(schedule.endUtc))}`
}

/** What the clocks of another time zone show then, with the day where it is another one there. */
export function rangeTextIn(timeZone: string, { startUtc, endUtc }: TimedSchedule): string {
  const [start, end] = [startUtc, endUtc].map((instant) => {
    const { hour = 0, minute = 0 } = zonedWallClockParts(Date.parse(instant), timeZone) ?? {}
    return minuteText(hour * 60 + minute)
  })
  // Only the start decides whether a day is named. Where it falls on the same day in both zones,
  // the times stand alone.
  const day = zonedDayOf(Date.parse(startUtc), timeZone)
  return `${day === localDayOf(startUtc) ? '' : `${dayLabel(day, getCurrentLocale())} · `}${start} – ${end}`
}

/** For narrow blocks: "9 – 9:45 AM". */
export function shortTimeRangeText({ startUtc, endUtc }: TimedSchedule): string {
  const [start = '', end = ''] = [startUtc, endUtc].map((instant) => shortMinuteText(localMinuteOf(instant)))
  // Elapsed time, not a difference of clock readings, which could not tell 1 hour from 25.
  const minutes = (Date.parse(endUtc) - Date.parse(startUtc)) / MINUTE_MS
  // From a full day on, clock times alone would suggest a much shorter event, so both ends get
  // their weekday.
  if (minutes >= DAY_MINUTES) {
    const weekday = (instant: string) => weekdayShort(new Date(instant), getCurrentLocale())
    return `${weekday(startUtc)} ${start} – ${weekday(endUtc)} ${end}`
  }
  // From 9:00 to 9:45 in the morning, the end yields " AM", the start has it too, and "9 AM"
  // becomes "9". From 12 hours on both halves stay: 11 AM to 9 AM the next day also share one.
  // Texts without AM or PM do not match and are left whole.
  const half = minutes < DAY_MINUTES / 2 && /\s[AP]M$/.exec(end)?.[0]
  return `${half && start.endsWith(half) ? start.slice(0, -half.length) : start} – ${end}`
}

/**
 * A null minute stands for the day as a whole and gives its label alone.
 */
export function dayTimeText(day: string, minute: number | null): string {
  const label = clearDayLabel(day, getCurrentLocale())
  return minute === null ? label : `${label} ${minuteText(minute)}`
}

/** For those who cannot see in which column an event lies. */
export function eventDaysText(schedule: CalendarEventSchedule): string {
  const locale = getCurrentLocale()
  const { from, to } = scheduleDayRange(schedule)
  // The range's end is the first day after the event, so a one-day event has last equal to from.
  const last = addDays(to, -1)
  return last === from ? longDay(from, locale) : `${dayLabel(from, locale)} – ${dayLabel(last, locale)}`
}

export function scheduleText(schedule: CalendarEventSchedule): string {
  const locale = getCurrentLocale()
  const { from, to } = scheduleDayRange(schedule)
  const last = addDays(to, -1)
  if (last === from) {
    // Where the line breaks, the times stay together.
    const time = schedule.kind === 'timed' ? timeRangeText(schedule).replace(/\s/g, '\u00a0') : m.calendarAllDay()
    return `${dayLabel(from, locale)} · ${time}`
  }
  // Past this line the schedule is timed and covers several days, so each end is written with its
  // own day and time.
  if (schedule.kind === 'allDay') return `${dayLabel(from, locale)} – ${dayLabel(last, locale)}`
  return [schedule.startUtc, schedule.endUtc].map((at) => dayTimeText(localDayOf(at), localMinuteOf(at))).join(' – ')
}

function unitText(value: number, unit: string, unitDisplay: 'short' | 'long'): string {
  const locale = getCurrentLocale()
  return spaceUnits(value.toLocaleString(locale, { style: 'unit', unit, unitDisplay }), locale)
}

/** "1 hr 30 min" */
export function durationText(minutes: number): string {
  // 1530 minutes split into 1 day, 1 hour and 30 minutes. The order of the keys is the order in
  // the text. Parts that are zero are dropped, so 0 minutes gives an empty text.
  const parts = { day: Math.floor(minutes / DAY_MINUTES), hour: Math.floor(minutes / 60) % 24, minute: minutes % 60 }
  const texts = Object.entries(parts).flatMap(([unit, value]) => (value > 0 ? unitText(value, unit, 'short') : []))
  return spaceUnits(texts.join(' '), getCurrentLocale())
}

/**
 * No reminder and a reminder at the start are different cases, null and a value of 0. Both are
 * handled first, so that a duration is only written for a real distance.
 */
export function reminderText(minutes: number | null): string {
  const { reminder } = reminderFromMinutes(minutes)
  if (reminder === null) return m.calendarNoReminder()
  if (reminder.value === 0) return m.calendarReminderAtStart()
  return m.calendarReminderBefore({ duration: unitText(reminder.value, reminder.unit, 'long') })
}
