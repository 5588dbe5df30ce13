import { addDays, weekdayOf } from '#shared/calendar-domain/day'
import { zonedDayOf, zonedWallClockParts } from '#shared/calendar-domain/zoned-time'
import { nextRunAfter, readInterval, writeEvent } from './next-run'

const WEEKDAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']
const PARTS_OF_DAY = { morning: 8, afternoon: 15, noon: 12, evening: 19, night: 21 } as const

const TITLE = String.raw`(?<!\p{L})(?:mrs?|ms|miss|dr|nurse|sister|frau|herrn?|schwester|mme|madame|monsieur|sra?|señora?|senhora?|dona)\.? `
/** "Mrs Sunday" */
export const TITLED_NAME = new RegExp(String.raw`${TITLE}\p{L}+`, 'giu')

const WEEKDAY = `(?:${WEEKDAYS.join('|')})`
const PART = '(?:morning|afternoon|evening|night)'
const HOUR = String.raw`(?:[01]?\d|2[0-3])`
const MINUTE = String.raw`[:.][0-5]\d`
const TIME = `(?:${[
  `(?:(?:on|this|next) )?${WEEKDAY}(?: ${PART})?`,
  `(?:today|tonight|tomorrow)(?: ${PART})?`,
  `(?:every|each) (?:${WEEKDAY}(?:(?:,? and|,) ${WEEKDAY})*(?: ${PART})?|(?:week)?day|${PART}|noon|hour|week|month)`,
  String.raw`every [1-9]\d? (?:hour|day|week|month)s?`,
  'hourly|daily|weekly|monthly',
  `(?:in the|this) ${PART}`,
  String.raw`(?:at )?(?:(?:about|around) )?${HOUR}(?:${MINUTE})? ?[ap]\.?m\.?`,
  `at ${HOUR}(?:${MINUTE})?|${HOUR}${MINUTE}|at noon`,
].join('|')})`
const TIMES = String.raw`(?<![\w.:/–-])${TIME}(?:,? ${TIME})*(?![\w:/'’–-]|\.\d)`

const NUMBERS: Readonly<Record<string, number>> = {
  ...{ one: 1, two: 2, three: 3, four: 4, five: 5, six: 6, seven: 7, eight: 8, nine: 9, ten: 10, eleven: 11 },
  ...{ twelve: 12, fifteen: 15, twenty: 20, thirty: 30, forty: 40, fifty: 50 },
}
const WORDS = `(?:${Object.keys(NUMBERS).join('|')})`
const NUMBER = new RegExp(`\\b${WORDS}\\b`, 'g')
/** Times as they were written, also with words: "at half past three", "in twenty minutes". */
const SAID = `(?:${[
  TIME,
  `at (?:(?:half past|(?:a )?quarter (?:past|to)) )?${WORDS}`,
  String.raw`in (?:an?|half an|\d+|${WORDS}(?:[ -]${WORDS})?) (?:minutes?|mins?|hours?)(?: and a half)?`,
  `every (?:other|second|${WORDS}) (?:${WEEKDAY}|(?:hour|day|week|month)s?)`,
].join('|')})`
const SAID_TIMES = String.raw`(?<![\w.:/–-])${SAID}(?:,? ${SAID})*(?![\w:/'’–-]|\.\d)`
/** "… and at 6 to call Ben", "… and again on Friday" */
const SECOND_TIME = new RegExp(
  String.raw`(?:[,.]|\b(?:and|then))(?: (?:and|then|also))* ${SAID_TIMES},? to\b|\bagain ${SAID}`,
)
/** "… no, at 10", "… sorry, I mean Friday" */
const CORRECTED = new RegExp(String.raw`[,.] (?:no|sorry|or rather|i mean|actually)\b.{0,10}? (?:${SAID}|\d)`)
const TIMES_AROUND = new RegExp(String.raw`^${SAID_TIMES}[\s,]*|,?\s*${SAID_TIMES}[.!?]*$`, 'gi')
/** What may follow a time without changing it. */
const AFTERWARDS = String.raw`(?=[.!?]*$|[.!?]+ |,? (?:about|because|for|if|so|with)\b)`
const SAID_LAST = new RegExp(String.raw`^(.*?\S),? (?<!${TITLE})${SAID_TIMES}${AFTERWARDS}`, 'isu')

/** "Every 2 Tuesdays" */
const EVERY_FEW_WEEKS = new RegExp(String.raw`\bevery (\d+) (${WEEKDAY})s?\b`, 'g')
const ONLY_TIMES = new RegExp(`^${TIMES}$`)
/** What follows could change them: "every day but Sunday". */
const TIMES_FIRST = new RegExp(
  String.raw`^(?=(${TIMES}))\1(?!,? (?:[–\d-]|(?:and|or|but|to|through|till|until|except|from|between|starting|in|on|at|of|after|before|for|past|the)\b))`,
)
const TIMES_LAST = new RegExp(`^(.*?)(${TIMES})${AFTERWARDS}`, 's')
const NAMES_DAY = /day|tomorrow|tonight|this|every|each|ly\b/
const NAMES_HOUR = new RegExp(`\\d|noon|hour|${PART}`)

/** "The day after tomorrow", "every second Friday", "half past 4 pm" */
const CHANGES_TIME =
  /(?:[–-]|\b(?:after|and|before|but|by|except|first|following|for|from|half|last|of|or|other|past|second|since|than|third|through|till|to|until|weeks?|\d+(?:st|nd|rd|th))),? *$/
const MONTH =
  '(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)'
const ORDINAL = String.raw`(?:\w+th|\w*(?:first|second|third))`
/** "On Jan 2", "in five days", "on New Year's Eve" */
const OTHER_DAY = new RegExp(
  String.raw`\b(?:\w*days?|(?:week|month|year|fortnight|weekend|holiday)s?|christmas|easter|eve|mon|tues?|wed|thu(?:rs?)?|fri|sat|sun|` +
    String.raw`${MONTH}\.? \d+|(?:\d+ (?:of )?|in )${MONTH}|(?:on the|${MONTH}) ${ORDINAL}|\d+(?:st|nd|rd|th)|` +
    String.raw`on \d+[./-]\d+|\d{4}-\d\d)\b`,
)
/** "Sing on Epiphany", "on Twelfth Night" */
const FEAST = /\bon \w+(?: night)? $/
/** "Pack for Friday" is about that day, "pack on Friday" is done then. */
const DAY_LAST = new RegExp(String.raw`(?<!\b(?:for|from|of) )(?:${OTHER_DAY.source}|\btomorrow)[.!?]*$`)
/** A time that follows may be that of something else: "ask who sings on Friday", "call Anna at 5 and Ben at 6". */
const HAS_OWN_TIME = new RegExp(
  String.raw`\b(?:(?:wh\w+|if|how|that(?= \S)|i|we|he|she|they|after|before|until|during|soon|quarter|end of|for (?:the|an?|my|our))\b|` +
    String.raw`tell (?:the )?\S+ (?!about)\S|` +
    String.raw`(?:(?:on|this|next) ${WEEKDAY}|today|tonight|tomorrow|at (?:\d\S*|noon|midnight|lunch\w*|dinner\w*|dawn|dusk|sun\w+)|in (?:\d+|an?) (?:min|hour)\w*)(?!['’\w]))`,
)
/** "If it rains, …", "During Lent, …" */
const CONDITION =
  /(?:^|[,;:] )(?:as|at|by|each|every|for|in|on|the)\b|\b(?:if|when|whenever|once|unless|after|before|until|till|from|starting|during|while)\b/

const REQUEST =
  /^(.*?)\b(?:remind me|don['’]t let me forget|(?:add|create|make|set) (?:me )?(?:a )?reminder(?: for)?)\b(.*)$/is
const SUBJECT = new RegExp(
  String.raw`^(.*?)(?:(?:^|\s)(?:(?:to|about|of)\s(?!\d|${WORDS}\b)|(?=(?:that|wh\w+|how)\s))|:\s)(.*)$`,
  'is',
)

/** In lower case, with whole weekdays and with digits, since spoken requests have few: "in twenty minutes", "at half past three". */
export const writeDigits = (text: string) =>
  text
    .toLowerCase()
    .replace(NUMBER, (word) => String(NUMBERS[word]))
    .replace(/\b(on|every|each|next|this) (mon|tues?|wed|thu(?:rs?)?|fri|sat|sun)\b/g, (whole, before, name) => {
      const day = WEEKDAYS.find((full) => full.startsWith(name))
      return day === undefined ? whole : `${before} ${day}`
    })
    .replace(/\b([2-5])0[ -]([1-9])\b/g, '$1$2')
    .replace(/\b(?:every|each) (?:other|second) /g, 'every 2 ')
    .replace(EVERY_FEW_WEEKS, 'every $1 weeks on $2')
    .replace(/\bhalf past (\d+)\b(?!:)/g, '$1:30')
    .replace(/\b(?:a )?quarter past (\d+)\b(?!:)/g, '$1:15')
    .replace(/\b(?:a )?quarter to ([1-9]|1[01])\b(?!:)/g, (_, hour) => `${hour - 1 || 12}:45`)

/** What a task is about, without the times at its beginning and end. */
export const withoutTimes = (task: string) => task.replace(TIMES_AROUND, '')

function splitReminder(request: string) {
  const [, , after = ''] = REQUEST.exec(request) ?? []
  const [, when = '', about = ''] = SUBJECT.exec(after) ?? []
  return { when: when.trim(), about: about.trim() }
}

export const namesSecondTime = (request: string) => SECOND_TIME.test(writeDigits(splitReminder(request).about))

/** What a reminder is about. "Call Anna tomorrow at 9" would be wrong when it comes. */
export function subjectOf(request: string): string {
  const { when, about } = splitReminder(request)
  const subject = about.replace(/^that\s+/i, '')
  if (when !== '') return subject
  const [whole = '', start = ''] = SAID_LAST.exec(subject) ?? []
  return whole === '' || CHANGES_TIME.test(start.toLowerCase()) ? subject : start + subject.slice(whole.length)
}

/** The words that say when. Null where others stand among them: the task would then come at a wrong time. */
function findTimes(request: string): string | null {
  const text = writeDigits(request)
    .replace(/\b([ap])\.m\b\.?/g, '$1m')
    .replace(/ o[’']clock\b|\b(?:please|(?:can|could|will|would) you|if you (?:can|could|will|would))\b/g, '')
    .replace(TITLED_NAME, 'someone')
    .replace(/\s+/g, ' ')
  const [, before = '', after] = REQUEST.exec(text) ?? []
  // "Remind me the bus leaves at 9" does not say when.
  const [, between = after ?? '', about = after === undefined ? text : ''] = SUBJECT.exec(after ?? '') ?? []
  const [opening = '', when = '', subject = ''] = [before, between, about].map((part) =>
    part.replace(/^[\s,]+|[\s,.!?]+$/g, ''),
  )
  if ((when !== '' && !ONLY_TIMES.test(when)) || CORRECTED.test(about)) return null
  const isTimeFirst = ONLY_TIMES.test(opening)
  if (!isTimeFirst && CONDITION.test(opening.replace(/^.*[.!?] /s, ''))) return null
  const times = (isTimeFirst ? `${opening} ${when}` : when).trim()
  const namesDay = NAMES_DAY.test(times)
  if (!namesDay && OTHER_DAY.test(opening)) return null

  const [first] = TIMES_FIRST.exec(subject) ?? []
  const [, start = '', end] = TIMES_LAST.exec(subject) ?? []
  const last = end === undefined || CHANGES_TIME.test(start) || HAS_OWN_TIME.test(start) ? null : end
  if (times !== '') {
    // "Remind me at 4 pm to call home every day", "Remind me tomorrow to get up at 6"
    const isDayLater = !namesDay && (DAY_LAST.test(subject) || NAMES_DAY.test(last ?? ''))
    const isHourLater = !NAMES_HOUR.test(times) && !NAMES_DAY.test(end ?? '') && /\bat \d|\d ?[ap]m\b/.test(subject)
    return isDayLater || isHourLater ? null : times
  }
  if (first !== undefined) return first
  return last === null || NAMES_DAY.test(last) || !(OTHER_DAY.test(start) || FEAST.test(start)) ? last : null
}

interface ClockTime {
  readonly hour: number
  readonly minute: number
}

/** Null where a guess could be wrong, such as "tonight at 12" and "tomorrow at 5". */
function readTime(text: string, isAhead: (time: ClockTime) => boolean): ClockTime | null {
  const [clock, second] = text.matchAll(/(\d{1,2})(?:[:.](\d\d))? ?(am|pm)?/g)
  if (second !== undefined) return null
  if (clock === undefined) {
    const part = Object.entries(PARTS_OF_DAY).find(([name]) => text.includes(name))
    return { hour: part?.[1] ?? 9, minute: 0 }
  }
  const [, digits = '', minutes = 0, half] = clock
  const [hour, minute] = [Number(digits), Number(minutes)]
  if (half !== undefined) return { hour: (hour % 12) + (half === 'pm' ? 12 : 0), minute }
  if (digits.startsWith('0') || hour > 12) return { hour, minute }
  const isNight = text.includes('night')
  if (isNight && (hour < 5 || hour === 12)) return null
  const later = { hour: (hour % 12) + 12, minute }
  if (isNight || /afternoon|evening/.test(text)) return later
  if (hour > 6 || text.includes('morning')) return { hour, minute }
  // Said at noon, "at 3" is clear.
  return !NAMES_DAY.test(text.replace('today', '')) && !isAhead({ hour, minute }) && isAhead(later) ? later : null
}

const codeOf = (weekday = '') => weekday.slice(0, 2).toUpperCase()

/** Empty for a task that runs once. */
function readCycle(text: string): string | null {
  if (!/every|each|ly\b/.test(text)) return ''
  const days = WEEKDAYS.filter((day) => text.includes(day))
  if (/today|tonight|tomorrow|this|next/.test(text)) return null
  const interval = readInterval(text)
  if (interval?.includes('WEEKLY')) return days.length === 1 ? `${interval};BYDAY=${codeOf(days[0])}` : null
  if (interval !== null && days.length === 0) return interval + (interval.includes('MONTHLY') ? ';BYMONTHDAY=1' : '')
  if (days.length > 0) {
    return /ly\b|hour|month|\d day/.test(text) ? null : `FREQ=WEEKLY;BYDAY=${days.map(codeOf)}`
  }
  if (text.includes('weekday')) return 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR'
  if (text.includes('month')) return 'FREQ=MONTHLY;BYMONTHDAY=1'
  if (text.includes('week')) return 'FREQ=WEEKLY;BYDAY=MO'
  return text.includes('hour') ? 'FREQ=HOURLY' : 'FREQ=DAILY'
}

/** The day on which a task runs once, which may not be over. */
function readDay(text: string, today: string, time: ClockTime, isAhead: (time: ClockTime) => boolean): string | null {
  const [day, other] = text.match(/\b\w+day\b|\btomorrow\b|\btonight\b|\bthis\b(?! \w+day)/g) ?? []
  if (other !== undefined) return null
  if (day === 'tomorrow') return addDays(today, 1)
  const weekday = WEEKDAYS.indexOf(day ?? '')
  if (weekday >= 0) {
    const ahead = (weekday + 8 - weekdayOf(today)) % 7
    // Said on a Wednesday, "next Monday" is clear, and "next Friday" is not.
    const isInNextWeek = ahead === 0 || (ahead > 1 && ((weekdayOf(today) + 6) % 7) + ahead > 6)
    // Few call today by its name.
    if (text.includes('next') ? !isInNextWeek : ahead === 0 && isAhead(time)) return null
    return addDays(today, ahead || 7)
  }
  if (isAhead(time)) return today
  // "At 8" may mean this evening.
  const isClear = time.hour > 11 || /\bat 0|am\b|morning/.test(text) || !isAhead({ ...time, hour: time.hour + 12 })
  return day === undefined && isClear ? addDays(today, 1) : null
}

/** The event of "every Monday at 9". Null for a time that is not clear. */
export function planEnglishTime(request: string, timeZone: string, nowMs: number): string | null {
  const text = findTimes(request)
  if (text === null) return null
  const today = zonedDayOf(nowMs, timeZone)
  const isAhead = (time: ClockTime) => nextRunAfter(writeEvent(today, { ...time, timeZone }), nowMs) !== null
  const rule = readCycle(text)
  const clock = text.replace(/every \d+/, 'every')
  // "Every 4 hours" counts from now.
  const isFromNow = rule?.startsWith('FREQ=HOURLY;INTERVAL') && !/\d/.test(clock)
  const time = isFromNow ? zonedWallClockParts(nowMs, timeZone) : readTime(clock, isAhead)
  if (time === null || rule === null) return null
  const first = rule.startsWith('FREQ=DAILY;INTERVAL') && !isAhead(time) ? addDays(today, 1) : today
  const day = rule === '' || rule.startsWith('FREQ=WEEKLY;INTERVAL') ? readDay(clock, today, time, isAhead) : first
  return day && writeEvent(day, { ...time, timeZone, ...(rule && { rule }) })
}
