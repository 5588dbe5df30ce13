import { abortable } from '#shared/async/abortable'
import { createTimeoutSignal } from '#shared/async/timeout-signal'
import { INSTRUCTIONS } from '../model/instructions'
import type { LanguageModel } from '../model/language-model'
import { REMIND, TIME } from './plan-task'

// Whoever writes may use another language than the screen's, so the words of all eight stand side by side.

const END = String.raw`(?![\p{L}\p{N}])`
/** Any of these whole words. Each is a pattern, in which "_" stands for a space. */
const anyOf = (...lists: readonly string[]) =>
  String.raw`(?<![\p{L}\p{N}])(?:${lists.join(' ').trim().replace(/\s+/g, '|').replaceAll('_', ' ')})${END}`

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
    ...[EACH, TIMES, ADVERBS],
    String.raw`\d[\d:.]*\p{L}{0,2} [ap]\.m\. tomorrow tonight this next other on at in half past an? and or so then also
      um uhr gegen am ab und zum einer heute demain à h dans une et la las los el y as às os o em e amanhã hoy hoje`,
    `please hey hi hello ok(?:ay)? (?:can|could|would|will)_you i_(?:want|need|would_like)_you_to bitte
      (?:kannst|könntest|würdest)_du (?:peux|pourrais)-tu (?:pouvez|pourriez)-vous tu_peux s['’]il_(?:te|vous)_pla[iî]t
      puedes podrías por_favor (?:você_)?pode(?:ria)?`,
  )}[\s,]*)+|^(?:[每天日早晨上中下午晚夜周週星期一二三四五六七八九十末个個月年小时時点點分钟鐘半后後在明今睡前\d:：\s]|麻烦|麻煩|能不能|可以|你|请|請)+`,
  'iu',
)

const REMINDER = new RegExp(
  `^${anyOf(`remind_me erinnere?_mich rappell?e[rz]?[-_]moi me_rappeler recu[eé]rda(?:me|rme) recordarme
    me_lembr(?:e|ar?) lembr(?:e|ar)-me`)}|^mich .*\\berinnern\\b|^提醒我|リマインド(?:を|し(?!な))`,
  'iu',
)
const OBJECTS = String.raw`
  me us my our the an? all any new what which how mir mich uns mein\p{L}* unser\p{L}* die das den ein\p{L}* alle neue
  moi nous mes mon ma nos les? la une? des tou(?:te)?s ce mis? nuestr\p{L}* el los las una? qué minhas? meus? os? as? uma?`
/** What the AI can do for somebody, and what it can write for them. */
const ORDERS = `
  tell show ask send give write read list find search look_(?:up|for|through) check collect draft prepare
  suggest compare create make update
  sage? zeige? schicke? sende gib schreibe? liste suche prüfe? erstelle? mache? nenne? sammle stelle?
  di(?:s|tes) demande[rz]? montre[rz]? envo(?:ie|yez|yer) donne[rz]? écri(?:s|vez|re) liste[rz]? cherche[rz]?
  vérifie[rz]? prépare[rz]? fai(?:s|tes) crée[rz]? (?:haz|muestra|muéstra|envía|manda|mánda|escribe|escríbe|busca|prepara)(?:me)? d[ia]me
  avis[ae]r? diga mostr[ae]r? envi[ae]r? mand[ae]r? escrev[ae]r? faça busque verifique prepar[ae]r? cri[ae]r?`
const WRITINGS = `summary overview list report zusammenfassung übersicht liste bericht résumé aperçu rapport resum(?:en|o)
  lista informe relatório reminder erinnerung rappel recordatorio lembrete`
const WISHES = `i_would_like i['’]d_like i_(?:want|need) (?:ich_)?(?:möchte|brauche|hätte)(?:_ich)?(?:_gerne?)? je_(?:voudrais|veux)
  j['’]aimerais j['’]ai_besoin quiero quisiera necesito me_gustaría quero gostaria preciso`
const INFINITIVES = `zusammenfassen auflisten schreiben zeigen sagen geben nennen schicken senden suchen prüfen erstellen
  machen vorschlagen vorbereiten erinnern`
const MODALS = String.raw`m[uü]ss\p{L}* soll\p{L}* woll\p{L}* will k[oöa]nn\p{L}* d[aü]rf\p{L}* werden wird möcht\p{L}*`

const ORDER = new RegExp(
  [
    `^${anyOf('summari[sz]e sum_up fasse? résume[rz]? resum(?:[ae]|ir)(?:me)?')}`,
    `^${anyOf(ORDERS)}[ -]${anyOf(OBJECTS)}|^me ${anyOf(ORDERS)}`,
    // "Envíame", "cuéntame"
    String.raw`^\p{L}*[áéíó]\p{L}{1,3}[ae]me${END}`,
    String.raw`^${anyOf(WISHES)} (?:de |d['’])?${anyOf(OBJECTS)} (?:\p{L}+ ){0,2}${anyOf(WRITINGS)}`,
    `^(?!.*${anyOf(MODALS)})${anyOf(OBJECTS)} .*${anyOf(INFINITIVES)}`,
    '^(?:总结|總結|整理|归纳|歸納|汇总|彙總|列出|告诉我|告訴我|检查|檢查|搜索|搜尋|推荐|推薦|生成|翻译|翻譯)',
    '^(?:帮|幫|给|給|替|问|問)我(?![爸妈媽的])|^(?:把|我的).*(?:总结|總結|整理|归纳|歸納|汇总|彙總|翻译|翻譯)',
    '^(?:发|發|传|傳|寄|读|讀|念|唸|讲|講).*[给給]我',
    '^我(?:想?要|需要).*(?:总结|總結|摘要|清单|清單|报告|報告)',
    '(?:[てで](?:ください|下さい|くれ(?:ますか|ませんか)?|[ほ欲]しい(?:です)?|もらえ(?:ますか|ませんか))?|お願い(?:します)?)[。！？]?$',
  ].join('|'),
  'iu',
)

/** "Tell me about the shop that opens every day": the time belongs to what is asked about. */
const ABOUT = new RegExp(anyOf('that which who what how why dass was wie warum que qui'), 'iu')

/** Asks for no more of it. */
const ENDS =
  /^(?:please )?(?:stop|cancel)\b(?!.*\bremind me\b)|\b(?:don['’]t|do not) remind\b|\berinnere mich (?:bitte )?nicht\b|(?:不要|不用|别|別|停止)再?提醒我|リマインドしな/i
/** What follows is a text to work on now, whatever it says. */
const WORKS_ON_TEXT =
  /^(?:please |bitte )?(?:translate|correct|proofread|rephrase|explain|übersetze|korrigiere|erkläre|tradui[st]|corrige|explique|traduce|traduz|corrija|翻[译譯]|解[释釋])/i

/** Careful: what somebody says of themselves, of others or of the world is no request. */
export function soundsLikeTask(question: string): boolean {
  const text = question.trim()
  // So begins the prompt of a task that exists.
  if (/^remind me:/i.test(text) || ENDS.test(text) || WORKS_ON_TEXT.test(text)) return false
  const isTimed = REGULARLY.test(text) || TIME.test(text) || !/\bremind me\b/i.test(text)
  return text.split(/(?<=[.!?])\s+(?=\p{Lu})|(?<=[。！？])|\n/u).some((sentence) => {
    const time = REGULARLY.exec(sentence)
    const isOrderTimed = time !== null && !ABOUT.test(sentence.slice(0, time.index))
    const untimed = sentence.replace(REGULARLY, ' ').replace(/\s+/g, ' ')
    const clauses = untimed.split(/[,;:–—] |[，；]/).map((clause) => clause.trim().replace(OPENING, ''))
    const orders = isOrderTimed ? [REMINDER, ORDER] : [REMINDER]
    return isTimed && clauses.some((clause) => orders.some((order) => order.test(clause)))
  })
}

/** Whoever asks waits for it, and a model that has to be loaded first may need long. */
const DECISION_MS = 5000
const MAX_DECISION_LENGTH = 20

/** The model decides where the wording is not plain. Without its clear answer in time, the wording does. */
export async function asksForTask(
  question: string,
  model: LanguageModel | null,
  signal: AbortSignal,
  limitMs = DECISION_MS,
): Promise<boolean> {
  const guess = soundsLikeTask(question)
  const isPlain = REMIND.test(question) ? guess : !REGULARLY.test(question)
  if (model === null || isPlain || ENDS.test(question)) return guess
  const limit = createTimeoutSignal(signal, limitMs, 'The model did not decide in time')
  const decision = await abortable(decide(model, question, limit.signal), limit.signal).catch(() => null)
  limit.dispose()
  signal.throwIfAborted()
  return decision ?? guess
}

/** Null for anything but a yes or no. Reads no further than that: some models go on to explain it. */
async function decide(model: LanguageModel, question: string, signal: AbortSignal): Promise<boolean | null> {
  const messages = [
    { role: 'system', content: INSTRUCTIONS.asksForTask },
    { role: 'user', content: question },
  ] as const
  let answer = ''
  for await (const piece of model.write(() => messages, signal)) {
    if (piece.kind === 'text') answer += piece.text
    if (/\w\W/.test(answer) || answer.length > MAX_DECISION_LENGTH) break
  }
  const [, word] = /^\W*(yes|no)\b/i.exec(answer) ?? []
  return word === undefined ? null : word.toLowerCase() === 'yes'
}
