import { MAX_INTERVAL, WEEKDAY_CODES, type WeekdayCode } from '#shared/calendar-domain/rrule'
import { clamp } from '#shared/geometry/clamp'

/** The repetitions that the pickers offer. A rule may use others, which are then kept as they are. */
export const SCHEDULE_FREQUENCIES = ['HOURLY', 'DAILY', 'WEEKLY', 'MONTHLY'] as const
export type ScheduleFrequency = (typeof SCHEDULE_FREQUENCIES)[number]

export interface ScheduleCycle {
  readonly freq: ScheduleFrequency
  readonly interval: number
  readonly byDay?: readonly WeekdayCode[]
  readonly byMonthDay?: readonly number[]
}

/** Months count from 1. */
export interface ScheduleDate {
  readonly y: number
  readonly m: number
  readonly d: number
}

export interface ScheduleRuleParts extends Partial<Omit<ScheduleCycle, 'interval'>> {
  readonly interval: number
  readonly until?: ScheduleDate
}

/** By upper-case key, in the order in which new parts are written. Null removes the part. */
export type RuleUpdates = Map<string, string | null>

const pad = (value: number, length = 2) => String(value).padStart(length, '0')
export const formatRuleDate = ({ y, m, d }: ScheduleDate) => `${pad(y, 4)}${pad(m)}${pad(d)}`

export function toScheduleDate(date: Date): ScheduleDate {
  return { y: date.getFullYear(), m: date.getMonth() + 1, d: date.getDate() }
}

export function toLocalDate({ y, m, d }: ScheduleDate): Date {
  return new Date(y, m - 1, d)
}

/** The parts of a rule by upper-case key; the last one of a key counts. */
export function splitRule(rule: string): ReadonlyMap<string, string> {
  return new Map(
    rule.split(';').flatMap((part) => {
      const at = part.indexOf('=')
      return at < 0 ? [] : [[part.slice(0, at).trim().toUpperCase(), part.slice(at + 1).trim()] as const]
    }),
  )
}

export function parseScheduleRrule(rule: string): ScheduleRuleParts {
  const parts = splitRule(rule)
  const freq = SCHEDULE_FREQUENCIES.find((name) => name === parts.get('FREQ')?.toUpperCase())
  const byDay = readWeekdays(parts.get('BYDAY'))
  const byMonthDay = readMonthDays(parts.get('BYMONTHDAY'))
  const until = readUntil(parts.get('UNTIL'))
  return {
    interval: clampInterval(Number(parts.get('INTERVAL') || 1)),
    ...(freq && { freq }),
    ...(byDay && { byDay }),
    ...(byMonthDay && { byMonthDay }),
    ...(until && { until }),
  }
}

export function clampInterval(value: number): number {
  return clamp(Math.round(value) || 1, 1, MAX_INTERVAL)
}

/** Undefined unless every item is a plain weekday: "the second Tuesday" is more than the pickers can say. */
function readWeekdays(text = ''): WeekdayCode[] | undefined {
  const items = new Set(text.toUpperCase().split(/\s*,\s*/))
  const days = WEEKDAY_CODES.filter((day) => items.has(day))
  return days.length > 0 && days.length === items.size ? days : undefined
}

function readMonthDays(text = ''): number[] | undefined {
  const days = [...new Set(text.split(',').map(Number))].sort((a, b) => a - b)
  return days.every((day) => Number.isInteger(day) && day >= 1 && day <= 31) ? days : undefined
}

function readUntil(text = ''): ScheduleDate | undefined {
  const [, y, m, d, time] = /^(\d{4})(\d\d)(\d\d)(?:T(\d{6})Z?)?$/i.exec(text) ?? []
  if (y === undefined || m === undefined || d === undefined) return undefined
  // A moment in UTC can fall on another day here.
  const isUtc = time !== undefined && /z$/i.test(text)
  return isUtc
    ? toScheduleDate(new Date(`${y}-${m}-${d}T${time.replace(/(\d\d)(?=\d)/g, '$1:')}Z`))
    : { y: Number(y), m: Number(m), d: Number(d) }
}

export function buildScheduleRrule({
  cycle,
  until,
}: {
  cycle?: ScheduleCycle
  until?: ScheduleDate | null
}): RuleUpdates {
  const updates: RuleUpdates = new Map()
  if (cycle !== undefined) {
    updates.set('FREQ', cycle.freq).set('INTERVAL', String(cycle.interval))
    if (cycle.freq !== 'WEEKLY') updates.set('BYDAY', null)
    if (cycle.freq !== 'MONTHLY') updates.set('BYMONTHDAY', null)
    if (cycle.byDay) updates.set('BYDAY', cycle.byDay.join(','))
    if (cycle.byMonthDay) updates.set('BYMONTHDAY', cycle.byMonthDay.join(','))
  }
  // The last day counts in full.
  if (until !== undefined) updates.set('UNTIL', until && `${formatRuleDate(until)}T235959`)
  return updates
}

/** Changes only the named parts and leaves all others as they are written. Takes the applied entries out of the map. */
export function mergeScheduleRrule(rule: string, updates: RuleUpdates): string {
  const handled = new Set<string>()
  const merged: string[] = []
  for (const part of rule.split(';').filter(Boolean)) {
    const key = part.replace(/=.*/s, '').trim().toUpperCase()
    const value = updates.get(key)
    if (value === undefined) {
      if (!handled.has(key)) merged.push(part)
      continue
    }
    handled.add(key)
    updates.delete(key)
    if (value !== null) merged.push(`${key}=${value}`)
  }
  return [...merged, ...formatUpdates(updates)].join(';')
}

export function formatUpdates(updates: RuleUpdates): string[] {
  return [...updates].flatMap(([key, value]) => (value === null ? [] : `${key}=${value}`))
}
