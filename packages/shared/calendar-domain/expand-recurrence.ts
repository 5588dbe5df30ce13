import { addDays, dayParts, daysBetween, daysInMonth, earlierDay, laterDay, startOfWeek } from './day'
import { parseRecurrence, type RecurrenceRule, weekdayCodeOf } from './rrule'

const MAX_SCANNED_DAYS = 3660
const MAX_OCCURRENCES = 500
const MONDAY = 1

/** The days on which a series occurs from `from` to `to`, both included. Null for a rule outside the subset. */
export function expandRecurrence(
  text: string,
  startDay: string,
  from: string,
  to: string,
  timeZone?: string,
): string[] | null {
  const rule = parseRecurrence(text, startDay, timeZone)
  if (rule === null) return null
  const first = laterDay(from, startDay)
  const count = Math.min(MAX_SCANNED_DAYS, daysBetween(first, earlierDay(to, rule.untilDate ?? to)) + 1)
  const days: string[] = []
  for (let index = 0; index < count && days.length < MAX_OCCURRENCES; index += 1) {
    const day = addDays(first, index)
    if (periodsSinceStart(rule, startDay, day) % rule.interval === 0 && matchesDay(rule, day)) days.push(day)
  }
  return days
}

/** The first day from `from` on that the rule names, whatever its interval and end. */
export function firstMatchingDay(rule: RecurrenceRule, from: string): string | null {
  for (let index = 0; index < MAX_SCANNED_DAYS; index += 1) {
    const day = addDays(from, index)
    if (matchesDay(rule, day)) return day
  }
  return null
}

function periodsSinceStart({ freq }: RecurrenceRule, startDay: string, day: string): number {
  if (freq === 'DAILY') return daysBetween(startDay, day)
  if (freq === 'WEEKLY') return daysBetween(startOfWeek(startDay, MONDAY), startOfWeek(day, MONDAY)) / 7
  const start = dayParts(startDay)
  const { year, month } = dayParts(day)
  return freq === 'YEARLY' ? year - start.year : (year - start.year) * 12 + month - start.month
}

function matchesDay(rule: RecurrenceRule, day: string): boolean {
  const { month, dayOfMonth } = dayParts(day)
  switch (rule.freq) {
    case 'DAILY':
      return true
    case 'WEEKLY':
      return rule.byDays.includes(weekdayCodeOf(day))
    case 'YEARLY':
      return month === rule.byMonth && rule.byMonthDays.includes(dayOfMonth)
    case 'MONTHLY':
      if (rule.monthlyMode === 'monthday') return rule.byMonthDays.includes(dayOfMonth)
      if (weekdayCodeOf(day) !== rule.monthlyWeekday) return false
      return rule.monthlyOrdinal === -1
        ? dayOfMonth > daysInMonth(day) - 7
        : Math.ceil(dayOfMonth / 7) === rule.monthlyOrdinal
  }
}
