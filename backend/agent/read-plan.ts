import { addDays, isDay, weekdayOf } from '#shared/calendar-domain/day'
import { WEEKDAY_CODES, type WeekdayCode, weekdayCodeOf } from '#shared/calendar-domain/rrule'
import { zonedDayOf } from '#shared/calendar-domain/zoned-time'
import { findDelay, planDelay } from './delay'
import { nameWeekdays } from './describe-rule'
import { ANY_TIME, TIME, TITLED_NAME, writeDigits } from './english-times'
import { nextRunAfter, readInterval, writeEvent } from './next-run'
import { namesReminder, nameTask, REMIND_ME, type TaskPlan } from './plan-task'

/** Polite requests. Elsewhere such words also tell what somebody remembers. */
const REMIND_POLITELY = /\bmich\b.*\berinnern\b|\bme rappeler\b|\brecordarme\b|\b(?:me lembrar|lembrar-me)\b/is
const asksForReminder = (request: string) => namesReminder(request) || REMIND_POLITELY.test(request)

/** "Remind me tonight at 8", without what it is about: "to pack for tomorrow". */
function beginningOf(question: string): string {
  // Japanese is often written with full-width digits.
  const text = writeDigits(question.normalize('NFKC'))
  const [, when = ''] = /^(.*?\bremind me\b.*?)\s(?:to|that|about)\s(?!\d|\w+day\b)/s.exec(text) ?? []
  return TIME.test(when) || /\bremind me\s/.test(when) ? when : text
}

/** After such a time, "in 10 minutes" belongs to what the reminder is about. */
const NAMED_TIME =
  /(?<!\p{L})(?:tomorrow|tonight|morgen|demain|mañana|amanhã|(?:at|um|gegen|à|a las?|às) \d)|明[天日]|\d ?[点點]|\d ?[时時](?![間后後])/u

const SOON_TWICE =
  /\d ?\p{L}+(?: \p{L}+){0,4},? (?:and|or|und|oder|et|ou|y|o|e) (?:\p{L}+ ){0,4}(?:in|dans|en|em) (?:\d+|an?|einer|une|una|uma) ?(?:min|h|st)/u

function planSoon(text: string, timeZone: string, nowMs: number): string | null {
  const match = findDelay(text)
  const before = text.slice(0, match?.index)
  if (match === null || SOON_TWICE.test(text) || NAMED_TIME.test(before) || weekdaysIn(before).size > 0) return null
  return planDelay(match, timeZone, nowMs)
}

const AT = String.raw`(?<!\p{L})(?:at|um|à|a las?|às)`
const CLOCK = String.raw`\d{1,2}(?:[:.h]\d\d)? ?(?:uhr|h|[ap]m)?`
const EAST_ASIAN_CLOCK = String.raw`[\d一二三四五六七八九十]+ ?[点點時时]`
/** Two reminders, of which only one would be planned. */
const REMINDERS = new RegExp(
  String.raw`(?:${REMIND_ME.source}).*(?:${REMIND_ME.source})|\b(?:und|et|y|e) ${AT} ${CLOCK} ?(?:(?:ans?|daran|de|que)(?!\p{L})|d['’])`,
  'isu',
)
/** "… and at 6 pm to call Ben", "… and again on Friday" */
const SECOND_TIME = new RegExp(
  String.raw`\b(?:to|about|that) .*(?:(?:[,.]|\b(?:and|then))(?: (?:and|then|also))*(?: ${ANY_TIME})+,? to\b|\bagain ${ANY_TIME})`,
  's',
)
const asksTwice = (question: string) => REMINDERS.test(question) || SECOND_TIME.test(writeDigits(question))

/** "The yearly check" only names what is to be done. */
export const EVERY_YEAR =
  /every year|(?<!\b(?:the|an?|my|our|your) )yearly|annually|jedes jahr|jährlich(?!\p{L})|tous les ans|chaque année|cada año|todo(?:s os)? anos?|[毎每]年/iu
/** What no rule of a task says, such as two times of the day. Planned without it, a task breaks its promise. */
const BEYOND_RULES = new RegExp(
  [
    // Later times belong to what is to be done.
    String.raw`^(?:(?!${AT} \d).)*${AT} ${CLOCK}(?:, (?:${AT} )?${CLOCK})*,? ?(?:and|und|et|y|e) (?:(?:\p{L}+ ){0,3}${AT} )?(?:1?\d|2[0-4])(?![:.]?\d| ?min)`,
    String.raw`${EAST_ASIAN_CLOCK}(?:半|\d+分)?[钟鐘]?[和与與、と](?:晚上|下午|夜)?${EAST_ASIAN_CLOCK}`,
    '(?:every|each) morning and (?:evening|night)|morgens und abends|matin et (?:chaque )?soir|mañana y (?:cada )?noche',
    'manhã e (?:toda )?noite|朝と?[夜晩]|早晚|早上和晚上',
    String.raw`(?:twice|\w+ times) (?:a|every) day|(?:zwei|drei|\d)mal (?:am tag|täglich)|(?:deux|trois|\d) fois par jour`,
    String.raw`\p{L}+ veces al día|\p{L}+ vezes (?:por|ao) dia|每天[两兩三\d]次|[1一]日[\d二三]回`,
    EVERY_YEAR.source,
    SOON_TWICE.source,
  ].join('|'),
  'isu',
)
/** "Every other week", "alle vier Stunden" */
const INTERVAL = new RegExp(
  [
    String.raw`\b(?:every|alle|tou(?:te)?s les|cada) (?:\d|other|two|second|zwei|drei|deux|trois|dos|tres|duas|dois|três)|jede[nrs]? (?:zweite|halbe)`,
    String.raw`\b(?:every|alle|toutes les|tous les|cada) \p{L}+ (?:minut|hours|days|weeks|months|stunden|tage|wochen|monate|heures|jours|semaines|mois|horas|d[ií]as|semanas|meses)`,
    String.raw`every half|chaque demi|cada (?:media|meia)|sur deux(?!\p{L})|fortnightly|biweekly|(?:時間|分|日|週間|か月)(?:ごと|おき)|每隔`,
    '隔[周週天日月]|每[两兩三][个個]?[周週天日月]',
  ].join('|'),
  'isu',
)
/** "Morgen um 9" says it all. What follows is what the reminder is about, such as "die jährliche Prüfung". */
const WHOLE_TIME = new RegExp(
  [
    String.raw`^.*?(?<!\p{L})(?:(?:über)?morgen|heute|am \p{L}+|demain|aujourd['’]hui|\p{L}+di|mañana|hoy|el \p{L}+|amanhã|hoje) ${AT} ${CLOCK}(?= (?!\d|(?:uhr|h|[ap]m|und|oder|bis|vor|nach|moins|menos|et|ou|jusqu|y|o|hasta|e|até)(?!\p{L})))`,
    '^.*?明天.*?提醒我|^.*?明日.*?時(?:半|\\d+分)?に',
  ].join('|'),
  'isu',
)

const WHEN = String.raw`(?:^|(?:mich|moi|me|lembr\p{L}+) )(?:bitte )?`
/** Today and tomorrow, said right after "Remind me" */
const NEAR_DAYS = [
  new RegExp(String.raw`${WHEN}(?:today|heute(?! nacht)|aujourd['’]hui|hoy|hoje)(?!\p{L})|^今[天日]`, 'iu'),
  new RegExp(String.raw`${WHEN}(?:tomorrow|morgen|demain|mañana|amanhã)(?![\p{L}!,])|^明[天日]`, 'iu'),
]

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
  if (repeat.includes('other') || asksTwice(question)) return null
  const isOnce = /^(?:never|none|no|once)\b/.test(repeat)
  // Small models are bad at adding minutes.
  const soon = isOnce ? planSoon(beginningOf(question), timeZone, nowMs) : null
  if (soon !== null && task !== '') return { ...nameTask(task, asksForReminder(question)), rule: soon }
  const today = zonedDayOf(nowMs, timeZone)
  if (!isDay(day) || day < today || day > addDays(today, MAX_DAYS_AHEAD)) return null
  const interval = readInterval(repeat)
  const weekly = `;BYDAY=${days.length > 0 ? days : weekdayCodeOf(day)}`
  const cycle =
    interval !== null
      ? interval + (interval.includes('WEEKLY') ? weekly : '')
      : days.length > 0
        ? `FREQ=WEEKLY${weekly}`
        : REPEATS[repeat.replace(/\W.*$/, '')]
  if (hour === '' || Number(hour) > 23 || Number(minute) > 59 || task === '' || (!isOnce && cycle === undefined))
    return null

  const said = isOnce ? WHOLE_TIME.exec(question)?.[0] : undefined
  const saidHour = said && /\d+/.exec(said)?.[0]
  if (saidHour && Number(saidHour) % 12 !== Number(hour) % 12) return null
  const daysAhead = NEAR_DAYS.findIndex((wording) => wording.test(question))
  if (isOnce && daysAhead >= 0 && day !== addDays(today, daysAhead)) return null
  const isLimited = days.length > 0 ? OF_MONTH.test(question) : EXCEPT.test(question) || UP_TO.test(question)
  const when = said || question
  if ((!isOnce && isLimited) || BEYOND_RULES.test(when) || (interval === null && INTERVAL.test(when))) return null
  const named = weekdaysIn(beginningOf(when))
  if (cycle === REPEATS.monthly && named.size > 0) return null
  const planned =
    days.length > 0 ? days.map((code) => WEEKDAY_CODES.indexOf(code as WeekdayCode)) : [(weekdayOf(day) + 6) % 7]
  if (named.size > 0 && (planned.length !== named.size || !planned.every((weekday) => named.has(weekday)))) return null

  const rule = writeEvent(day, { hour: Number(hour), minute: Number(minute), timeZone, rule: cycle })
  if (nextRunAfter(rule, nowMs) == null) return null
  return { ...nameTask(task, asksForReminder(question)), rule }
}

const UNTIL = /^(?:-feira|日)?\s*(?:to|through|bis|au|al?|à|até|から|到|至|[-–~])\s*$/
const EXCEPT = /(?<!\p{L})(?:except|außer|sauf|salvo|exceto|but not)(?!\p{L})|以外|除了?(?:周|週|星期|[礼禮]拜)/iu

/** "Daily until six", "every day for a week", "monthly on the last day" */
const UP_TO =
  /(?<!\p{L})(?:until|till|bis|jusqu|hasta|até|for (?:\w+ ){1,3}(?:days?|weeks?|months?)|(?:tage|wochen|monate) lang|pendant|durante|last day|letzten tag|dernier jour|último d[ií]a)(?!\p{L})|まで|月末|月底|[日週月]間|直到/iu
/** "The first Monday of the month" */
const OF_MONTH = /(?:of|in) (?:the|every|each|a) month|im monat|du mois|del mes|do mês|月第/i

/** "Das Montagsmeeting", "la segunda reunión" */
const NO_WEEKDAY =
  /\p{L}*(?:tag|woch)s\p{L}+|(?<!\p{L})(?:segunda|terça|quarta|quinta|sexta)(?= (?!(?:feira|às?|as|ao?|até|e|ou|d[aeo]|pel[ao]|para|que|me|lembr\p{L}*)(?!\p{L}))\p{L})/gu

/** 0 for Monday, as the languages of the application name it. "Monday to Friday" names the days between, too. */
function weekdaysIn(question: string): Set<number> {
  const text = question
    .normalize('NFKC')
    .toLowerCase()
    .replace(TITLED_NAME, '')
    .replace(NO_WEEKDAY, '')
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
