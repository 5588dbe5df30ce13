import * as repeat from '#renderer/messages/calendar-recurrence'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dateText, mediumDate, minuteLabel, monthDay } from '#renderer/messages/date-texts'
import * as m from '#renderer/messages/schedules'
import { joinDays, weekdayName } from '#renderer/messages/weekdays'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'
import { DAY_MS } from '#shared/calendar-domain/day'
import { WEEKDAY_CODES, type WeekdayCode } from '#shared/calendar-domain/rrule'
import { spaceUnits } from '#shared/text/space-units'
import type { TimeOfDay } from './schedule-event'
import type { PickedCycle } from './schedule-pickers'
import { type ScheduleDate, toLocalDate, toScheduleDate } from './schedule-rrule'

const WORKDAYS = WEEKDAY_CODES.slice(0, 5).join()
const MAX_RELATIVE_DAYS = 6
const NEAR_MS = 180 * DAY_MS

const runTime = dateText({ weekday: 'short', month: 'short', day: 'numeric', hour: 'numeric', minute: 'numeric' })

function joinWeekdays(weekdays: readonly WeekdayCode[]): string {
  const width = getCurrentLocale().startsWith('zh') ? 'short' : 'long'
  return joinDays(weekdays.map((weekday) => weekdayName(weekday, width)))
}

export function formatTime({ hour, minute }: TimeOfDay): string {
  return minuteLabel(hour * 60 + minute, getCurrentLocale())
}

/** "May 22", with the year when it is not clear which one is meant. */
export function formatDay(date: ScheduleDate, today: ScheduleDate): string {
  const day = toLocalDate(date)
  const isNear = Math.abs(day.getTime() - toLocalDate(today).getTime()) < NEAR_MS
  return (isNear ? monthDay : mediumDate)(day, getCurrentLocale())
}

/** How often, without the time: "Every Monday and Thursday". */
export function describeCycle(cycle: PickedCycle, today: ScheduleDate): string {
  switch (cycle.freq) {
    case 'ONCE':
      return m.scheduleOnceOn({ day: formatDay(cycle.onceAt, today) })
    case 'CUSTOM':
      return repeat.repeatCustomRule()
    case 'HOURLY':
      return m.scheduleEveryHours({ n: cycle.interval })
    case 'DAILY':
      return cycle.interval === 1 ? repeat.repeatDaily() : repeat.repeatEveryDays({ n: cycle.interval })
    case 'WEEKLY':
      return describeWeeks(cycle.interval, cycle.byDay ?? [])
    case 'MONTHLY': {
      const days = joinDays((cycle.byMonthDay ?? []).map(String))
      return cycle.interval === 1
        ? repeat.repeatMonthly({ day: days })
        : repeat.repeatEveryMonths({ n: cycle.interval, days })
    }
  }
}

function describeWeeks(interval: number, weekdays: readonly WeekdayCode[]): string {
  if (interval > 1) return repeat.repeatEveryWeeks({ n: interval, weekday: joinWeekdays(weekdays) })
  if (weekdays.length === WEEKDAY_CODES.length) return repeat.repeatDaily()
  if (weekdays.join() === WORKDAYS) return repeat.repeatWeekdays()
  return m.scheduleEveryWeekday({ days: joinWeekdays(weekdays) })
}

/** "Every Friday at 4:00 PM" */
export function describeSchedule(cycle: PickedCycle, time: TimeOfDay, today: ScheduleDate): string {
  const text = describeCycle(cycle, today)
  return cycle.freq === 'HOURLY' ? text : m.scheduleAt({ cycle: text, time: formatTime(time) })
}

/** Null when the backend does not tell. */
export function describeNextRun(
  { nextRunAt }: Pick<ScheduledTask, 'nextRunAt'>,
  describe: (atMs: number) => string,
): string | null {
  if (nextRunAt === null) return m.scheduleNoNextRun()
  const atMs = Date.parse(nextRunAt ?? '')
  return Number.isNaN(atMs) ? null : m.scheduleNext({ when: describe(atMs) })
}

/** Near days by name: "tomorrow", "in 3 days", "May 27". */
export function describeRunDay(atMs: number, nowMs: number): string {
  const midnight = (at: number) => new Date(at).setHours(0, 0, 0, 0)
  const days = Math.round((midnight(atMs) - midnight(nowMs)) / DAY_MS)
  if (days < 0 || days > MAX_RELATIVE_DAYS)
    return formatDay(toScheduleDate(new Date(atMs)), toScheduleDate(new Date(nowMs)))
  const locale = getCurrentLocale()
  return spaceUnits(new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(days, 'day'), locale)
}

export function describeRunTime(atMs: number): string {
  return runTime(new Date(atMs), getCurrentLocale())
}
