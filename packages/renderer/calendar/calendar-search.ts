import { isDay } from '#shared/calendar-domain/day'
import { type CalendarView, parseCalendarView } from './model/calendar-view'

export interface CalendarSearch {
  readonly date?: string
  readonly view?: CalendarView
  /** Set when the linking of an external calendar returns to the page. */
  readonly mcpResult?: 'success' | 'fail'
}

/** Invalid values become undefined: left out, the router would pass the raw ones on. */
export function validateCalendarSearch(raw: { readonly [Field in keyof CalendarSearch]?: unknown }): CalendarSearch {
  const { date, mcpResult } = raw
  return {
    date: isDay(date) ? date : undefined,
    view: parseCalendarView(raw.view),
    mcpResult: mcpResult === 'success' || mcpResult === 'fail' ? mcpResult : undefined,
  }
}
