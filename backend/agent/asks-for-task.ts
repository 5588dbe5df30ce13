import { cutText } from '#shared/text/cut-text'
import { INSTRUCTIONS } from '../model/instructions'
import type { LanguageModel } from '../model/language-model'
import { anyOf } from './any-of'
import { MONTH, SHORT_WEEKDAY, TIME, writeDigits } from './english-times'
import { namesReminder } from './plan-task'

// Whoever writes may use another language than the screen's, so the words of all eight stand side by side.

const EACH = 'every each jede[nrs]? chaque tou(?:s|tes)_les cada tod[oa]s_l?[oa]s tod[oa]'
const TIMES = String.raw`
  \p{L}*days? weekends? mornings? noon afternoons? evenings? nights? hours? minutes? weeks? months? quarter years?
  \p{L}*tage? mittwoch morgen mittag abend nacht stunden? minuten? wochen? wochenende monate? jahre?
  jours? \p{L}{2,}dis? dimanches? matins? midi soirs? nuits? heures? semaines? mois ans?
  días? mañanas? tardes? noches? horas? semanas? mes(?:es)? años? lunes martes mi[eé]rcoles jueves viernes s[aá]bados?
  domingos? dias? manhãs? noites? mês anos? (?:segunda|terça|quarta|quinta|sexta)s?(?:-feiras?)?`
const ADVERBS = String.raw`hourly daily weekly monthly stündlich täglich wöchentlich monatlich \p{L}+tags mittwochs
  morgens mittags abends diariamente semanalmente mensualmente mensalmente
  on_(?:week|mon|tues|wednes|thurs|fri|satur|sun)days los_(?:lunes|martes|miércoles|jueves|viernes|sábados|domingos)
  às_(?:segundas|terças|quartas|quintas|sextas) aos_domingos`

/** "A plan for every day" and "my daily walk" do not say when something should be done. */
const REGULARLY = new RegExp(
  String.raw`(?<!(?:of|for|about|from|für|von|de|pour|para) )${anyOf(EACH)} (?:\p{L}+ |\d+ )?${anyOf(TIMES)}(?!['’]s)|` +
    `(?<!(?:an?|the|my|our|your|his|her|their) )${anyOf(ADVERBS)}|` +
    '每(?:天|日|晚|早|周|週|[个個]?(?:星期|月|小时|小時)|年)|毎(?:日|朝|晩|週|月|時|年)',
  'iu',
)

/** What may stand before a request: when it is for, and polite words. */
const OPENING = new RegExp(
  String.raw`^[¿“„«"]*(?:${anyOf(
    ...[EACH, TIMES, ADVERBS, MONTH, SHORT_WEEKDAY],
    String.raw`\d[\d:.]*\p{L}{0,2} [ap]\.?m\.? tomorrow tonight this next other on at in half past an? and or so but then also
      now the of o['’]clock (?<=day_)to um uhr gegen am ab und zum einer heute demain à h dans une et la las los el y as às os o em e amanhã hoy hoje`,
    `please hey hi hello ok(?:ay)? (?:can|could|would|will)_you i(?:_want|_need|_would_like|['’]d_like)_you_to bitte
      (?:kannst|könntest|würdest)_du (?:peux|pourrais)-tu (?:pouvez|pourriez)-vous tu_peux s['’]il_(?:te|vous)_pla[iî]t
      puedes podrías por_favor (?:você_)?pode(?:ria)?`,
  )}[\s,–-]*)+|^.*\bif you (?:could|can|would) |^(?:[每天日早晨上中下午晚夜周週星期一二三四五六七八九十末个個月年小时時点點分钟鐘半后後在明今睡前\d:：\s]|麻烦|麻煩|能不能|可以|你|请|請)+`,
  'iu',
)

const REMINDER = new RegExp(
  `^${anyOf(`remind_me don['’]t_let_me_forget erinnere?_mich rappell?e[rz]?[-_]moi me_rappeler recu[eé]rda(?:me|rme) recordarme
    me_lembr(?:e|ar?) lembr(?:e|ar)-me (?:add|create|make|set)_(?:me_)?(?:a_)?reminder`)}|^mich .*\\berinnern\\b|^提醒我|リマインド(?:を|し(?!な))`,
  'iu',
)

/** Asks for no more of it. */
const ENDS =
  /^(?:please )?(?:stop|cancel)\b(?!.*\bremind me\b)|\b(?:don['’]t|do not) remind\b|\berinnere mich (?:bitte )?nicht\b|(?:不要|不用|别|別|停止)再?提醒我|リマインドしな/i
/** What follows is a text to work on now, whatever it says. */
const WORKS_ON_TEXT =
  /^(?:please |bitte )?(?:translate|correct|proofread|rephrase|explain|übersetze|korrigiere|erkläre|tradui[st]|corrige|explique|traduce|traduz|corrija|翻[译譯]|解[释釋])/i

/** "Remind me who sang on Sunday" */
const ASKS_AGAIN = new RegExp(
  `${anyOf(`remind_me(?:_again)?[,:]?(?:_of|_about)?_(?:who|what|which|where|why|how) erinnere?_mich(?:_noch_\\p{L}+)?,?_(?:wer|was|wann|wo|wie|warum)
    rappell?e[rz]?[-_]moi_(?:qui|ce_qu[ei]?|où|comment|pourquoi|quel\\p{L}*) recu[eé]rda(?:me|rme)_(?:quién|qué|cuándo|dónde|cómo|cuál)
    me_lembr(?:e|ar?)_(?:quem|o_que|onde|como|qual)`)}`,
  'iu',
)
/** Unlike "Remind me who has to come" */
const REMIND_TO = /\bremind me (?!(?:wh|how|of|about))(?:(?:[^.!?]|[ap]\.m\.)* )?(?:to|that)\b/i

/** What somebody says of themselves, of others or of the world is no request. */
function soundsLikeReminder(text: string): boolean {
  const isTimed =
    REGULARLY.test(text) || TIME.test(writeDigits(text)) || !/\bremind me\b/i.test(text) || REMIND_TO.test(text)
  return text.split(/(?<=[.!?])\s+(?=\p{Lu})|(?<=[。！？])|\n/u).some((sentence) => {
    const untimed = sentence.replace(REGULARLY, ' ').replace(/\s+/g, ' ')
    const clauses = untimed.split(/[,;:–—] |[，；]/).map((clause) => writeDigits(clause.trim()).replace(OPENING, ''))
    return isTimed && clauses.some((clause) => REMINDER.test(clause))
  })
}

/** What follows is a text to work on, which a model on the user's own machine may need long to read. */
const MAX_REQUEST_LENGTH = 1000

/**
 * The wording tells what a reminder is. Whether something else should be done regularly is for the language model to say,
 * which would also have to do it. Rejects when the model fails.
 */
export async function asksForTask(
  question: string,
  model: LanguageModel | null,
  signal: AbortSignal,
): Promise<boolean> {
  const text = question.trim()
  if ([ENDS, WORKS_ON_TEXT, ASKS_AGAIN].some((wording) => wording.test(text))) return false
  if (soundsLikeReminder(text)) return true
  const beginning = cutText(text, MAX_REQUEST_LENGTH)
  return model !== null && (REGULARLY.test(beginning) || namesReminder(beginning)) && decide(model, beginning, signal)
}

const MAX_DECISION_LENGTH = 20

/** Reads only as far as the first word: some models go on to explain it. */
async function decide(model: LanguageModel, question: string, signal: AbortSignal): Promise<boolean> {
  const messages = [
    { role: 'system', content: INSTRUCTIONS.asksForTask },
    { role: 'user', content: question },
  ] as const
  let answer = ''
  for await (const piece of model.write(() => messages, signal)) {
    if (piece.kind === 'text') answer += piece.text
    if (/\w\W/.test(answer) || answer.length > MAX_DECISION_LENGTH) break
  }
  return /^\W*yes\b/i.test(answer)
}
