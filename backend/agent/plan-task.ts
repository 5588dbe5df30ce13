import { addDays, isDay, MINUTE_MS, weekdayOf } from '#shared/calendar-domain/day'
import { zonedDayOf, zonedWallClockParts } from '#shared/calendar-domain/zoned-time'
import { cutText } from '#shared/text/cut-text'
import { nameWeekdays } from './describe-rule'
import { nextRunAfter, writeEvent } from './next-run'

const WEEKDAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'] as const
const PARTS_OF_DAY = { morning: 8, afternoon: 15, noon: 12, evening: 19, night: 21 } as const

export interface TaskPlan {
  readonly title: string
  /** What is to be done then. */
  readonly action: string
  /** A reminder only repeats what is to be done. Anything else is a question of its own. */
  readonly isReminder: boolean
  readonly rule: string
}

const REMIND_ME = new RegExp(
  [
    String.raw`\b(?:remind me|erinnere? mich|erinnern sie mich|rappell?e(?:z)?[- ]moi|fai(?:s|tes)-moi penser)\b`,
    String.raw`\b(?:recu[eé]rdame|acu[eé]rdame|av[ií]same|me lembr[ea]|lembre-me)\b|提醒我|リマイン[ドダ]|思い出させて`,
  ].join('|'),
  'i',
)
const REMINDER_NOUN = String.raw`\b(?:reminder|erinnerung|rappel|recordatorio|lembrete)\b`
export const REMIND = new RegExp(`${REMIND_ME.source}|${REMINDER_NOUN}`, 'i')
/** "Write a reminder to the team" asks for a text. */
const SET_REMINDER = new RegExp(
  String.raw`^(?!.*\b(?:write|draft|send (?!me\b)|schreib|verfass|rédige|écri[st]|escrib|redact|escrev|redij).*${REMINDER_NOUN}).*${REMINDER_NOUN}`,
  'is',
)
/** Polite requests. Elsewhere such words also tell what somebody remembers. */
const REMIND_POLITELY = /\bmich\b.*\berinnern\b|\bme rappeler\b|\brecordarme\b|\b(?:me lembrar|lembrar-me)\b/is
const MONTHS = 'january|february|march|april|may|june|july|august|september|october|november|december'
const LATER = String.raw`in (?:\d+|(?:an?|half an|one|two|three) (?:hour|day|week|month|year))|next \w+`
export const TIME = new RegExp(
  String.raw`\b(?:every|daily|weekly|tomorrow|tonight|today|this (?:morning|afternoon|evening|week|month|year)|${LATER}|on (?:mon|tues|wednes|thurs|fri|satur|sun)day|(?:${MONTHS}) \d|at (?:\d|noon|midnight))`,
  'i',
)
const REGULARLY_AT_END =
  /,?\s*\b(?:every|each) (?:\w*day(?:(?:,| and|, and) \w*day)*|morning|evening|night|hour|week|month)(?: at \d{1,2}(?::\d\d)?(?: ?[ap]m)?)?[.!]?$/i
const WHEN = /^(?:every|each) \w+[, ]*(?:at \d{1,2}(?::\d\d)?(?: ?[ap]m)?\b[, ]*)?/i
const AT_NIGHT = /\btonight\b|\b(?:tomorrow|every|\w+day|at) night\b/
const LATE = /\b(?:this|tomorrow|every|\w+day|in the) (?:afternoon|evening)\b/
/** "Remind me tonight at 8", without what it is about: "to pack for tomorrow". */
function whenOf(question: string): string {
  // Japanese is often written with full-width digits.
  const text = question.normalize('NFKC').toLowerCase()
  const [, when = ''] = /^(.*?\bremind me\b.*?)\s(?:to|that|about)\s(?!\d)/s.exec(text) ?? []
  return TIME.test(when) ? when : text
}

/** "Monday to Friday" where it says when, and not what is to be done. */
const spanOf = (first: string, last: string) =>
  new RegExp(
    String.raw`^(.*?\bremind me\b(?:(?!\b(?:to|that|about)\b|:).)*?|)(?:(?:every|each) (?:day )?)?(?:from )?` +
      String.raw`\b${first}s?(?: (?:to|through|thru|till|until) | ?[-–] ?)${last}s?\b`,
    'i',
  )
const WORKING_DAYS = spanOf('monday', 'friday')
const SOME_DAYS = spanOf(String.raw`\w+day`, String.raw`\w+day`)

/** Understands requests such as "Remind me every Monday at 9 to plan the week". Null for a time that it does not know. */
export function planTask(request: string, timeZone: string, nowMs: number): TaskPlan | null {
  const question = request.replace(WORKING_DAYS, '$1every weekday')
  if (SOME_DAYS.test(question)) return null
  const text = whenOf(question).replace(/\beach\b/g, 'every')
  const cycle = readCycle(text)
  const isSoon = cycle === null && /\bremind me\b/.test(text)
  const soon = isSoon ? planSoon(text, timeZone, nowMs) : null
  if (soon !== null) return { ...describe(question), rule: soon }
  if (BEYOND_RULES.test(text)) return null
  const time = readTime(text)
  if (time === null) return null
  const day = cycle === null ? readDay(text, timeZone, nowMs, time) : zonedDayOf(nowMs, timeZone)
  if (cycle === 'unknown' || day === null) return null
  return { ...describe(question), rule: writeEvent(day, { ...time, timeZone, rule: cycle?.rule }) }
}

const asksForReminder = (request: string) =>
  [REMIND_ME, REMIND_POLITELY, SET_REMINDER].some((wording) => wording.test(request))

function describe(question: string): Omit<TaskPlan, 'rule'> {
  const isReminder = asksForReminder(question)
  const what = isReminder
    ? (/(?:\b(?:to|that|about)|:)\s+(.+)$/is.exec(question)?.[1] ?? question)
    : question.replace(WHEN, '').replace(REGULARLY_AT_END, '')
  return nameTask(what, isReminder)
}

const REMINDER =
  /^(?:(?:remind me|erinnere mich|rappelle-moi\u00a0|recuérdame|lembre-me): |(?:提醒我|リマインド)：)(\S)/i

/** What a task's prompt is about: a reminder's without its beginning. */
export const taskOf = (prompt: string) => prompt.replace(REMINDER, (_, letter: string) => letter.toUpperCase())

function nameTask(what: string, isReminder: boolean): Omit<TaskPlan, 'rule'> {
  const task = what.trim().replace(/[.!?。？]$/, '')
  const title = `${task.charAt(0).toUpperCase()}${task.slice(1)}`
  const stop = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]$/u.test(task) ? '。' : '.'
  return { title: cutText(title, 80), action: (isReminder ? task : title) + stop, isReminder }
}

const SOON =
  /\b(?:in|dans|en|em|dentro de|daqui a) (?<count>\d{1,3}|an?|half an|one|two|three|einer(?: halben)?|une(?: demi-)?|una|uma|media|meia)(?: |(?<=-))(?:(?<min>min)|(?:hour|stunde|heure|hora)[sn]?\b(?<and>,? (?:and|und|et|y|e)\b)?(?: (?<more>\d{1,2}) min|(?<half> (?:a half|demie|media|meia)))?(?!,? (?:\d|quinze|vingt|trente)))/
const SOON_IN_EAST_ASIA =
  /(?<!\d|(?:小[时時]|時間)[零と]?)(?:(?<hours>\d{1,2}) ?(?:[个個]?小[时時]|時間) ?[零と]?)?(?<count>\d{1,3}|(?<![个個])半) ?(?:(?<min>分)[钟鐘]?|[个個]?小[时時]|時間(?<half>半)?)(?:之|以)?[后後]/
const COUNTS: Readonly<Record<string, number>> = {
  ...{ two: 2, three: 3 },
  ...{ 'half an': 0.5, 'einer halben': 0.5, 'une demi-': 0.5, media: 0.5, meia: 0.5, 半: 0.5 },
}

/** After such a time, "in 10 minutes" belongs to what the reminder is about. */
const NAMED_TIME =
  /(?<!\p{L})(?:tomorrow|tonight|morgen|demain|mañana|amanhã|(?:at|um|gegen|à|a las?|às) \d)|明[天日]|\d ?[点點]|\d ?[时時](?![間后後])/u

/** The moment of "in 20 minutes" and "in an hour". */
function planSoon(text: string, timeZone: string, nowMs: number): string | null {
  const match = SOON.exec(text) ?? SOON_IN_EAST_ASIA.exec(text)
  if (match?.groups === undefined) return null
  const before = text.slice(0, match.index)
  if (NAMED_TIME.test(before) || weekdaysIn(before).size > 0) return null
  const { count = '', min, and, more = 0, half, hours = 0 } = match.groups
  // "In an hour and a quarter"
  if (and && !more && !half) return null
  const first = (Number(count) || (COUNTS[count] ?? 1)) * (min ? 1 : 60)
  const delay = first + Number(more) + (half ? 30 : 0) + Number(hours) * 60
  const atMs = Math.ceil(nowMs / MINUTE_MS + delay) * MINUTE_MS
  const { hour, minute } = zonedWallClockParts(atMs, timeZone) ?? {}
  return hour === undefined ? null : writeEvent(zonedDayOf(atMs, timeZone), { hour, minute, timeZone })
}

const AT = String.raw`(?<!\p{L})(?:at|um|à|a las?|às)`
const CLOCK = String.raw`\d{1,2}(?:[:.h]\d\d)? ?(?:uhr|h|[ap]m)?`
const EAST_ASIAN_CLOCK = String.raw`[\d一二三四五六七八九十]+ ?[点點時时]`
/** What no rule of a task says: two times of the day, or every other week. Planned without it, a task breaks its promise. */
const BEYOND_RULES = new RegExp(
  [
    // Later times belong to what is to be done.
    String.raw`^(?:(?!${AT} \d).)*${AT} ${CLOCK}(?:, (?:${AT} )?${CLOCK})*,? ?(?:and|und|et|y|e) (?:(?:\p{L}+ ){0,3}${AT} )?(?:1?\d|2[0-4])(?![:.]?\d| ?min)`,
    String.raw`${EAST_ASIAN_CLOCK}(?:半|\d+分)?[钟鐘]?[和与與、と](?:晚上|下午|夜)?${EAST_ASIAN_CLOCK}`,
    '(?:every|each) morning and (?:evening|night)|morgens und abends|matin et (?:chaque )?soir|mañana y (?:cada )?noche',
    'manhã e (?:toda )?noite|朝と?[夜晩]|早晚|早上和晚上',
    String.raw`(?:twice|\w+ times) (?:a|every) day|(?:zwei|drei|\d)mal (?:am tag|täglich)|(?:deux|trois|\d) fois par jour`,
    String.raw`\p{L}+ veces al día|\p{L}+ vezes (?:por|ao) dia|每天[两兩三\d]次|[1一]日[\d二三]回`,
    String.raw`\b(?:every|alle|tou(?:te)?s les|cada) (?:\d|other|two|second|zwei|drei|deux|trois|dos|tres|duas|dois|três)|jede[nrs]? zweite`,
    '隔[周週天日月]|每[两兩三][个個]?[周週天日月]',
  ].join('|'),
  'isu',
)
const SPELLED_TIME =
  /\bat (?:midnight|about|around|half|(?:a )?quarter|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|twenty|dawn|dusk|sun\w+|breakfast|lunch\w*|dinner|bedtime)\b/

/** Null where a guess could be wrong, such as "tonight at 12", "tomorrow at 5" or "an hour before the talk at 3 pm". */
function readTime(text: string): { hour: number; minute: number } | null {
  if (/\b(?:minutes?|hours?|days?|weeks?) (?:before|after)\b/.test(text)) return null
  const [, hour, minute = '0', half] =
    /\b(?:at )(\d{1,2})(?:[:.](\d\d))?\s*(am|pm)?\b/.exec(text) ??
    /\b(\d{1,2})(?:[:.](\d\d))?\s*(am|pm)\b/.exec(text) ??
    []
  if (hour !== undefined) {
    const isBare = half === undefined && !hour.startsWith('0') && Number(hour) <= 12
    const isNight = isBare && AT_NIGHT.test(text)
    const isLate = half === 'pm' || isNight || (isBare && LATE.test(text))
    if (isNight && (Number(hour) < 5 || Number(hour) === 12)) return null
    if (isBare && !isLate && Number(hour) < 6 && !text.includes('morning')) return null
    const isAfternoon = isLate && Number(hour) < 12
    const isMidnight = half === 'am' && Number(hour) === 12
    const shownHour = isMidnight ? 0 : Number(hour) + (isAfternoon ? 12 : 0)
    return { hour: Math.min(23, shownHour), minute: Math.min(59, Number(minute)) }
  }
  if (SPELLED_TIME.test(text)) return null
  const part = Object.entries(PARTS_OF_DAY).find(([name]) => text.includes(name))
  return { hour: part?.[1] ?? 9, minute: 0 }
}

const LIMITED = new RegExp(
  String.raw`\b(?:until|except|but|starting|between|from \d+|(?:from|in|since) (?:${MONTHS}))\b`,
)
/** "Every month on the 5th" is not on its first day. */
const ON_SOME_DAY =
  /\b(?:on|last|first|start|beginning|middle|end|\d+(?:st|nd|rd|th)|(?:mon|tues|wednes|thurs|fri|satur|sun)day)\b/

function readCycle(request: string): { rule: string } | 'unknown' | null {
  // "The weekly report" can be due once.
  const text = request.replace(/\b(?:an?|the|my|our) (?:hourly|daily|weekly|monthly)\b/g, '')
  const days = WEEKDAYS.filter((day) => text.includes(day))
  if (/\bevery (?:\d+|other|second|third|first|last|few|weekend|quarter|year)\b/.test(text)) return 'unknown'
  if (/\b(?:every|daily|weekly|monthly)\b/.test(text) && LIMITED.test(text)) return 'unknown'
  if (/\bevery weekday\b/.test(text)) return { rule: 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR' }
  if (/\b(?:every month|monthly)\b/.test(text)) {
    return ON_SOME_DAY.test(text) ? 'unknown' : { rule: 'FREQ=MONTHLY;BYMONTHDAY=1' }
  }
  if (/\bweekly\b/.test(text) && days.length > 0) return 'unknown'
  if (text.includes('every') && days.length > 0) {
    return { rule: `FREQ=WEEKLY;BYDAY=${days.map((day) => day.slice(0, 2).toUpperCase())}` }
  }
  if (/\b(every hour|hourly)\b/.test(text)) return { rule: 'FREQ=HOURLY' }
  if (/\b(every week|weekly)\b/.test(text)) return { rule: 'FREQ=WEEKLY;BYDAY=MO' }
  const isDaily = /\bevery (?:day|morning|noon|afternoon|evening|night)\b|\bdaily\b/.test(text)
  return isDaily ? { rule: 'FREQ=DAILY' } : null
}

const DAY = '(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|tomorrow)'
/** "Friday, January 8", "Friday in two weeks", "the first Friday" and "Monday and Friday" are not the next one. */
const OTHER_DAY = new RegExp(
  String.raw`\b(?:${MONTHS}) \d|\d (?:of )?(?:${MONTHS})\b|\b\d{1,2}(?:st|nd|rd|th)\b|\bin \w+ weeks?\b|` +
    String.raw`\b(?:last|first|second|third|fourth|following|from|but|and|or|to|through|till|until|${DAY} ?[-–]) ?(?:on )?${DAY}\b|` +
    String.raw`\b${DAY} (?:after|of|week|next)\b`,
)

/** The day on which a task runs once, which may not be over. */
function readDay(
  text: string,
  timeZone: string,
  nowMs: number,
  time: { readonly hour: number; readonly minute: number },
): string | null {
  const today = zonedDayOf(nowMs, timeZone)
  const isAheadAt = (hour: number) => nextRunAfter(writeEvent(today, { ...time, hour, timeZone }), nowMs) !== null
  const isAhead = isAheadAt(time.hour)
  if (OTHER_DAY.test(text)) return null
  if (/\btomorrow\b/.test(text)) return addDays(today, 1)
  const weekday = WEEKDAYS.findIndex((day) => new RegExp(`\\b${day}\\b`).test(text))
  if (weekday >= 0) {
    const ahead = (weekday + 8 - weekdayOf(today)) % 7
    // Said on a Wednesday, "next Monday" is clear, and "next Friday" is not.
    const isInNextWeek = ahead > 1 && ((weekdayOf(today) + 6) % 7) + ahead > 6
    if (/\bnext \w+day\b/.test(text) && !isInNextWeek) return null
    return addDays(today, ahead > 0 || isAhead ? ahead : 7)
  }
  const isDated = new RegExp(String.raw`\b(?:${LATER}|${MONTHS})\b|\d\.|\/`)
  if (isDated.test(text)) return null
  if (/\b(?:today|tonight|this (?:morning|afternoon|evening))\b/.test(text)) return isAhead ? today : null
  // "At 8" may mean this evening.
  const isUnclear = !isAhead && time.hour < 12 && !/\bat 0|\d ?am\b/.test(text) && isAheadAt(time.hour + 12)
  return /\bat \d/.test(text) && !isUnclear ? addDays(today, isAhead ? 0 : 1) : null
}

const REPEATS: Readonly<Record<string, string>> = {
  hourly: 'FREQ=HOURLY',
  daily: 'FREQ=DAILY',
  monthly: 'FREQ=MONTHLY',
}
const MAX_DAYS_AHEAD = 800
const LANGUAGES = ['en', 'de', 'fr', 'es', 'pt', 'ja', 'zh']

/** Reads a plan that a language model has written (see `INSTRUCTIONS.planTask`). Null unless it fits the question. */
export function readPlan(answer: string, question: string, timeZone: string, nowMs: number): TaskPlan | null {
  // The marks before a value are listed: to "\W", Japanese and the "Ü" of a first word would be some, too.
  const field = (name: string) => new RegExp(`^\\W*${name}\\W*:[\\s*_"'\`]*(.+)$`, 'im').exec(answer)?.[1]?.trim() ?? ''
  const [day] = /^\d{4}-\d\d-\d\d/.exec(field('date')) ?? []
  const [, hour = '', minute = ''] = /^(\d{1,2}):(\d\d)/.exec(field('time')) ?? []
  const task = field('task')
  const repeat = field('repeat').toLowerCase()
  const days = repeat.toUpperCase().match(/\b(?:MO|TU|WE|TH|FR|SA|SU)\b/g) ?? []
  const isOnce = /^(?:never|none|no|once)\b/.test(repeat)
  // Small models are bad at adding minutes.
  const soon = isOnce ? planSoon(whenOf(question), timeZone, nowMs) : null
  if (soon !== null && task !== '') return { ...nameTask(task, asksForReminder(question)), rule: soon }
  const cycle = days.length > 0 ? `FREQ=WEEKLY;BYDAY=${days}` : REPEATS[repeat.replace(/\W.*$/, '')]
  const today = zonedDayOf(nowMs, timeZone)
  if (!isDay(day) || day < today || day > addDays(today, MAX_DAYS_AHEAD)) return null
  if (hour === '' || Number(hour) > 23 || Number(minute) > 59 || task === '' || (!isOnce && cycle === undefined))
    return null

  const isDailyDespite = !isOnce && days.length === 0 && EXCEPT.test(question)
  if (isDailyDespite || BEYOND_RULES.test(question)) return null
  const named = weekdaysIn(question)
  const planned =
    days.length > 0
      ? days.map((name) => WEEKDAYS.findIndex((full) => full.startsWith(name.toLowerCase())))
      : [(weekdayOf(day) + 6) % 7]
  if (named.size > 0 && (planned.length !== named.size || !planned.every((weekday) => named.has(weekday)))) return null

  const rule = writeEvent(day, { hour: Number(hour), minute: Number(minute), timeZone, rule: cycle })
  if (nextRunAfter(rule, nowMs) == null) return null
  return { ...nameTask(task, asksForReminder(question)), rule }
}

const UNTIL = /^(?:-feira|日)?\s*(?:to|through|bis|au|al?|à|até|から|到|至|[-–~])\s*$/
const EXCEPT = /(?<!\p{L})(?:except|außer|sauf|salvo|exceto)(?!\p{L})|以外|除了?(?:周|週|星期|[礼禮]拜)/iu

/** 0 for Monday, as the languages of the application name it. "Monday to Friday" names the days between, too. */
function weekdaysIn(question: string): Set<number> {
  const text = question
    .normalize('NFKC')
    .toLowerCase()
    .replace(/週|星期|[礼禮]拜/g, '周')
    .replace(/(?<=周[一二三四五六]至)(?=[二三四五六日])/g, '周')
  if (EXCEPT.test(text)) return new Set()
  const found = LANGUAGES.flatMap((language) =>
    nameWeekdays(language).flatMap((fullName, weekday) => {
      const name = fullName
        .toLowerCase()
        .replace(/-feira$|(?<=曜)日$/, '')
        .replace('星期', '周')
      const start = text.indexOf(name)
      return start === -1 ? [] : { start, end: start + name.length, weekday }
    }),
  )
  const days = new Set(found.map(({ weekday }) => weekday))
  for (const first of found) {
    const last = found.find(({ start }) => start >= first.end && UNTIL.test(text.slice(first.end, start)))
    for (let day = first.weekday; last && day !== last.weekday; day = (day + 1) % 7) days.add(day)
  }
  return days
}
