import { addDays, formatDay, isDay, weekdayOf } from '#shared/calendar-domain/day'
import { zonedDayOf, zonedWallClockParts } from '#shared/calendar-domain/zoned-time'
import { findDelay, planDelay } from './delay'
import { FREQUENCIES, nextRunAfter, writeEvent } from './next-run'

const WEEKDAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']
export const WEEKDAY = `(?:${WEEKDAYS.join('|')})`
export const SHORT_WEEKDAY = '(?:mon|tues?|weds?|thu(?:rs?)?|fri|sat|sun)'
const wholeWeekday = (short: string) => WEEKDAYS.find((name) => name.startsWith(short.slice(0, 3))) ?? short

/** "Mrs Sunday" */
export const TITLED_NAME =
  /(?<!\p{L})(?:mrs?|ms|miss|dr|frau|herrn?|mme|madame|monsieur|sra?|señora?|senhora?|dona)\.? \p{L}+/giu

const NUMBERS: Readonly<Record<string, number>> = {
  ...{ one: 1, two: 2, three: 3, four: 4, five: 5, six: 6, seven: 7, eight: 8, nine: 9, ten: 10, eleven: 11 },
  ...{ twelve: 12, fifteen: 15, twenty: 20, thirty: 30, forty: 40, fifty: 50 },
}
export const NUMBER = `(?:${Object.keys(NUMBERS).join('|')})`

/** In lower case, with whole weekdays and with digits, since spoken requests have few: "in twenty minutes", "at half past three". */
export const writeDigits = (text: string) =>
  text
    .toLowerCase()
    .replace(new RegExp(`\\b${NUMBER}\\b`, 'g'), (word) => String(NUMBERS[word]))
    .replace(new RegExp(`(?<=\\b(?:on|every|each|next|this) )${SHORT_WEEKDAY}\\b`, 'g'), wholeWeekday)
    .replace(/(?<![:.])\b([2-5])0[ -]([1-9])\b/g, '$1$2')
    .replace(/\b(?:every|each) (?:other|second) /g, 'every 2 ')
    .replace(new RegExp(`\\bevery (\\d+) (${WEEKDAY})s?\\b`, 'g'), 'every $1 weeks on $2')
    // "At eleven thirty" is often heard as "at 1130".
    .replace(/\b(\d\d?)([0-5]\d)(?:(?<=\bat \d+)\b|(?= ?[ap]\.?m\b))/g, '$1:$2')
    .replace(/\bhalf past (\d+)(?![\d:])/g, '$1:30')
    .replace(/\b(?:a )?quarter past (\d+)(?![\d:])/g, '$1:15')
    .replace(
      /\b([1-5]?\d)(?: minutes?)? past (\d+)(?![\d:])/g,
      (_, minute, hour) => `${hour}:${minute.padStart(2, '0')}`,
    )
    .replace(/\b(?:a )?quarter to ([1-9]|1[01])(?![\d:])/g, (_, hour) => `${hour - 1 || 12}:45`)
    .replace(
      /\bat (5|10|20|25)(?: minutes)? to ([1-9]|1[01])(?![\d:])/g,
      (_, left, hour) => `at ${hour - 1 || 12}:${60 - left}`,
    )

const MONTHS = 'january february march april may june july august september october november december'.split(' ')
export const MONTH = `(?:${MONTHS.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|')}|sept)`
const DATE = String.raw`\d\d?(?:st|nd|rd|th)? (?:of )?${MONTH}|${MONTH} \d\d?(?:st|nd|rd|th)?`
export const TIME = new RegExp(
  String.raw`\b(?:every|daily|weekly|tomorrow|tonight|today|this (?:morning|afternoon|evening|week|month|year)|in (?:\d+|(?:an?|half an) (?:min|hour|day|week|month|year))|next \w+|on (?:mon|tues|wednes|thurs|fri|satur|sun)day|${MONTH} \d|at (?:\d|noon|midnight)|\d+ ?[ap]m\b)`,
  'i',
)

/** Other words for the same time. */
const SYNONYMS: readonly (readonly [RegExp, string])[] = [
  [/[,\s]+/g, ' '],
  [/\b([ap])\.m\b\.?/g, '$1m'],
  [/ o[’']clock\b/g, ':00'],
  [/\bnoon\b/g, '12 pm'],
  [/\btonight\b/g, 'today night'],
  [/\bthis (?=morning|afternoon|evening)/g, 'today '],
  [/\b(hour|week|month)ly\b/g, 'every $1'],
  [/\bdaily\b/g, 'every day'],
  [/\beach\b/g, 'every'],
  [/\bevery (?=morning|afternoon|evening|night)/g, 'every day '],
  [/\b(?:every )?monday(?: to | through | ?[–-] ?)friday\b/g, 'every weekday'],
  [/\b(?:(?:on|every) )?(\w+day)s\b/g, 'every $1'],
]

/** A time consists of nothing but these, and of each at most once. */
const PIECES = [
  `(?:on |this )?(?:the (?=day|\\d))?(?<day>today|(?:day after )?tomorrow|(?:next )?${WEEKDAY}|${DATE})`,
  '(?:in the |at )?(?<part>morning|afternoon|evening|night)',
  String.raw`(?:(?:at |about |around )+|(?=\d+:|\d+(?:\.\d+)? ?[ap]m))(?<hour>[01]?\d|2[0-3])(?:[:. ](?<minute>[0-5]\d))?(?: ?(?<half>[ap]m))?`,
  String.raw`every (?:(?<count>[1-9]\d?) )?(?<cycle>(?:hour|weekday|day|week|month)|${WEEKDAY}(?:(?: and)?(?: every)? ${WEEKDAY})*)s?`,
].join('|')
const PIECE = new RegExp(`(?:${PIECES})(?: |$)`, 'gy')
export const ANY_TIME = `(?:${PIECES.replace(/\?<\w+>/g, '?:')})`

type Said = Readonly<Partial<Record<'day' | 'part' | 'hour' | 'minute' | 'half' | 'count' | 'cycle', string>>>

function readPieces(text: string): Said | null {
  const said: Record<string, string> = {}
  let end = 0
  for (const { 0: piece, index, groups = {} } of text.matchAll(PIECE)) {
    for (const [name, value] of Object.entries(groups)) {
      if (value !== undefined && name in said) return null
      if (value !== undefined) said[name] = value
    }
    end = index + piece.length
  }
  return end > 0 && end === text.length ? said : null
}

/** The usual hour of each part of the day, and the hours that belong to it. */
const PARTS: Readonly<Record<string, readonly [usual: number, from: number, to: number]>> = {
  ...{ morning: [8, 1, 11], afternoon: [15, 12, 18], evening: [19, 16, 23], night: [21, 17, 23] },
}

/** The hours that "at 8" can mean. None for midnight, which can be that of either day. */
function hoursOf({ day, cycle, part, hour: digits, half }: Said): number[] {
  const [usual, from, to] = PARTS[part ?? ''] ?? [9, 1, 23]
  const hour = Number(digits ?? usual)
  const [am, pm] = [hour % 12, (hour % 12) + 12]
  const isExact = digits === undefined || digits.startsWith('0') || hour > 12
  // "Tomorrow at 3" is in the afternoon, while "at 3", said at 1 in the night, is not.
  const isAfternoon = hour < 5 && part === undefined && (day ?? cycle) !== undefined
  const possible = half ? [half === 'am' ? am : pm] : isExact ? [hour] : isAfternoon ? [pm] : [hour, pm]
  return possible.filter((each) => each >= from && each <= to)
}

/** The next "6 January" or "january 6th". One that has just passed is a slip. */
function readDate(name: string, today: string): string[] {
  const year = Number(today.slice(0, 4))
  const month = MONTHS.findIndex((month) => name.includes(month.slice(0, 3))) + 1
  const days = [year, year + 1].map((each) => formatDay(each, month, Number(/\d+/.exec(name))))
  return days.filter((day) => isDay(day) && day >= today && day < addDays(today, 330))
}

/** The days that "Friday" can mean. */
function daysOf(name: string, today: string): string[] {
  if (/\d/.test(name)) return readDate(name, today)
  const ahead = (WEEKDAYS.findIndex((weekday) => name.endsWith(weekday)) + 8 - weekdayOf(today)) % 7
  // Said on a Wednesday, "next Monday" is clear, and "next Friday" is not.
  const isInNextWeek = ahead === 0 || (ahead > 1 && ((weekdayOf(today) + 6) % 7) + ahead > 6)
  const next = isInNextWeek ? [ahead || 7] : []
  const named = name.startsWith('next') ? next : ahead === 0 ? [0, 7] : [ahead]
  const near = { '': [0, 1], today: [0], tomorrow: [1], 'day after tomorrow': [2] }[name]
  return (near ?? named).map((days) => addDays(today, days))
}

const codesOf = (text: string) =>
  WEEKDAYS.filter((weekday) => text.includes(weekday)).map((weekday) => weekday.slice(0, 2).toUpperCase())

/** Empty for a task that runs once. Null for "every 2 weeks", which does not say in which. */
function readRule({ day, part, hour, count, cycle }: Said): string | null {
  if (cycle === undefined) return ''
  const unit = FREQUENCIES[cycle]
  const codes = codesOf(cycle === 'weekday' ? WEEKDAYS.slice(0, 5).join() : cycle === 'week' ? (day ?? '') : cycle)
  const isClear = cycle === 'week' ? codes.length > 0 : day === undefined && (unit !== undefined || count === undefined)
  if (!isClear || (cycle === 'hour' && (part ?? hour) !== undefined)) return null
  const interval = count === undefined ? '' : `;INTERVAL=${count}`
  const days = codes.length > 0 ? `;BYDAY=${codes}` : cycle === 'month' ? ';BYMONTHDAY=1' : ''
  return `FREQ=${unit ?? 'WEEKLY'}${interval}${days}`
}

export interface When {
  readonly event: string
  readonly namesDay: boolean
  readonly namesHour: boolean
}

/** What "on Friday at 3 pm" means. Null unless all words belong to one time that is clear. */
export function readWhen(words: string, timeZone: string, nowMs: number): When | null {
  const whole = writeDigits(words).replace(new RegExp(`\\b${SHORT_WEEKDAY}\\b`, 'g'), wholeWeekday)
  const text = SYNONYMS.reduce((said, [pattern, plain]) => said.replace(pattern, plain), whole).trim()
  const delay = findDelay(text)
  if (delay?.[0] === text) {
    const event = planDelay(delay, timeZone, nowMs)
    return event === null ? null : { event, namesDay: true, namesHour: true }
  }
  const said = readPieces(text)
  const rule = said && readRule(said)
  if (said === null || rule === null) return null
  const today = zonedDayOf(nowMs, timeZone)
  if (said.cycle === 'hour') {
    // "Every 4 hours" counts from now.
    const now = zonedWallClockParts(nowMs, timeZone)
    const start = { hour: now?.hour ?? 0, minute: said.count && now ? now.minute : 0 }
    return { event: writeEvent(today, { ...start, timeZone, rule }), namesDay: false, namesHour: true }
  }
  const [minute, hours, days] = [Number(said.minute ?? 0), hoursOf(said), daysOf(said.day ?? '', today)]
  const findNext = (onDays: readonly string[], atHours: readonly number[]) =>
    onDays
      .flatMap((day) => atHours.map((hour) => ({ day, hour })))
      .find(({ day, hour }) => nextRunAfter(writeEvent(day, { hour, minute, timeZone }), nowMs) !== null)
  const { hour = 0 } = findNext(rule || said.day ? days.slice(-1) : days, hours) ?? {}
  const day = findNext(days, [hour])?.day
  // "At 8" is in the morning and "at 3" in the afternoon, if no other 8 or 3 comes first. Few call today by its name.
  const isClear =
    (hours.length === 1 || (hour > 6 && hour < 19)) && (day !== today || (said.day ?? 'today') === 'today')
  if (hour === 0 || day === undefined || !isClear) return null
  const event = writeEvent(day, { hour, minute, timeZone, ...(rule && { rule }) })
  return { event, namesDay: said.day !== undefined && rule === '', namesHour: said.hour !== undefined }
}
