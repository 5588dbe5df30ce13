import { hasOtherClock } from '#shared/calendar-domain/zoned-time'
import type { AppLocale } from '#shared/identity/app-locale'

/** A calendar day as "YYYY-MM-DD", or a moment, which is read in the local time zone. */
export type DayValue = string | number | Date

export type DayBucket = 'today' | 'yesterday' | 'older'

type DateText = (day: DayValue, locale: AppLocale) => string

function toDate(day: DayValue): Date {
  // Without a time, the text would be read as UTC and show the day before in the Americas.
  return new Date(typeof day === 'string' ? `${day}T00:00` : day)
}

/**
 * Creating a formatter costs far more than using one, so each is kept per language. A formatter would stay in the zone
 * it was made in when the user travels, so it works in UTC and is given the local clock's reading.
 */
export function dateText(options: Intl.DateTimeFormatOptions): DateText {
  const formats = new Map<AppLocale, Intl.DateTimeFormat>()
  return (day, locale) => {
    const format = formats.get(locale) ?? new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' })
    formats.set(locale, format)
    const date = toDate(day)
    return format.format(date.getTime() - date.getTimezoneOffset() * 60_000)
  }
}

/** "Wed, May 14" */
export const dayLabel = dateText({ weekday: 'short', month: 'short', day: 'numeric' })
/** "Wed" */
export const weekdayShort = dateText({ weekday: 'short' })
/** "May 14" */
export const monthDay = dateText({ month: 'short', day: 'numeric' })
/** "Wednesday, May 14, 2025" */
export const fullDate = dateText({ dateStyle: 'full' })
/** "May 14, 2025" */
export const mediumDate = dateText({ dateStyle: 'medium' })
/** "May 14, 2025, 4:38 PM" */
export const mediumDateTime = dateText({ dateStyle: 'medium', timeStyle: 'short' })
const monthDayTime = dateText({ month: 'short', day: 'numeric', hour: 'numeric', minute: 'numeric' })
/** "4:38 PM" */
export const timeLabel = dateText({ timeStyle: 'short' })

/** "May 14, 4:38 PM", and with its year when that is not this one. */
export function shortDateTime(day: DayValue, locale: AppLocale): string {
  return (isThisYear(day) ? monthDayTime : mediumDateTime)(day, locale)
}

function isThisYear(day: DayValue): boolean {
  return toDate(day).getFullYear() === new Date().getFullYear()
}

/** The day label, or in another year the date with its year: "May 14, 2025". */
export function clearDayLabel(day: DayValue, locale: AppLocale): string {
  return (isThisYear(day) ? dayLabel : mediumDate)(day, locale)
}

/** The time label of a minute of the day. */
export function minuteLabel(minuteOfDay: number, locale: AppLocale): string {
  return timeLabel(new Date(2001, 0, 1, 0, minuteOfDay), locale)
}

/** The local time zone on that day. Zones that the language has no short name for have only an offset. */
export function zoneLabel(day: DayValue, locale: AppLocale): { abbreviation?: string; offset: string } {
  const nameOf = (timeZoneName: 'short' | 'shortOffset') =>
    new Intl.DateTimeFormat(locale, { timeZoneName })
      .formatToParts(toDate(day))
      .find(({ type }) => type === 'timeZoneName')?.value ?? ''
  const abbreviation = nameOf('short')
  const offset = nameOf('shortOffset')
  return abbreviation === offset ? { offset } : { abbreviation, offset }
}

/** The name of a time zone whose clock differs from the device's: "Central European Time". */
export function otherZoneName(timeZone: string | undefined, atMs: number, locale: AppLocale): string | undefined {
  if (timeZone === undefined || !hasOtherClock(timeZone, atMs)) return undefined
  return new Intl.DateTimeFormat(locale, { timeZone, timeZoneName: 'longGeneric' })
    .formatToParts(atMs)
    .find(({ type }) => type === 'timeZoneName')?.value
}

export function formatNumber(value: number, locale: AppLocale): string {
  return value.toLocaleString(locale)
}

/** By local calendar days. A time after today counts as today. */
export function dayBucketOf(atMs: number, nowMs: number): DayBucket {
  const day = new Date(nowMs)
  if (atMs >= day.setHours(0, 0, 0, 0)) return 'today'
  return atMs >= day.setDate(day.getDate() - 1) ? 'yesterday' : 'older'
}

type Weekday = 0 | 1 | 2 | 3 | 4 | 5 | 6

/** The day that a week begins with where the language is spoken; 0 is Sunday. */
export function firstDayOfWeek(appLocale: AppLocale): Weekday {
  const locale: Intl.Locale & { getWeekInfo?(): { firstDay: number } } = new Intl.Locale(appLocale)
  return ((locale.getWeekInfo?.().firstDay ?? 1) % 7) as Weekday
}
