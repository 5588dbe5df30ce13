import {
  addDays,
  DAY_MINUTES,
  type DayRange,
  daysBetween,
  earlierDay,
  laterDay,
  localDayOf,
  localInstant,
  localMinuteOf,
} from '#shared/calendar-domain/day'
import type { CalendarEvent, CalendarEventSchedule, TimedSchedule } from './calendar-event'

/** The part of a timed event on one day, in minutes of the device's clock. */
export interface DaySegment {
  readonly day: string
  readonly startMin: number
  readonly endMin: number
  readonly continuesBefore: boolean
  readonly continuesAfter: boolean
}

/** The part of a range of days within a row of days. */
export interface DaySpan {
  readonly startIndex: number
  readonly span: number
  readonly continuesLeft: boolean
  readonly continuesRight: boolean
}

/** The local days that a schedule covers: at least one, and not the day at whose first instant it ends. */
export function scheduleDayRange(schedule: CalendarEventSchedule): DayRange {
  if (schedule.kind === 'allDay') {
    return { from: schedule.date, to: laterDay(schedule.endDate ?? '', addDays(schedule.date, 1)) }
  }
  const start = Date.parse(schedule.startUtc)
  return { from: localDayOf(start), to: addDays(localDayOf(Math.max(start, Date.parse(schedule.endUtc) - 1)), 1) }
}

export function coversDay({ schedule }: CalendarEvent, day: string): boolean {
  const { from, to } = scheduleDayRange(schedule)
  return from <= day && day < to
}

/** Returns null when the range does not touch the consecutive days. */
export function clipToDays({ from, to }: DayRange, days: readonly string[]): DaySpan | null {
  const [first, last] = [days[0], days.at(-1)]
  if (first === undefined || last === undefined || from > last || to <= first) return null
  const start = laterDay(from, first)
  const after = addDays(last, 1)
  return {
    startIndex: daysBetween(first, start),
    span: daysBetween(start, earlierDay(to, after)),
    continuesLeft: from < first,
    continuesRight: to > after,
  }
}

export function splitTimedEventByDay(schedule: TimedSchedule, days: readonly string[]): DaySegment[] {
  const { from, to } = scheduleDayRange(schedule)
  const end = Date.parse(schedule.endUtc)
  return days
    .filter((day) => from <= day && day < to)
    .map((day) => {
      const nextMidnight = localInstant(day, DAY_MINUTES)
      const startMin = day > from ? 0 : localMinuteOf(schedule.startUtc)
      // When the clocks go back, an event can end at an earlier time of day than it starts.
      const endMin = end >= nextMidnight ? DAY_MINUTES : Math.max(startMin, localMinuteOf(end))
      return { day, startMin, endMin, continuesBefore: day > from, continuesAfter: end > nextMidnight }
    })
}

export interface PlacedEvent {
  readonly event: CalendarEvent
  readonly range: DayRange
}

/** Events of several days first; then by first day, longer ones first, all-day before timed, then by time. */
export function orderEventsForDays(events: readonly CalendarEvent[]): PlacedEvent[] {
  const placed = events.map((event) => {
    const { schedule } = event
    const range = scheduleDayRange(schedule)
    const times = schedule.kind === 'timed' ? schedule.startUtc + schedule.endUtc : ''
    return { event, range, span: daysBetween(range.from, range.to), times }
  })
  return placed.sort(
    (a, b) =>
      Number(b.span > 1) - Number(a.span > 1) ||
      compareText(a.range.from, b.range.from) ||
      b.span - a.span ||
      compareText(a.times, b.times),
  )
}

function compareText(a: string, b: string): number {
  return a < b ? -1 : Number(a > b)
}

/** Gives each item the first line on which its days are free. A row has at most 31 days. */
export function assignLines<Item extends DaySpan>(items: readonly Item[]): (Item & { line: number })[] {
  const takenDays: number[] = []
  return items.map((item) => {
    const days = (2 ** item.span - 1) << item.startIndex
    const free = takenDays.findIndex((taken) => (taken & days) === 0)
    const line = free === -1 ? takenDays.length : free
    takenDays[line] = (takenDays[line] ?? 0) | days
    return { ...item, line }
  })
}
