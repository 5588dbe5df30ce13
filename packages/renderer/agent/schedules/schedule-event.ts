import {
  buildScheduleRrule,
  formatRuleDate,
  formatUpdates,
  mergeScheduleRrule,
  type ScheduleCycle,
  type ScheduleDate,
  toScheduleDate,
} from './schedule-rrule'

export interface TimeOfDay {
  readonly hour: number
  readonly minute: number
}

/** A day with a time. */
export type ScheduleMoment = ScheduleDate & TimeOfDay

/** What a picker has changed: one of these. */
export interface SchedulePickerDiff {
  readonly cycle?: ScheduleCycle
  readonly onceAt?: ScheduleMoment
  readonly executionTime?: TimeOfDay
  /** Null for no end. */
  readonly until?: ScheduleDate | null
}

export interface SchedulePatchContext {
  readonly today: ScheduleDate
  readonly timeZone: string
}

export const DEFAULT_TIME: TimeOfDay = { hour: 9, minute: 0 }

const pad = (value: number) => String(value).padStart(2, '0')
const isStart = (line: string) => /^\s*DTSTART/i.test(line)
const isRule = (line: string) => /^\s*RRULE:/i.test(line)

// A time on the clock of its zone. One in UTC, which ends with "Z", or a bare date cannot take a local time in place.
const CLOCK_TIME = /^(\s*DTSTART[^:]*:)(\d{8})T\d{4}(\d\d)?(?=\s*$)/i

interface ScheduleEvent {
  /** Undefined for a text without a readable start. */
  readonly start?: ScheduleMoment
  /** Of the start; undefined when it is the device's own. */
  readonly timeZone?: string
  /** Undefined for a task that runs once. */
  readonly rule?: string
}

export function readScheduleEvent(text: string): ScheduleEvent {
  const lines = text.split(/\r?\n/)
  const startLine = lines.find(isStart) ?? ''
  return {
    ...readStart(startLine),
    rule: lines
      .find(isRule)
      ?.replace(/^\s*RRULE:/i, '')
      .trim(),
  }
}

function readStart(line: string): Pick<ScheduleEvent, 'start' | 'timeZone'> {
  const [, y, m, d, hour, minute, zone] = /:(\d{4})(\d\d)(\d\d)(?:T(\d\d)(\d\d)(?:\d\d)?(Z?))?\s*$/i.exec(line) ?? []
  if (y === undefined) return {}
  if (zone) {
    const date = new Date(`${y}-${m}-${d}T${hour}:${minute}Z`)
    return { start: { ...toScheduleDate(date), hour: date.getHours(), minute: date.getMinutes() } }
  }
  const time = hour === undefined ? DEFAULT_TIME : { hour: Number(hour), minute: Number(minute) }
  return {
    start: { y: Number(y), m: Number(m), d: Number(d), ...time },
    timeZone: /;TZID="?([^":;]+)/i.exec(line)?.[1],
  }
}

/** Names another zone for the start, whose date and time stay as they are written. */
export function startInZone(text: string, timeZone: string): string {
  return text.replace(/^(\s*DTSTART[^:\n]*;TZID=)("[^"\n]*"|[^:;\n]+)/im, (_, prefix) => prefix + timeZone)
}

function formatStart(date: ScheduleDate, { hour, minute }: TimeOfDay, { timeZone }: SchedulePatchContext): string {
  return `DTSTART;TZID=${timeZone}:${formatRuleDate(date)}T${pad(hour)}${pad(minute)}00`
}

/** Changes only what differs and keeps every other line, or returns undefined when nothing differs. */
export function patchScheduleIcs(
  text: string,
  diff: SchedulePickerDiff,
  context: SchedulePatchContext,
): string | undefined {
  const { executionTime, cycle, until, onceAt } = diff
  if (!executionTime && !cycle && until === undefined && !onceAt) return undefined

  const ownRule = () => `RRULE:${formatUpdates(buildScheduleRrule(diff)).join(';')}`
  const lines = text.split(/\r?\n/)
  const startIndex = lines.findIndex(isStart)
  if (startIndex < 0) {
    const start = formatStart(onceAt ?? context.today, onceAt ?? executionTime ?? DEFAULT_TIME, context)
    return ['BEGIN:VEVENT', start, ...(onceAt ? [] : [ownRule()]), 'END:VEVENT'].join('\n')
  }

  const updates = onceAt ? new Map() : buildScheduleRrule(diff)
  const ruleIndex = lines.findIndex(isRule)
  const patched = lines.flatMap((line, index) => {
    if (index === startIndex) {
      const start = patchStart(line, diff, context)
      return ruleIndex < 0 && updates.size > 0 ? [start, ownRule()] : start
    }
    if (index !== ruleIndex) return line
    if (onceAt) return []
    if (updates.size === 0) return line
    return line.replace(/^(\s*RRULE:)(.*)$/i, (_, prefix, rule) => prefix + mergeScheduleRrule(rule, updates))
  })
  return patched.join(text.includes('\r\n') ? '\r\n' : '\n')
}

function patchStart(line: string, { onceAt, executionTime }: SchedulePickerDiff, context: SchedulePatchContext) {
  const time = onceAt ?? executionTime
  if (time === undefined) return line
  if (!CLOCK_TIME.test(line)) return formatStart(onceAt ?? context.today, time, context)
  return line.replace(CLOCK_TIME, (_, prefix, date, seconds = '') => {
    const day = onceAt ? formatRuleDate(onceAt) : date
    return `${prefix}${day}T${pad(time.hour)}${pad(time.minute)}${seconds}`
  })
}
