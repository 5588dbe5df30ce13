import { addDays, MINUTE_MS } from '#shared/calendar-domain/day'
import { expandRecurrence } from '#shared/calendar-domain/expand-recurrence'
import { zonedDayOf, zonedInstant } from '#shared/calendar-domain/zoned-time'

const HOUR_MS = 60 * MINUTE_MS
const SEARCHED_DAYS = 3660

/** When a task's event text makes it run next; null for never, undefined when it says more than this backend can follow. */
export function nextRunAfter(text: string, afterMs: number): string | null | undefined {
  const [, timeZone, year, month, date, hour, minute] =
    /^DTSTART(?:;TZID=([^:;]+))?:(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)/m.exec(text) ?? []
  if (year === undefined) return undefined
  const startDay = `${year}-${month}-${date}`
  const timeOfDayMs = Number(hour) * HOUR_MS + Number(minute) * MINUTE_MS
  const startMs = zonedInstant(startDay, timeOfDayMs, timeZone)
  const rule = /^RRULE:(.*?)\r?$/m.exec(text)?.[1]
  const toRun = (atMs: number | undefined) => (atMs === undefined ? null : new Date(atMs).toISOString())
  if (rule === undefined || startMs > afterMs) return toRun(startMs > afterMs ? startMs : undefined)

  if (rule.includes('FREQ=HOURLY')) {
    const intervalMs = Number(/INTERVAL=(\d+)/.exec(rule)?.[1] ?? 1) * HOUR_MS
    const nextMs = startMs + Math.ceil((afterMs - startMs + 1) / intervalMs) * intervalMs
    const lastDay = /UNTIL=(\d{8})/.exec(rule)?.[1] ?? '99991231'
    return toRun(zonedDayOf(nextMs, timeZone).replaceAll('-', '') > lastDay ? undefined : nextMs)
  }
  const from = zonedDayOf(afterMs, timeZone)
  const days = expandRecurrence(rule, startDay, from, addDays(from, SEARCHED_DAYS), timeZone)
  if (days === null) return undefined
  return toRun(days.map((day) => zonedInstant(day, timeOfDayMs, timeZone)).find((atMs) => atMs > afterMs))
}

interface EventTime {
  readonly hour: number
  readonly minute?: number
  readonly timeZone: string
  /** Absent for an event that happens once. */
  readonly rule?: string
}

/** The text of an event that begins on that day, or on the next one to which its rule applies. */
export function writeEvent(firstDay: string, { hour, minute = 0, timeZone, rule }: EventTime): string {
  const pad = (value: number) => String(value).padStart(2, '0')
  const days = rule && expandRecurrence(rule, firstDay, firstDay, addDays(firstDay, SEARCHED_DAYS), timeZone)
  const [day = firstDay] = days || []
  const start = `DTSTART;TZID=${timeZone}:${day.replaceAll('-', '')}T${pad(hour)}${pad(minute)}00`
  return ['BEGIN:VEVENT', start, ...(rule ? [`RRULE:${rule}`] : []), 'END:VEVENT'].join('\n')
}
