import { addDays, dayParts, daysBetween } from '#shared/calendar-domain/day'
import { expandRecurrence } from '#shared/calendar-domain/expand-recurrence'
import {
  buildUntilPart,
  parseRecurrence,
  type SeriesStart,
  WEEKDAY_CODES,
  weekdayCodeOf,
  weekdayOrdinalOf,
} from '#shared/calendar-domain/rrule'

const UNTIL_PART = /UNTIL=[^;]*/i
/** How much further than its end a monthly series' last occurrence can move, since months differ. */
const MONTH_DRIFT_DAYS = 14

/** Fits a rule that names exactly the old start day to the new one. Every other rule stays as it is written. */
export function realignRecurrenceRule(text: string, oldDay: string, newDay: string): string {
  const rule = oldDay === newDay ? null : parseRecurrence(text, oldDay)
  if (rule === null) return text
  const [before, after] = [dayParts(oldDay), dayParts(newDay)]
  if (rule.freq === 'WEEKLY' && rule.byDays.join() === weekdayCodeOf(oldDay)) {
    return text.replace(/BYDAY=[a-z]{2}/i, `BYDAY=${weekdayCodeOf(newDay)}`)
  }
  const namesMonthDay = rule.monthlyMode === 'monthday' && rule.byMonthDays.join() === String(before.dayOfMonth)
  const repeatsByDate = rule.freq === 'MONTHLY' || (rule.freq === 'YEARLY' && rule.byMonth === before.month)
  if (!namesMonthDay || !repeatsByDate) return text
  return text
    .replace(/BYMONTHDAY=\d+/i, `BYMONTHDAY=${after.dayOfMonth}`)
    .replace(/BYMONTH=\d+/i, `BYMONTH=${after.month}`)
}

/** The rule of a series whose occurrence moved. Its end moves along, so that it loses no occurrence. */
export function moveRecurrenceRule(text: string, from: SeriesStart, to: SeriesStart): string {
  const moved = retargetRecurrenceRule(text, from.day, to.day)
  const until = parseRecurrence(text, from.day, from.timeZone)?.untilDate
  if (until === undefined || (from.day === to.day && from.allDay === to.allDay)) return moved

  const endingOn = (day: string) => moved.replace(UNTIL_PART, buildUntilPart(day, to))
  const listUntil = (day: string) => expandRecurrence(endingOn(day), to.day, to.day, day, to.timeZone) ?? []
  const count = expandRecurrence(text, from.day, from.day, until, from.timeZone)?.length ?? 0
  const shifted = addDays(until, daysBetween(from.day, to.day))
  if (listUntil(shifted).length >= count) return endingOn(shifted)
  return endingOn(listUntil(addDays(shifted, MONTH_DRIFT_DAYS))[count - 1] ?? shifted)
}

/** All the days of the rule move along, or the event would jump back. */
function retargetRecurrenceRule(text: string, oldDay: string, newDay: string): string {
  const rule = oldDay === newDay ? null : parseRecurrence(text, oldDay)
  if (rule === null) return text
  const shift = daysBetween(oldDay, newDay)
  const withPart = (name: string, value: string) => text.replace(new RegExp(`${name}=[^;]*`, 'i'), `${name}=${value}`)

  if (rule.freq === 'WEEKLY') {
    const week = WEEKDAY_CODES.map((_, index) => addDays(oldDay, index))
    const moved = week
      .filter((day) => rule.byDays.includes(weekdayCodeOf(day)))
      .map((day) => weekdayCodeOf(addDays(day, shift)))
    return withPart('BYDAY', WEEKDAY_CODES.filter((code) => moved.includes(code)).join(','))
  }
  if (rule.freq !== 'MONTHLY') return realignRecurrenceRule(text, oldDay, newDay)
  if (rule.monthlyMode === 'nthWeekday') {
    const staysLast = rule.monthlyOrdinal === -1 && dayParts(addDays(newDay, 7)).month !== dayParts(newDay).month
    return withPart('BYDAY', `${staysLast ? -1 : weekdayOrdinalOf(newDay)}${weekdayCodeOf(newDay)}`)
  }
  const monthShift = dayParts(newDay).dayOfMonth - dayParts(oldDay).dayOfMonth
  const monthDays = rule.byMonthDays.map((day) => ((day - 1 + monthShift + 31) % 31) + 1)
  return withPart('BYMONTHDAY', monthDays.sort((a, b) => a - b).join(','))
}
