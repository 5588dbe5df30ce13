import { addDays } from '#shared/calendar-domain/day'
import { WEEKDAY_CODES, type WeekdayCode } from '#shared/calendar-domain/rrule'
import { getCurrentLocale } from './current-locale'
import { dateText, firstDayOfWeek, weekdayShort } from './date-texts'

const A_MONDAY = '2024-01-01'

const WEEKDAY_TEXTS = {
  long: dateText({ weekday: 'long' }),
  short: weekdayShort,
  narrow: dateText({ weekday: 'narrow' }),
}

export function weekdayName(code: WeekdayCode, width: keyof typeof WEEKDAY_TEXTS = 'long'): string {
  return WEEKDAY_TEXTS[width](addDays(A_MONDAY, WEEKDAY_CODES.indexOf(code)), getCurrentLocale())
}

/** From the day that a week begins with where the page's language is spoken. */
export function localWeekdays(): readonly WeekdayCode[] {
  const first = (firstDayOfWeek(getCurrentLocale()) + 6) % 7
  return [...WEEKDAY_CODES.slice(first), ...WEEKDAY_CODES.slice(0, first)]
}

/** "Monday and Thursday", or "1 and 15". */
export function joinDays(days: readonly string[]): string {
  return new Intl.ListFormat(getCurrentLocale()).format(days)
}
