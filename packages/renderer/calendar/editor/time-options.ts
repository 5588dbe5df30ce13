import { getCurrentLocale } from '#renderer/messages/current-locale'
import { DAY_MINUTES } from '#shared/calendar-domain/day'
import { durationText, minuteText } from '../time-texts'

const STEP_MIN = 30
const MAX_DISTANCE_MIN = 15
/** Who moves a start mostly moves it by less. */
const NEAR_MIN = 3 * 60
export const NEXT_DAY_SUFFIX = ' (+1)'

export interface TimeOption {
  readonly value: number
  readonly label: string
  readonly selected: boolean
}

/** The first of the twelve hours that a part of the day can mean: “晚上” goes on after midnight. */
const FIRST_HOURS: Readonly<Record<string, number>> = {
  a: 0,
  上午: 0,
  早上: 0,
  早晨: 0,
  早: 0,
  清晨: 0,
  凌晨: 0,
  午前: 0,
  朝: 0,
  中午: 10,
  p: 12,
  下午: 12,
  午後: 12,
  夕方: 15,
  傍晚: 16,
  晚上: 17,
  晚: 17,
  夜: 17,
}
const TYPED_TIME = new RegExp(
  [
    `^(${Object.keys(FIRST_HOURS).join('|')})?`,
    String.raw`\s*(\d{1,2})`,
    String.raw`(?:\s*(?:uhr|heures?|horas?|[:.,h时時點点])\s*(\d{1,2}|半|[13]刻)?|(\d\d))?`,
    String.raw`\s*(?:uhr|h(?:eure|ora|r)?s?\.?|[分钟鐘整])?\s*(?:([ap])\.?\s?m?\.?)?$`,
  ].join(''),
  'i',
)
const QUARTERS: Readonly<Record<string, number>> = { '1刻': 15, 半: 30, '3刻': 45 }

/** Writes “十二” as 12, and “两” as 2. */
function writeDigits(text: string): string {
  return text
    .replace(/[两兩]/g, '二')
    .replace(/([二三四五]?)十([一二三四五六七八九]?)/g, (_, tens, ones) => `${tens || '一'}${ones || '零'}`)
    .replace(/[零一二三四五六七八九]/g, (numeral) => String('零一二三四五六七八九'.indexOf(numeral)))
}

const NOON = /^(?:noon|midday|mittags?|midi|mediod[ií]a|meio-dia|正午)$/i
const MIDNIGHT = /^(?:midnight|mitternachts?|minuit|medianoche|meia-noite|午夜)$/i

/** Reads "9", "930" and "9:30" with full-width digits, too, and as people write times: "9.30 Uhr", "下午三点半", "midi". */
export function parseTypedTime(typed: string, allowEndOfDay: boolean): number | null {
  const text = writeDigits(typed.normalize('NFKC'))
    .trim()
    .replace(/\s*\(\+1\)$/, '')
    .replace(/^halb (\d+)/i, (_, hour) => `${Number(hour) - 1 || 12}:30`)
  if (NOON.test(text)) return DAY_MINUTES / 2
  if (MIDNIGHT.test(text)) return allowEndOfDay ? DAY_MINUTES : 0
  const match = TYPED_TIME.exec(text)
  if (match === null) return null
  const [, period, hours, afterSign, afterHours, letter] = match
  const [hour, minute] = [Number(hours), QUARTERS[afterSign ?? ''] ?? Number(afterSign ?? afterHours ?? 0)]
  if (allowEndOfDay && hour === 24 && minute === 0) return DAY_MINUTES
  if (hour > 23 || minute > 59) return null
  const first = FIRST_HOURS[(period ?? letter ?? '').toLowerCase()]
  if (first === undefined || hour > 12) return hour * 60 + minute
  return ((first + ((hour + 24 - first) % 12)) % 24) * 60 + minute
}

/** In English, “2” can mean 2 AM and 2 PM. “02” cannot. */
const leavesHalfOpen = (typed: string) => getCurrentLocale() === 'en' && /^\s*[1-9][\d:.\s]*$/.test(typed)

/** In English, “2” as a start means 2 PM, and “5:30” in place of 1 PM means 5:30 PM. */
export function parseTypedStart(typed: string, last: number | null): number | null {
  const minute = parseTypedTime(typed, false)
  if (minute === null || minute >= DAY_MINUTES / 2 || !leavesHalfOpen(typed)) return minute
  const halfDayLater = minute + DAY_MINUTES / 2
  const isNear = last !== null && Math.abs(halfDayLater - last) <= NEAR_MIN
  const firstMorningHour = last !== null && last >= DAY_MINUTES / 2 ? 7 : 5
  return minute < firstMorningHour * 60 || isNear ? halfDayLater : minute
}

/** In English, “9” as the end of what starts at 7:30 PM means 9 PM. */
export function parseTypedEnd(typed: string, startMin: number | undefined): number | null {
  const minute = parseTypedTime(typed, true)
  if (minute === null || startMin === undefined || minute > startMin || !leavesHalfOpen(typed)) return minute
  const halfDayLater = minute + DAY_MINUTES / 2
  return halfDayLater > startMin && halfDayLater <= DAY_MINUTES ? halfDayLater : minute
}

/** Half hours. With a start, the list offers ends: the rest of that day, then the next one up to the same time. */
export function buildTimeOptions(current: number, startMin?: number): TimeOption[] {
  const halfHours = Array.from({ length: DAY_MINUTES / STEP_MIN }, (_, index) => index * STEP_MIN)
  const options =
    startMin === undefined
      ? halfHours.map((value) => ({ value, label: minuteText(value) }))
      : listEnds(halfHours, startMin)
  const distances = options.map(({ value }) => Math.abs(value - current))
  const nearest = Math.min(...distances)
  const selectedIndex = nearest <= MAX_DISTANCE_MIN ? distances.indexOf(nearest) : -1
  return options.map((option, index) => ({ ...option, selected: index === selectedIndex }))
}

function listEnds(halfHours: readonly number[], startMin: number) {
  const sameDay = [...halfHours, DAY_MINUTES].filter((value) => value > startMin)
  const nextDay = halfHours.filter((value) => value > 0 && value <= startMin)
  return [
    ...sameDay.map((value) => ({ value, label: `${minuteText(value)} (${durationText(value - startMin)})` })),
    ...nextDay.map((value) => ({
      value,
      label: `${minuteText(value)}${NEXT_DAY_SUFFIX} (${durationText(DAY_MINUTES - startMin + value)})`,
    })),
  ]
}
