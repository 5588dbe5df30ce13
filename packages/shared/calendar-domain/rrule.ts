import { addDays, DAY_MS, dayParts, formatDay, isDay, weekdayOf } from './day'
import { zonedInstant, zonedWallClockParts } from './zoned-time'

/** Weeks of a rule start on Monday. */
export const WEEKDAY_CODES = ['MO', 'TU', 'WE', 'TH', 'FR', 'SA', 'SU'] as const
export type WeekdayCode = (typeof WEEKDAY_CODES)[number]

export const FREQUENCIES = ['DAILY', 'WEEKLY', 'MONTHLY', 'YEARLY'] as const
type Frequency = (typeof FREQUENCIES)[number]

export const MAX_INTERVAL = 99

/** The part of the iCalendar RRULE grammar that the calendar can expand and edit. */
export interface RecurrenceRule {
  readonly freq: Frequency
  readonly interval: number
  readonly byDays: readonly WeekdayCode[]
  readonly monthlyMode: 'monthday' | 'nthWeekday'
  /** Ascending. A yearly rule has exactly one. */
  readonly byMonthDays: readonly number[]
  /** 1 to 4, or -1 for the last. */
  readonly monthlyOrdinal: number
  readonly monthlyWeekday: WeekdayCode
  readonly byMonth: number
  /** The last day of the series, in its time zone. */
  readonly untilDate?: string
}

const BY_PARTS: Record<Frequency, readonly string[]> = {
  DAILY: [],
  WEEKLY: ['BYDAY'],
  MONTHLY: ['BYDAY', 'BYMONTHDAY'],
  YEARLY: ['BYMONTH', 'BYMONTHDAY'],
}

export function weekdayCodeOf(day: string): WeekdayCode {
  return WEEKDAY_CODES[(weekdayOf(day) + 6) % 7] ?? 'MO'
}

/** Which of its month's Mondays, Tuesdays and so on the day is. A fifth one counts as the last. */
export function weekdayOrdinalOf(day: string): number {
  const ordinal = Math.ceil(dayParts(day).dayOfMonth / 7)
  return ordinal > 4 ? -1 : ordinal
}

/** A weekly rule whose other fields also match the day. */
export function defaultRule(day: string): RecurrenceRule {
  const { month, dayOfMonth } = dayParts(day)
  return {
    freq: 'WEEKLY',
    interval: 1,
    byDays: [weekdayCodeOf(day)],
    monthlyMode: 'monthday',
    byMonthDays: [dayOfMonth],
    monthlyOrdinal: weekdayOrdinalOf(day),
    monthlyWeekday: weekdayCodeOf(day),
    byMonth: month,
  }
}

/** The day of an UNTIL value in the zone; without a usable zone, its date as written. */
export function parseUntilDate(value: string, timeZone?: string): string | null {
  const match = /^(\d{4})(\d\d)(\d\d)(?:T(\d\d)(\d\d)(\d\d)(Z?))?$/.exec(value.trim())
  if (match === null) return null
  const [, year, month, date, hour, minute, second, utc] = match
  const day = `${year}-${month}-${date}`
  if (!isDay(day)) return null
  if (hour === undefined) return day
  const atMs = Date.parse(`${day}T${hour}:${minute}:${second}${utc}`)
  if (Number.isNaN(atMs)) return null
  const parts = zonedWallClockParts(atMs, timeZone)
  return parts === null ? day : formatDay(parts.year, parts.month, parts.day)
}

/** The last second of the day in the zone, as a UTC value. */
export function formatRecurrenceUntil(untilDate: string, timeZone?: string): string {
  return new Date(zonedInstant(untilDate, DAY_MS - 1000, timeZone)).toISOString().replace(/[-:]|\.\d+/g, '')
}

/** Returns null for a rule outside the subset: ignoring a part such as COUNT would show a wrong series. */
export function parseRecurrence(text: string, startDay: string, timeZone?: string): RecurrenceRule | null {
  const parts = readParts(text)
  const freq = FREQUENCIES.find((name) => name === parts?.get('FREQ'))
  if (parts === null || freq === undefined) return null
  const allowed = ['FREQ', 'INTERVAL', 'UNTIL', ...BY_PARTS[freq]]
  if ([...parts.keys()].some((name) => !allowed.includes(name))) return null

  const interval = readInteger(parts.get('INTERVAL') ?? '1', MAX_INTERVAL)
  const until = parts.get('UNTIL')
  const untilDate = until === undefined ? undefined : parseUntilDate(until, timeZone)
  const days = readDays(freq, parts)
  if (interval === null || untilDate === null || days === null) return null
  return { ...defaultRule(startDay), freq, interval, ...days, ...(untilDate && { untilDate }) }
}

function readParts(text: string): Map<string, string> | null {
  const parts = new Map<string, string>()
  const body = text
    .trim()
    .toUpperCase()
    .replace(/^RRULE:/, '')
  for (const part of body.split(';').filter(Boolean)) {
    const at = part.indexOf('=')
    if (at < 1) return null
    parts.set(part.slice(0, at).trim(), part.slice(at + 1).trim())
  }
  return parts
}

function readInteger(text: string, max: number): number | null {
  const value = /^\d+$/.test(text) ? Number(text) : 0
  return value >= 1 && value <= max ? value : null
}

function readList(text: string): string[] {
  return text
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean)
}

function readDays(freq: Frequency, parts: ReadonlyMap<string, string>): Partial<RecurrenceRule> | null {
  const weekdays = parts.get('BYDAY')
  const monthDays = parts.get('BYMONTHDAY')
  if (freq === 'YEARLY') return readYearDay(parts.get('BYMONTH'), monthDays)
  if (monthDays !== undefined) return weekdays === undefined ? readMonthDays(monthDays) : null
  if (weekdays === undefined) return {}
  return freq === 'WEEKLY' ? readWeekdays(weekdays) : readNthWeekday(weekdays)
}

function readWeekdays(text: string): Partial<RecurrenceRule> | null {
  const items = new Set(readList(text))
  const byDays = WEEKDAY_CODES.filter((code) => items.has(code))
  return byDays.length > 0 && byDays.length === items.size ? { byDays } : null
}

function readNthWeekday(text: string): Partial<RecurrenceRule> | null {
  const [, ordinal, code] = /^(-1|[1-4])(\w\w)$/.exec(text) ?? []
  const monthlyWeekday = WEEKDAY_CODES.find((candidate) => candidate === code)
  return monthlyWeekday ? { monthlyMode: 'nthWeekday', monthlyOrdinal: Number(ordinal), monthlyWeekday } : null
}

function readMonthDays(text: string): Partial<RecurrenceRule> | null {
  const items = readList(text).map((item) => readInteger(item, 31))
  if (items.length === 0 || !items.every((item) => item !== null)) return null
  return { byMonthDays: [...new Set(items)].sort((a, b) => a - b) }
}

function readYearDay(month: string | undefined, monthDay: string | undefined): Partial<RecurrenceRule> | null {
  const byMonth = month === undefined ? undefined : readInteger(month, 12)
  const day = monthDay === undefined ? undefined : readInteger(monthDay, 31)
  if (byMonth === null || day === null) return null
  return { ...(byMonth && { byMonth }), ...(day && { byMonthDays: [day] }) }
}

export interface SeriesStart {
  readonly day: string
  readonly allDay: boolean
  readonly timeZone?: string
}

export function buildUntilPart(untilDate: string, { allDay, timeZone }: SeriesStart): string {
  return `UNTIL=${allDay ? untilDate.replaceAll('-', '') : formatRecurrenceUntil(untilDate, timeZone)}`
}

/** A yearly rule names no day: it follows the start of its series. */
export function buildRecurrenceRule(rule: RecurrenceRule, start: SeriesStart): string {
  const interval = Math.min(MAX_INTERVAL, Math.round(rule.interval) || 1)
  const { untilDate } = rule
  return [
    `FREQ=${rule.freq}`,
    interval > 1 && `INTERVAL=${interval}`,
    buildDaysPart(rule, start.day),
    untilDate && buildUntilPart(untilDate, start),
  ]
    .filter(Boolean)
    .join(';')
}

/** The rule of what is left of a series when the rest, from that day on, is deleted or becomes a series of its own. */
export function endRuleBefore(text: string, day: string, start: SeriesStart): string {
  const rule = parseRecurrence(text, start.day, start.timeZone)
  return rule === null ? text : buildRecurrenceRule({ ...rule, untilDate: addDays(day, -1) }, start)
}

function buildDaysPart(rule: RecurrenceRule, day: string): string | null {
  if (rule.freq === 'WEEKLY') {
    return `BYDAY=${WEEKDAY_CODES.filter((code) => rule.byDays.includes(code)).join(',') || weekdayCodeOf(day)}`
  }
  if (rule.freq !== 'MONTHLY') return null
  if (rule.monthlyMode === 'nthWeekday') return `BYDAY=${rule.monthlyOrdinal}${rule.monthlyWeekday}`
  const days = new Set(rule.byMonthDays.map((monthDay) => Math.min(31, Math.max(1, monthDay))))
  return `BYMONTHDAY=${[...days].sort((a, b) => a - b).join(',') || dayParts(day).dayOfMonth}`
}
