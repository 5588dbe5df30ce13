/*
 * Computes which days a calendar view covers and how its anchor day moves; ranges exclude their
 * `to` day.
 */
import { addDays, addMonths, type DayRange, startOfMonth, startOfWeek } from '#shared/calendar-domain/day'

export const CALENDAR_VIEWS = ['day', 'week', 'month'] as const
export type CalendarView = (typeof CALENDAR_VIEWS)[number]

/**
 * Returns undefined for anything but an exact view name, so callers can apply a default.
 */
export function parseCalendarView(value: unknown): CalendarView | undefined {
  return CALENDAR_VIEWS.find((view) => view === value)
}

/** The days that a view shows around the anchor. A month is filled up to whole weeks. */
export function viewRange(view: CalendarView, anchor: string, weekStartsOn: number): DayRange {
  if (view === 'day') return { from: anchor, to: addDays(anchor, 1) }
  const first = view === 'week' ? anchor : startOfMonth(anchor)
  // With weeks from Monday, May 2024 runs from 29 April to 3 June, because its last day, the 31st,
  // lies in the week of the 27th.
  const last = view === 'week' ? anchor : addDays(addMonths(first, 1), -1)
  return { from: startOfWeek(first, weekStartsOn), to: addDays(startOfWeek(last, weekStartsOn), 7) }
}

export function stepAnchor(view: CalendarView, anchor: string, steps: number): string {
  return view === 'month' ? addMonths(anchor, steps) : addDays(anchor, view === 'week' ? steps * 7 : steps)
}
