import { WEEKDAY_CODES } from '#shared/calendar-domain/rrule'
import {
  DEFAULT_TIME,
  patchScheduleIcs,
  readScheduleEvent,
  type ScheduleMoment,
  type SchedulePatchContext,
  type SchedulePickerDiff,
  startInZone,
  type TimeOfDay,
} from './schedule-event'
import {
  parseScheduleRrule,
  type ScheduleCycle,
  type ScheduleDate,
  type ScheduleFrequency,
  splitRule,
  toLocalDate,
  toScheduleDate,
} from './schedule-rrule'

/** "CUSTOM" is a rule that says more than the pickers can show. */
export type PickedCycle =
  ScheduleCycle | { readonly freq: 'ONCE'; readonly onceAt: ScheduleMoment } | { readonly freq: 'CUSTOM' }

export interface SchedulePickers {
  readonly cycle: PickedCycle
  readonly time: TimeOfDay
  /** Null for no end. */
  readonly until: ScheduleDate | null
}

export type SchedulePicker = keyof SchedulePickers

const SHOWN_PARTS = ['FREQ', 'INTERVAL', 'BYDAY', 'BYMONTHDAY', 'UNTIL', 'WKST']

function weekdayOf(date: ScheduleDate) {
  return WEEKDAY_CODES[(toLocalDate(date).getDay() + 6) % 7] ?? 'MO'
}

export function readPickers(text: string, today: ScheduleDate): SchedulePickers {
  const { start = { ...today, ...DEFAULT_TIME }, rule } = readScheduleEvent(text)
  return {
    cycle: rule === undefined ? { freq: 'ONCE', onceAt: start } : readCycle(rule, start),
    time: { hour: start.hour, minute: start.minute },
    until: (rule !== undefined && parseScheduleRrule(rule).until) || null,
  }
}

function readCycle(rule: string, start: ScheduleDate): PickedCycle {
  const written = splitRule(rule)
  const { freq, interval, byDay, byMonthDay } = parseScheduleRrule(rule)
  const isUnread =
    written.has('BYDAY') !== (byDay !== undefined) ||
    written.has('BYMONTHDAY') !== (byMonthDay !== undefined) ||
    [...written.keys()].some((key) => !SHOWN_PARTS.includes(key))
  if (freq === undefined || isUnread) return { freq: 'CUSTOM' }

  // "Daily on these weekdays" is another way to write "weekly on these weekdays".
  const isWeekly = freq === 'WEEKLY' || (freq === 'DAILY' && interval === 1 && byDay !== undefined)
  if (isWeekly && !byMonthDay) return { freq: 'WEEKLY', interval, byDay: byDay ?? [weekdayOf(start)] }
  if (freq === 'MONTHLY' && !byDay) return { freq, interval, byMonthDay: byMonthDay ?? [start.d] }
  return byDay || byMonthDay ? { freq: 'CUSTOM' } : { freq, interval }
}

/** A cycle of that kind that keeps the day and the time of the first run so far. */
export function defaultCycle(freq: ScheduleFrequency | 'ONCE', start: ScheduleMoment, nowMs: number): PickedCycle {
  if (freq === 'WEEKLY') return { freq, interval: 1, byDay: [weekdayOf(start)] }
  if (freq === 'MONTHLY') return { freq, interval: 1, byMonthDay: [start.d] }
  if (freq !== 'ONCE') return { freq, interval: 1 }
  const next = new Date(nowMs)
  next.setHours(start.hour, start.minute, 0, 0)
  if (next.getTime() <= nowMs) next.setDate(next.getDate() + 1)
  return { freq, onceAt: { ...toScheduleDate(next), hour: start.hour, minute: start.minute } }
}

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** What the user changed with one picker, or undefined. */
export function diffScheduleDraft({
  picker,
  initial,
  draft,
}: {
  picker: SchedulePicker
  initial: SchedulePickers
  draft: SchedulePickers
}): SchedulePickerDiff | undefined {
  if (isSame(initial[picker], draft[picker])) return undefined
  if (picker === 'time') return { executionTime: draft.time }
  if (picker === 'until') return { until: draft.until }
  if (draft.cycle.freq === 'ONCE') return { onceAt: draft.cycle.onceAt }
  return draft.cycle.freq === 'CUSTOM' ? undefined : { cycle: draft.cycle }
}

/** Only a rule that repeats can end, and one without a start would be replaced by an end alone. */
export function canEnd(text: string): boolean {
  const { start, rule } = readScheduleEvent(text)
  return start !== undefined && rule !== undefined && splitRule(rule).has('FREQ')
}

/** The task's new event text. Undefined when nothing changed, or when the result would not be a valid rule. */
export function applyPicker(
  text: string,
  picker: SchedulePicker,
  draft: SchedulePickers,
  context: SchedulePatchContext,
): string | undefined {
  const diff = diffScheduleDraft({ picker, initial: readPickers(text, context.today), draft })
  // A start that cannot take a time in place is written anew. It keeps its day, on which the repetition may depend.
  const today = readScheduleEvent(text).start ?? context.today
  const isNewTime = diff?.executionTime !== undefined || diff?.onceAt !== undefined
  // The user chooses a time on the clock at hand, wherever the task was made.
  const local = isNewTime ? startInZone(text, context.timeZone) : text
  const patched = diff && patchScheduleIcs(local, diff, { ...context, today })
  if (patched === undefined) return undefined
  const { rule } = readScheduleEvent(patched)
  return rule === undefined || splitRule(rule).get('FREQ') ? patched : undefined
}
