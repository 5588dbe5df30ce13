import { addDays, dayParts, daysBetween } from '#shared/calendar-domain/day'
import { parseRecurrence, WEEKDAY_CODES, weekdayCodeOf, weekdayOrdinalOf } from '#shared/calendar-domain/rrule'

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

/** The rule of a series that was dragged to another day: all its days move along, or the event would jump back. */
export function retargetRecurrenceRule(text: string, oldDay: string, newDay: string): string {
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
  if (rule.monthlyMode === 'nthWeekday') return withPart('BYDAY', `${weekdayOrdinalOf(newDay)}${weekdayCodeOf(newDay)}`)
  const monthShift = dayParts(newDay).dayOfMonth - dayParts(oldDay).dayOfMonth
  const monthDays = rule.byMonthDays.map((day) => ((day - 1 + monthShift + 31) % 31) + 1)
  return withPart('BYMONTHDAY', monthDays.sort((a, b) => a - b).join(','))
}
