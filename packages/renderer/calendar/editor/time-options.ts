import { DAY_MINUTES } from '#shared/calendar-domain/day'
import { meantHour } from '#shared/calendar-domain/open-hour'
import { durationText, minuteText } from '../time-texts'

const STEP_MIN = 30
const MAX_DISTANCE_MIN = 15
export const NEXT_DAY_SUFFIX = ' (+1)'

export interface TimeOption {
  readonly value: number
  readonly label: string
  readonly selected: boolean
}

const HALF_DAY_MIN = DAY_MINUTES / 2
const TYPED_TIME = /^(\d{1,2})(?:[:.](\d{1,2})|(\d\d))?\s*(?:(a|p)m)?$/i

/** Full-width digits and the narrow spaces of shown times read like typed ones. */
const clean = (typed: string) =>
  typed
    .normalize('NFKC')
    .trim()
    .replace(/\s*\(\+1\)$/, '')

const hasTwelveHours = () => !minuteText(13 * 60).includes('13')

interface TimeInField {
  /** What the field shows. */
  readonly value: number | null
  readonly isEnd?: boolean
  /** Of an end within a day from it. */
  readonly startMin?: number | undefined
}

/**
 * Reads "9", "930" and "9:30", with "am" or "pm", too, and whatever the field itself shows, such as "下午2:30". On a clock
 * with twelve hours, a time without "am" or "pm" keeps the half of the day while it keeps the hour. Another one is the
 * next such time after the start for an end, and in the afternoon for a start at "2:30".
 */
export function parseTypedTime(typed: string, { value, isEnd = false, startMin }: TimeInField): number | null {
  const text = clean(typed)
  const match = TYPED_TIME.exec(text)
  if (match === null) return findShownTime(text)
  const [, hours = '', afterSign, afterHours, half] = match
  const [hour, minute] = [Number(hours), Number(afterSign ?? afterHours ?? 0)]
  if (isEnd && hour === 24 && minute === 0 && half === undefined) return DAY_MINUTES
  if (hour > (half === undefined ? 23 : 12) || minute > 59) return null
  const onClock = (hour % 12) * 60 + minute
  if (half !== undefined) return onClock + (half.toLowerCase() === 'p' ? HALF_DAY_MIN : 0)
  if (!hasTwelveHours() || hour === 0 || hour > 12) return hour * 60 + minute
  if (value !== null && /\d+/.exec(minuteText(value))?.[0] === hours) return value - (value % 60) + minute
  if (startMin === undefined) return meantHour(hours) * 60 + minute
  const end = onClock + HALF_DAY_MIN * (Math.floor((startMin - onClock) / HALF_DAY_MIN) + 1)
  return end > DAY_MINUTES ? end - DAY_MINUTES : end
}

function findShownTime(text: string): number | null {
  const [, hour, minute] = /(\d{1,2}):(\d\d)/.exec(text) ?? []
  if (hour === undefined) return null
  const inHalfDay = (Number(hour) % 12) * 60 + Number(minute)
  return [inHalfDay, inHalfDay + HALF_DAY_MIN].find((value) => clean(minuteText(value)) === text) ?? null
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
