import { DAY_MS, localDayOf } from '#shared/calendar-domain/day'
import { zonedWallClockParts } from '#shared/calendar-domain/zoned-time'
import { nextRunAfter, writeEvent } from './next-run'

type Language = 'en' | 'de' | 'fr' | 'es' | 'pt' | 'zh' | 'ja'

interface Form {
  readonly opening: RegExp
  /** Between the time and what is to be done. */
  readonly link: RegExp
  readonly closing?: RegExp
}

/** "Remind me TIME to WHAT", in each language. There is no other one: anything else is for a language model to understand. */
const FORMS: Readonly<Record<Language, Form>> = {
  // "3 to 5 people" is no time and no task.
  en: { opening: /^remind me (?:on )?/i, link: / to (?!\d)/gi },
  de: { opening: /^erinnere mich /i, link: / daran,? /gi },
  fr: { opening: /^rappelle-moi (?:le )?/i, link: / d(?:e |['’])/gi },
  es: { opening: /^recu[eé]rdame (?:el |a )?/i, link: / que /gi },
  pt: { opening: /^me lembre /i, link: / de /gi },
  zh: { opening: /^(?=.*提醒我)/, link: /提醒我/g },
  ja: { opening: /^(?=.*リマインドして)/, link: /に/g, closing: /をリマインドして$/ },
}

/** A long text can begin like a reminder, too. */
const MAX_TIME_LENGTH = 80

export interface Reminder {
  readonly task: string
  /** The text of an event. */
  readonly rule: string
}

/** Whether it begins like the form, though its time or its task may not be clear. */
export const beginsLikeReminder = (text: string) =>
  Object.values(FORMS).some(({ opening }) => opening.test(text.trim()))

/** The reminder that is asked for in the form. Null for anything else, and for a time that has passed. */
export async function readReminder(text: string, timeZone: string, nowMs: number): Promise<Reminder | null> {
  const sentence = text.trim().replace(/[.。！!]$/, '')
  for (const [language, { opening, link, closing }] of Object.entries(FORMS) as [Language, Form][]) {
    if (!opening.test(sentence) || (closing && !closing.test(sentence))) continue
    const said = sentence.replace(opening, '').replace(closing ?? '', '')
    // The last place first: times have such words, too, as "8 heures de l’après-midi" does.
    for (const { 0: words, index } of [...said.slice(0, MAX_TIME_LENGTH).matchAll(link)].reverse()) {
      const task = said.slice(index + words.length).trim()
      const rule = await readTime(said.slice(0, index).trim(), language, timeZone, nowMs)
      if (rule === null || task === '') return null
      if (rule !== undefined) return { task, rule }
    }
  }
  return null
}

/** Null for a time that no reminder can have, undefined for what is no time to its last letter. */
async function readTime(text: string, language: Language, timeZone: string, nowMs: number) {
  // Few questions need it.
  const chrono = await import('chrono-node')
  const now = zonedWallClockParts(nowMs, timeZone)
  if (now === null) return null
  // The clock of the user's place, as that of this process: not every parser there minds a zone.
  const reference = new Date(now.year, now.month - 1, now.day, now.hour, now.minute)

  function read(time: string) {
    const [found] = chrono[language].casual.parse(time, reference, { forwardDate: true })
    return found?.text === time ? found : undefined
  }
  // Not each of them knows "15h30".
  const found = read(text) ?? read(text.replace(/(\d)\s?h\s?(\d\d)?(?!\p{L})/u, (_, h, m = '00') => `${h}:${m}`))
  if (found === undefined) return undefined
  const { start, end } = found
  if (end || !start.isCertain('hour')) return null
  const date = start.date()
  const isMorning = start.isCertain('meridiem') || start.tags().has('casualReference/morning') || /\b0\d:/.test(text)
  // "Tomorrow at 5" is in the afternoon, and "at 5" can still be today.
  if (language === 'en' && !isMorning && date.getHours() >= 1 && date.getHours() <= 6) {
    date.setHours(date.getHours() + 12)
    const namesDay = start.isCertain('day') || start.isCertain('weekday')
    if (!namesDay && date.getTime() - DAY_MS > reference.getTime()) date.setDate(date.getDate() - 1)
  }
  const rule = writeEvent(localDayOf(date), { hour: date.getHours(), minute: date.getMinutes(), timeZone })
  return nextRunAfter(rule, nowMs) === null ? null : rule
}
