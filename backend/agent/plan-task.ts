import { cutText, shortenText } from '#shared/text/cut-text'
import { anyOf } from './any-of'
import {
  ANY_TIME,
  MONTH,
  NUMBER,
  readWhen,
  SHORT_WEEKDAY,
  TITLED_NAME,
  WEEKDAY,
  type When,
  writeDigits,
} from './english-times'

export interface TaskPlan {
  readonly title: string
  /** What is to be done then. */
  readonly action: string
  /** A reminder only repeats what is to be done. Anything else is a question of its own. */
  readonly isReminder: boolean
  readonly rule: string
}

export const REMIND_ME = new RegExp(
  [
    String.raw`\b(?:remind me|don['’]t let me forget|erinnere? mich|erinnern sie mich|rappell?e(?:z)?[- ]moi|fai(?:s|tes)-moi penser)\b`,
    String.raw`\b(?:recu[eé]rdame|acu[eé]rdame|av[ií]same|me lembr[ea]|lembre-me)\b|提醒我|リマイン[ドダ]|思い出させて`,
  ].join('|'),
  'i',
)
const REMINDER_NOUN = String.raw`\b(?:reminder|erinnerung|rappel|recordatorio|lembrete)\b`
/** "Write a reminder to the team" asks for a text. */
const SET_REMINDER = new RegExp(
  String.raw`^(?!.*\b(?:write|draft|send (?!me\b)|schreib|verfass|rédige|écri[st]|escrib|redact|escrev|redij).*${REMINDER_NOUN}).*${REMINDER_NOUN}`,
  'is',
)
export const namesReminder = (text: string) => REMIND_ME.test(text) || SET_REMINDER.test(text)

const POLITE_OPENING =
  /\b(?:hey|hi|hello|ok(?:ay)?|so|and|also|now|please|(?:can|could|will|would) you|i(?: want| need| would like|['’]d like) you to|(?:i|it) would be \w+ if you (?:can|could|would))\b,?/gi
const POLITE_ENDING = /(?:[,.]? (?:please|thanks|thank you))?[\s.!?]*$/i
const REQUEST =
  /^(.*?)\b(?:remind me|don['’]t let me forget|(?:add|create|make|set) (?:me )?(?:a )?reminder(?: for)?)\b(?: please\b)?(.*)$/is
/** "Tomorrow at 9 | to | call Anna", but not "at a quarter | to | six" or "Monday | to | Friday" */
const WHEN_TO_WHAT = new RegExp(
  String.raw`^(?<when>.*?)(?:(?:^|\s)(?<link>to(?! (?:${WEEKDAY}|${SHORT_WEEKDAY})\b)|about|of(?! ${MONTH})|that)\s(?!\d|${NUMBER}\b)|:\s|\s(?=(?:wh\w+|how)\s))(?<what>.*)$`,
  'is',
)

const listed = (words: string) => new RegExp(anyOf(words), 'u')
const SPAN = '(?:day|week|weekend|fortnight|month|year|holiday|birthday)s?'
const DELAY = String.raw`in_(?:\d+|an?|half_an)_(?:min|hour)\w*`
/** Also as "tommorow", "tmrw" and "2nite" */
const TOMORROW = String.raw`(?:2|to?)(?:m+(?:[oa]*r|w|oz)|ni[gt])\p{L}*`
/** What names a day, or how long something goes on. "Plan the week" does not. */
const DAY = listed(String.raw`
  ${SHORT_WEEKDAY}$ (?<!for_)(?:${WEEKDAY}s?|today|${TOMORROW}) every each next last again daily until (?<!the_)till while unless
  except during starting beginning christmas easter eve ${MONTH}_\d+ \d+_(?:of_)?${MONTH} \d+(?:st|nd|rd|th) \d+[./-]\d+
  \p{L}*(?:fif|six|seven|eigh|nin|ten|teen|tie)th
  (?:this|in|on|at|by|for|from|of|over|within)_(?:[\w’']+_){0,2}(?:${SPAN}|${MONTH}) on_the_\w+(?:st|nd|rd|th)
  (?<!(?:turn|switch|check)_)on_(?!(?:the|an?|my|your|his|her|our|their)_)\S+`)
/** What seems to be a day, though no known one: "Firday", "everyday", "all week" */
const DAY_LIKE =
  /(?<!\p{L}|\b(?:the|my|our|for) )\p{L}*(?:(?<!birth|holi)days?|(?:week|month|year|night|annual)\p{L}*)$/u
/** What names an hour, or waits for something else. "2 bags" do not. */
const HOUR = listed(String.raw`
  \d+[ap]m (?<![€$£])\d+(?!_(?!(?:[ap]m|min|hour|day|week|month|year))[a-z]{2,}) (?:at|about|around|from|to)_\d+ ${DELAY}
  noon midday midnight dawn dusk sunrise sunset after before between when if once twice hourly then soon early later? latest
  eod cob (?:in_the|at|by|over)_(?:morning|afternoon|evening|night|lunch|dinner|breakfast|bedtime)`)
/** What can have a time of its own: "leave for the rehearsal at 7", "tell Ben the shop closes at 6". */
const TIMED = listed(String.raw`
  \S+[,.;:!?] that(?=_\S) for in_time to_(?:arrive|be|catch|get|make|meet|reach|see|start) wh\w+ how i we he she they will it['’]s
  due valid effective sent tell ask say invite book reserve (?:re)?schedule arrange postpone cancel confirm
  (?:meeting|appointment|rehearsal|concert|party|game|match|lesson|class|exam|interview|wedding|funeral|conference)s?
  (?:flight|train|bus|ferry|plane|taxi|ticket|seat|invitation|babysitter|table|alarm|show|film|movie|talk|trip|fair)s?
  (?:workshop|training|shift|deadline|breakfast|brunch|lunch|dinner)s? news weather`)
/** "Move it to | Friday", "a week | tomorrow", "the parcel arriving | at 6", "call Father | Friday" */
const GOES_ON = new RegExp(
  `${anyOf(String.raw`& half past an? the my your our their and or but not to by of from since about with any first second third fourth thing
    \d+(?:st|nd|rd|th) (?:an?|\d+|most|some)_${SPAN} [a-z]{4,}ed (?:arriv|begin|com|expir|follow|land|leav|open|start)\w*ing
    Father Brother Sister Nurse Uncle Aunt Mrs? Ms Dr`)}$`,
  'u',
)
/** "2.5 mg" is neither a date nor an hour. */
const AMOUNT = /\b\d+(?:[.,]\d+)? ?(?:[mk]?g|m?l|milli\w+)\b/gi
const JOINT = '(?:and|then|also|again|or|but|not|no|sorry|wait|actually|rather|maybe|i mean|make (?:it|that))'
/** "… and at 6 to call Ben", "… no, at 10" */
const SECOND_TIME = new RegExp(
  String.raw`(?:[,.;!?]|\b${JOINT}\b)(?:[,.]? ${JOINT})*[,.]? (?:${ANY_TIME}|tonight|${DELAY.replaceAll('_', ' ')}|\d+$)|\bremind me\b`,
)

interface Request {
  readonly what: string
  readonly when: When
  readonly isTimeLast?: boolean
}
type Read = (words: string) => When | null

/** No time has more words. */
const MAX_WORDS = 12
const MAX_SELECTED_LENGTH = 300

/** "Every Monday at 9 | sum up my notes", "call Anna | tomorrow at 9" */
function split(text: string, isTimeLast: boolean, read: Read): Request | null {
  const gaps = [...text.matchAll(/,?\s+/g)].map(({ index }) => index)
  for (const gap of isTimeLast ? gaps.slice(-MAX_WORDS) : gaps.slice(0, MAX_WORDS).reverse()) {
    const [start, end] = [text.slice(0, gap), text.slice(gap).replace(/^[,\s]+/, '')]
    const when = read(isTimeLast ? end : start)
    if (when !== null)
      return isTimeLast && GOES_ON.test(start) ? null : { when, what: isTimeLast ? start : end, isTimeLast }
  }
  return null
}

function splitReminder(opening: string, after: string, read: Read): Request | null {
  const { when: between = after, link = 'to', what = '' } = WHEN_TO_WHAT.exec(after)?.groups ?? {}
  const words = `${opening.replace(POLITE_OPENING, ' ')} ${between}`.trim()
  const when = read(words)
  if (words !== '') return when && { when, what }
  if (link !== 'to') return null
  // "Call Anna tomorrow at 9 | about the keys"
  const [, start = '', reason = ''] = /^(.*?)( about .*)$/is.exec(what) ?? []
  const shorter = split(start, true, read)
  return split(what, true, read) ?? (shorter && { ...shorter, what: shorter.what + reason })
}

/** Whether there is one time only, and nothing else names the day or hour that it leaves open. */
function isClear({ when, what, isTimeLast = false }: Request, earlier: string): boolean {
  const said = earlier.replace(/[.!?]/g, '') + what
  const text = writeDigits(said.replace(TITLED_NAME, 'someone').replace(AMOUNT, 'some'))
  const isOpen = (isNamed: boolean, words: RegExp) => (isTimeLast || !isNamed) && words.test(text)
  const isOnlyWhat = !isOpen(when.namesDay, DAY) && !isOpen(when.namesHour, HOUR) && !isOpen(true, TIMED)
  const isWholeTime = when.namesDay || !DAY_LIKE.test(text)
  return what !== '' && isOnlyWhat && isWholeTime && !SECOND_TIME.test(text)
}

/** "Remind me at 5 of this" can be about selected text, which stands in front as a quotation. */
function nameSelected(what: string, text: string): string {
  const selected = /^(?:>.*\n)+(?=\n)/.exec(text)?.[0].replace(/^>/gm, '').replace(/\s+/g, ' ').trim()
  if (!selected || !/\b(?:this|that|it|these|those|them|him|her)\b/i.test(what)) return what
  const named = shortenText(selected, MAX_SELECTED_LENGTH)
  return /^(?:this|that|it|these|those)$/i.test(what.trim()) ? named : `${what}: ${named}`
}

/**
 * Understands what is plain, without a language model. A reminder at a wrong time is worse than a question, so it takes only
 * "Remind me WHEN to WHAT", "WHEN remind me to WHAT", "Remind me to WHAT WHEN" and, for what is done regularly, the same
 * without "remind me". WHEN consists of known words for one clear time (`readWhen`). WHAT may not name the day or hour that
 * WHEN leaves open. Where WHEN comes last, WHAT may hold no time at all, and nothing that could have a time of its own.
 */
export function planTask(request: string, timeZone: string, nowMs: number): TaskPlan | null {
  const text = request.trim().replace(POLITE_ENDING, '')
  const read = (words: string) => readWhen(words, timeZone, nowMs)
  const [, before = '', after] = REQUEST.exec(text) ?? []
  const [, earlier = '', opening = ''] = /^(.*(?:(?<!\b[ap]\.m)[.!?]\s|\n\n))?(.*)$/s.exec(before) ?? []
  const isReminder = after !== undefined
  const found = isReminder ? splitReminder(opening, after, read) : (split(text, false, read) ?? split(text, true, read))
  if (found === null || !isClear(found, earlier)) return null
  const isTask = !namesReminder(text) && found.when.event.includes('RRULE')
  if (!isReminder && !isTask) return null
  return { ...nameTask(nameSelected(found.what, text), isReminder), rule: found.when.event }
}

const REMINDER =
  /^(?:(?:remind me|erinnere mich|rappelle-moi\u00a0|recuérdame|lembre-me): |(?:提醒我|リマインド)：)(\S)/i

/** What a task's prompt is about: a reminder's without its beginning. */
export const taskOf = (prompt: string) => prompt.replace(REMINDER, (_, letter: string) => letter.toUpperCase())

export function nameTask(what: string, isReminder: boolean): Omit<TaskPlan, 'rule'> {
  const task = what.trim().replace(/[.!?。？]$/, '')
  const title = `${task.charAt(0).toUpperCase()}${task.slice(1)}`
  const stop = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]$/u.test(task) ? '。' : '.'
  return { title: cutText(title, 80), action: (isReminder ? task : title) + stop, isReminder }
}
