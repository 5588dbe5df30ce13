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
  en: { opening: /^remind me (?:on )?/i, link: / to /gi },
  de: { opening: /^erinnere mich /i, link: / daran,? /gi },
  fr: { opening: /^rappelle-moi (?:le )?/i, link: / d(?:e |['’])/gi },
  es: { opening: /^recu[eé]rdame (?:el |a )?/i, link: / que /gi },
  pt: { opening: /^me lembre /i, link: / de /gi },
  zh: { opening: /^(?=.*提醒我)/, link: /提醒我/g },
  ja: { opening: /^(?=.*リマインドして)/, link: /に/g, closing: /をリマインドして$/ },
}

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
    // The last place first, or "from 3 to 5 to rest" would be at 3.
    for (const { 0: words, index } of [...said.matchAll(link)].reverse()) {
      const task = said.slice(index + words.length).trim()
      const rule = await readTime(said.slice(0, index), language, timeZone, nowMs)
      if (rule === null || task === '') return null
      if (rule !== undefined) return { task, rule }
    }
  }
  return null
}

/** "Tomorrow at 5" is in the afternoon. */
const EARLY_HOUR = /(?<!\d)[1-6](?::\d\d)?$/

/** Null for a time that no reminder can have, undefined for what is no time to its last letter. */
async function readTime(text: string, language: Language, timeZone: string, nowMs: number) {
  // Few questions need it.
  const chrono = await import('chrono-node')
  const words = text.trim().replace(/(\d)\s?h\s?(\d\d)?(?!\p{L})/u, (_, hour, minute = '00') => `${hour}:${minute}`)
  const now = zonedWallClockParts(nowMs, timeZone)
  if (now === null) return null
  // The clock of the user's place, written as that of UTC.
  const instant = new Date(Date.UTC(now.year, now.month - 1, now.day, now.hour, now.minute))
  const reference = { instant, timezone: 0 }

  function read(time: string) {
    const [found] = chrono[language].casual.parse(time, reference, { forwardDate: true })
    return found?.text === time ? found : undefined
  }
  const found = read(words)
  const isMorning = found?.tags().has('parser/ENCasualTimeParser')
  const meant = (language === 'en' && !isMorning && EARLY_HOUR.test(words) && read(`${words} pm`)) || found
  if (meant === undefined) return undefined
  if (meant.end || !meant.start.isCertain('hour')) return null
  const date = meant.start.date().toISOString()
  const [, hours, minutes] = /T(\d\d):(\d\d)/.exec(date) ?? []
  const rule = writeEvent(date.slice(0, 10), { hour: Number(hours), minute: Number(minutes), timeZone })
  return nextRunAfter(rule, nowMs) === null ? null : rule
}
