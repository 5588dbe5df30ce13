// A day is a "YYYY-MM-DD" string, so days compare as text. A minute of the day runs from 0 to 1440.

export const MINUTE_MS = 60_000
export const DAY_MS = 86_400_000
export const DAY_MINUTES = 1440

/** `to` is exclusive. */
export interface DayRange {
  readonly from: string
  readonly to: string
}

const pad = (value: number, length = 2) => String(value).padStart(length, '0')

export function formatDay(year: number, month: number, dayOfMonth: number): string {
  return `${pad(year, 4)}-${pad(month)}-${pad(dayOfMonth)}`
}

export function dayParts(day: string): { year: number; month: number; dayOfMonth: number } {
  return { year: Number(day.slice(0, 4)), month: Number(day.slice(5, 7)), dayOfMonth: Number(day.slice(8, 10)) }
}

export function isDay(value: unknown): value is string {
  return typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value) && addDays(value, 0) === value
}

/** The day's midnight in UTC. */
export function utcMidnight(day: string): number {
  const { year, month, dayOfMonth } = dayParts(day)
  return Date.UTC(year, month - 1, dayOfMonth)
}

export function addDays(day: string, days: number): string {
  const date = new Date(utcMidnight(day) + days * DAY_MS)
  return formatDay(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate())
}

/** Keeps the day of the month, or takes the last day of a shorter month. */
export function addMonths(day: string, months: number): string {
  const { year, month, dayOfMonth } = dayParts(day)
  const first = new Date(Date.UTC(year, month - 1 + months, 1))
  const firstDay = formatDay(first.getUTCFullYear(), first.getUTCMonth() + 1, 1)
  return addDays(firstDay, Math.min(dayOfMonth, daysInMonth(firstDay)) - 1)
}

export function daysBetween(from: string, to: string): number {
  return (utcMidnight(to) - utcMidnight(from)) / DAY_MS
}

export function daysInMonth(day: string): number {
  const { year, month } = dayParts(day)
  return new Date(Date.UTC(year, month, 0)).getUTCDate()
}

/** 0 is Sunday. */
export function weekdayOf(day: string): number {
  return new Date(utcMidnight(day)).getUTCDay()
}

export function startOfWeek(day: string, weekStartsOn: number): string {
  return addDays(day, -((weekdayOf(day) - weekStartsOn + 7) % 7))
}

export function startOfMonth(day: string): string {
  return `${day.slice(0, 8)}01`
}

export function listDays({ from, to }: DayRange): string[] {
  return Array.from({ length: Math.max(0, daysBetween(from, to)) }, (_, index) => addDays(from, index))
}

export const laterDay = (a: string, b: string): string => (a > b ? a : b)
export const earlierDay = (a: string, b: string): string => (a < b ? a : b)

/** The day of an instant in the device's time zone. */
export function localDayOf(instant: number | string | Date): string {
  const date = new Date(instant)
  return formatDay(date.getFullYear(), date.getMonth() + 1, date.getDate())
}

export function localMinuteOf(instant: number | string): number {
  const date = new Date(instant)
  return date.getHours() * 60 + date.getMinutes()
}

/** The instant at which the device's clock shows that minute. Minutes outside the day run into its neighbors. */
export function localInstant(day: string, minute = 0): number {
  const { year, month, dayOfMonth } = dayParts(day)
  return new Date(year, month - 1, dayOfMonth, 0, minute).getTime()
}

/** "09:30" */
export function formatClock(minute: number): string {
  return `${pad(Math.floor(minute / 60))}:${pad(minute % 60)}`
}
