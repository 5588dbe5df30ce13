import { MINUTE_MS } from '#shared/calendar-domain/day'
import { zonedDayOf, zonedWallClockParts } from '#shared/calendar-domain/zoned-time'
import { writeEvent } from './next-run'

const SOON =
  /\b(?:in|dans|en|em|dentro de|daqui a) (?<count>\d{1,3}|an?|half an|einer(?: halben)?|une(?: demi-)?|una|uma|media|meia)(?: |(?<=-))(?:(?<min>min)\w*|(?:hour|stunde|heure|hora)[sn]?\b(?<and>,? (?:and|und|et|y|e)\b)?(?: (?<more>\d{1,2}) min\w*|(?<half> (?:a half|demie|media|meia)))?(?!,? (?:\d|quinze|vingt|trente)))/
const SOON_IN_EAST_ASIA =
  /(?<!\d|(?:小[时時]|時間)[零と]?)(?:(?<hours>\d{1,2}) ?(?:[个個]?小[时時]|時間) ?[零と]?)?(?<count>\d{1,3}|(?<![个個])半) ?(?:(?<min>分)[钟鐘]?|[个個]?小[时時]|時間(?<half>半)?)(?:之|以)?[后後]/
const COUNTS: Readonly<Record<string, number>> = {
  ...{ 'half an': 0.5, 'einer halben': 0.5, 'une demi-': 0.5, media: 0.5, meia: 0.5, 半: 0.5 },
}

/** Finds "in 20 minutes" or "in an hour", in any of the application's languages. */
export const findDelay = (text: string) => SOON.exec(text) ?? SOON_IN_EAST_ASIA.exec(text)

/** The event that a found delay leads to. Null for "in an hour and a quarter". */
export function planDelay(match: RegExpExecArray, timeZone: string, nowMs: number): string | null {
  const { count = '', min, and, more = 0, half, hours = 0 } = match.groups ?? {}
  if (and && !more && !half) return null
  const first = (Number(count) || (COUNTS[count] ?? 1)) * (min ? 1 : 60)
  const delay = first + Number(more) + (half ? 30 : 0) + Number(hours) * 60
  const atMs = Math.round(nowMs / MINUTE_MS + delay) * MINUTE_MS
  const time = zonedWallClockParts(atMs, timeZone)
  return time && writeEvent(zonedDayOf(atMs, timeZone), { ...time, timeZone })
}
