import { addDays, addMonths, type DayRange, startOfMonth, startOfWeek } from '#shared/calendar-domain/day'
import { foldText } from '#shared/text/fold-text'

const MONDAY = 1
/** A longer one holds a text, whose days are its own. */
const MAX_QUESTION_LENGTH = 500

/** A German "hier" is a place, so it counts only behind a French word. */
const YESTERDAY_IN_FRENCH = String.raw`\bhier\b(?<=\b(?:ai|avons|mes|notes?)\b.*)`
const WEEK_IN_CHINESE = '(?:[周週]|星期|[礼禮]拜)'

const sinceToday = (today: string) => ({ from: today, to: addDays(today, 1) })
const sinceMonday = (today: string) => ({ from: startOfWeek(today, MONDAY), to: addDays(today, 1) })

/**
 * In folded texts of the eight languages. The day before yesterday holds the word for yesterday in some, and "my day" is
 * another one in "my day yesterday".
 */
const PERIODS: readonly [pattern: RegExp, rangeAround: (today: string) => DayRange][] = [
  [/\b(?:today|heute|aujourd'hui|hoy|hoje)\b|今天|今日/, sinceToday],
  [
    /\b(?:day before yesterday|vorgestern|avant-hier|anteayer|anteontem)\b|前天|一昨日|おととい/,
    (today) => ({ from: addDays(today, -2), to: addDays(today, -1) }),
  ],
  [
    new RegExp(String.raw`\b(?:yesterday|gestern|ayer|ontem)\b|昨[天日]|${YESTERDAY_IN_FRENCH}`),
    (today) => ({ from: addDays(today, -1), to: today }),
  ],
  [
    new RegExp(
      String.raw`\b(?:this week|diese[rn]? woche|cette semaine|esta semana)\b|今週|(?<!日)本[周週]|[这這][个個]?${WEEK_IN_CHINESE}`,
    ),
    sinceMonday,
  ],
  [
    new RegExp(
      String.raw`\b(?:last week|(?:letzte|vergangene)[rn]? woche|semaine (?:derniere|passee)|semana pass?ada)\b|先週|上[个個]?${WEEK_IN_CHINESE}`,
    ),
    (today) => ({ from: addDays(startOfWeek(today, MONDAY), -7), to: startOfWeek(today, MONDAY) }),
  ],
  [
    /\b(?:this month|diese[nms]* monat|ce mois|este mes)\b|[本今]月|[这這][个個]月/,
    (today) => ({ from: startOfMonth(today), to: addDays(today, 1) }),
  ],
  [
    /\b(?:last month|(?:letzte|vergangene)[nms]* monat|mois (?:dernier|passe)|mes pass?ado)\b|[上先][个個]?月/,
    (today) => ({ from: startOfMonth(addMonths(startOfMonth(today), -1)), to: startOfMonth(today) }),
  ],
  [/\b(?:my day|mein(?:en)? tag|ma journee|mi dia|meu dia)\b/, sinceToday],
  [/\b(?:my week|meine woche|ma semaine|(?:mi|minha) semana)\b/, sinceMonday],
]

/** The days that a question names, as in "What did I write last week?", or null. */
export function askedDaysOf(question: string, today: string): DayRange | null {
  if (question.length > MAX_QUESTION_LENGTH) return null
  const folded = foldText(question)
  return PERIODS.find(([pattern]) => pattern.test(folded))?.[1](today) ?? null
}
