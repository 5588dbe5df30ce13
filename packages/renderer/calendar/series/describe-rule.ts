import * as m from '#renderer/messages/calendar-recurrence'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { mediumDate, monthDay } from '#renderer/messages/date-texts'
import { joinDays, weekdayName } from '#renderer/messages/weekdays'
import { dayParts, formatDay } from '#shared/calendar-domain/day'
import {
  parseRecurrence,
  type RecurrenceRule,
  WEEKDAY_CODES,
  weekdayCodeOf,
  weekdayOrdinalOf,
} from '#shared/calendar-domain/rrule'

const WORKDAYS = 'MO,TU,WE,TH,FR'
const A_LEAP_YEAR = 2024

export function ordinalName(ordinal: number): string {
  return ([m.repeatFirst, m.repeatSecond, m.repeatThird, m.repeatFourth][ordinal - 1] ?? m.repeatLast)()
}

interface RuleContext {
  /** The start of the series in its own zone. */
  readonly fallbackDay: string
  readonly recurrenceInSubset?: boolean
  readonly timeZone?: string
}

export function describeRecurrenceRule(
  text: string,
  { fallbackDay, recurrenceInSubset, timeZone }: RuleContext,
): string {
  if (recurrenceInSubset === false) return m.repeatCustomRule()
  if (text.trim() === '') return m.repeatNever()
  const rule = parseRecurrence(text, fallbackDay, timeZone)
  if (rule === null) return m.repeatCustomRule()
  const label = describeRhythm(rule)
  if (rule.untilDate === undefined) return label
  return m.repeatUntil({ label, untilDate: mediumDate(rule.untilDate, getCurrentLocale()) })
}

export function recurrencePresets(day: string): { value: string; label: string }[] {
  const weekday = weekdayCodeOf(day)
  return [
    '',
    'FREQ=DAILY',
    `FREQ=WEEKLY;BYDAY=${WORKDAYS}`,
    `FREQ=WEEKLY;BYDAY=${weekday}`,
    `FREQ=MONTHLY;BYMONTHDAY=${dayParts(day).dayOfMonth}`,
    `FREQ=MONTHLY;BYDAY=${weekdayOrdinalOf(day)}${weekday}`,
    'FREQ=YEARLY',
  ].map((value) => ({ value, label: describeRecurrenceRule(value, { fallbackDay: day }) }))
}

function describeRhythm(rule: RecurrenceRule): string {
  const n = rule.interval
  switch (rule.freq) {
    case 'DAILY':
      return n === 1 ? m.repeatDaily() : m.repeatEveryDays({ n })
    case 'WEEKLY':
      return describeWeekly(rule)
    case 'MONTHLY':
      return describeMonthly(rule)
    case 'YEARLY': {
      const date = monthDay(formatDay(A_LEAP_YEAR, rule.byMonth, rule.byMonthDays[0] ?? 1), getCurrentLocale())
      return n === 1 ? m.repeatYearly({ date }) : m.repeatEveryYears({ n, date })
    }
  }
}

function describeWeekly({ interval: n, byDays }: RecurrenceRule): string {
  const weekday = joinDays(byDays.map((code) => weekdayName(code, byDays.length > 1 ? 'short' : 'long')))
  if (n > 1) return m.repeatEveryWeeks({ n, weekday })
  if (byDays.length === WEEKDAY_CODES.length) return m.repeatDaily()
  return byDays.join() === WORKDAYS ? m.repeatWeekdays() : m.repeatWeekly({ weekday })
}

function describeMonthly(rule: RecurrenceRule): string {
  const n = rule.interval
  if (rule.monthlyMode === 'monthday') {
    const days = joinDays(rule.byMonthDays.map(String))
    return n === 1 ? m.repeatMonthly({ day: days }) : m.repeatEveryMonths({ n, days })
  }
  const nth = { ordinal: ordinalName(rule.monthlyOrdinal), weekday: weekdayName(rule.monthlyWeekday) }
  return n === 1 ? m.repeatMonthlyNth(nth) : m.repeatEveryMonthsNth({ n, ...nth })
}
