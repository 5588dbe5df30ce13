/*
 * Defines the calendar's stored settings, each with a key, a parser and a fallback, and clears two
 * retired keys when the module loads.
 */
import { writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { createStoredSetting } from '#renderer/foundation/stored-setting'
import { type CalendarView, parseCalendarView } from './model/calendar-view'

const RETIRED_KEYS = [
  'tessaloom.calendar.google-selected-calendars',
  'tessaloom.calendar.google-selected-calendars:owner',
]
for (const key of RETIRED_KEYS) writeLocalPreference(key, null)

/**
 * Accepts real booleans only: a stored `false` stays `false`, while the string 'true' or the
 * number 1 gives undefined.
 */
const parseFlag = (stored: unknown) => (typeof stored === 'boolean' ? stored : undefined)

export const calendarViewSetting = createStoredSetting<CalendarView>({
  key: 'tessaloom.calendar.view',
  parse: parseCalendarView,
  fallback: 'week',
})

export const sidePanelSetting = createStoredSetting({
  key: 'tessaloom.calendar.side-panel',
  parse: parseFlag,
  fallback: true,
})

export const showCompletedTodosSetting = createStoredSetting({
  key: 'tessaloom.calendar.show-completed',
  parse: parseFlag,
  fallback: true,
})
