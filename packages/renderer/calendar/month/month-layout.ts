import type { CalendarEvent } from '../model/calendar-event'
import { assignLines, clipToDays, type DaySpan, orderEventsForDays } from '../model/day-placement'
import type { TodoTarget } from '../todos/grouped-todos'

export const DAY_LABEL_PX = 28
export const LINE_PX = 24
/** Room for an event and the count of the others. In a lower window, the weeks scroll. */
export const MIN_WEEK_PX = DAY_LABEL_PX + 2 * LINE_PX

type Content =
  | { readonly kind: 'event'; readonly event: CalendarEvent }
  | { readonly kind: 'todo'; readonly target: TodoTarget }
  | { readonly kind: 'more'; readonly count: number }

export type MonthCell = Content & DaySpan & { readonly line: number }

export interface MonthWeek {
  readonly days: readonly string[]
  /** By day, then by line: the order in which the keyboard reaches them. */
  readonly cells: readonly MonthCell[]
}

export function monthLineCapacity(gridHeightPx: number, weekCount: number): number {
  return Math.max(1, Math.floor((gridHeightPx / weekCount - DAY_LABEL_PX) / LINE_PX))
}

const oneDay = (startIndex: number): DaySpan => ({ startIndex, span: 1, continuesLeft: false, continuesRight: false })

/** Each week gets `capacity - 1` full lines, at least one, and a last line with one more item or the count of the rest. */
export function layoutMonth(
  gridDays: readonly string[],
  events: readonly CalendarEvent[],
  todosByDay: ReadonlyMap<string, readonly TodoTarget[]>,
  capacity: number,
): MonthWeek[] {
  const ordered = orderEventsForDays(events)
  return Array.from({ length: gridDays.length / 7 }, (_, index) => {
    const days = gridDays.slice(index * 7, index * 7 + 7)
    const items: (Content & DaySpan)[] = []
    for (const { event, range } of ordered) {
      const span = clipToDays(range, days)
      if (span !== null) items.push({ kind: 'event', event, ...span })
    }
    for (const [column, day] of days.entries()) {
      for (const target of todosByDay.get(day) ?? []) items.push({ kind: 'todo', target, ...oneDay(column) })
    }
    const cells = cutToLimit(assignLines(items), Math.max(1, capacity - 1))
    return { days, cells: cells.sort((a, b) => a.startIndex - b.startIndex || a.line - b.line) }
  })
}

function cutToLimit(cells: readonly MonthCell[], levelLimit: number): MonthCell[] {
  const shown = cells.filter(({ line }) => line < levelLimit)
  const rest = cells.filter(({ line }) => line >= levelLimit)
  const covers = ({ startIndex, span }: DaySpan, column: number) => column >= startIndex && column < startIndex + span
  const restByDay = Array.from({ length: 7 }, (_, column) => rest.filter((cell) => covers(cell, column)))

  for (const [column, dayRest] of restByDay.entries()) {
    const [first] = dayRest
    if (first === undefined) continue
    const fits = restByDay.every((others, other) => !covers(first, other) || others.length === 1)
    if (!fits) shown.push({ kind: 'more', count: dayRest.length, line: levelLimit, ...oneDay(column) })
    else if (first.startIndex === column) shown.push({ ...first, line: levelLimit })
  }
  return shown
}
