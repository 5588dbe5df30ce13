/*
 * Builds the texts that describe how a calendar event repeats, and the labels of the dialog where
 * a custom rule is set. A summary is put together in steps: a base phrase is chosen by frequency
 * and interval, its day, weekday or date is inserted as ready-made text, and repeatUntil can then
 * wrap the result with an end date. Inserted words have to be in the same language as the message,
 * because some locales adjust them by pattern. Small helpers handle grammar that depends on the
 * inserted value, such as "day" or "days" and Portuguese gender.
 */
import { message, plural } from './message'

export { commonDone as repeatDone } from './common-words'

export const repeatNever = message({
  en: 'Does not repeat',
  'zh-CN': '不重复',
  'zh-TW': '不重複',
  ja: '繰り返さない',
  fr: 'Ne se répète pas',
  es: 'No se repite',
  pt: 'Não se repete',
  de: 'Keine Wiederholung',
})

export const repeatCustomRule = message({
  en: 'Custom rule',
  'zh-CN': '自定义规则',
  'zh-TW': '自訂規則',
  ja: 'カスタムルール',
  fr: 'Règle personnalisée',
  es: 'Regla personalizada',
  pt: 'Regra personalizada',
  de: 'Eigene Regel',
})

/**
 * The ellipsis is the usual sign that choosing this asks for more input. repeatCustomRule has
 * none, since it names a rule instead of inviting the reader to set one.
 */
export const repeatCustom = message({
  en: 'Custom…',
  'zh-CN': '自定义…',
  'zh-TW': '自訂…',
  ja: 'カスタム…',
  fr: 'Personnaliser…',
  es: 'Personalizar…',
  pt: 'Personalizar…',
  de: 'Anpassen…',
})

export const repeatDaily = message({
  en: 'Every day',
  'zh-CN': '每天',
  'zh-TW': '每天',
  ja: '毎日',
  fr: 'Tous les jours',
  es: 'Todos los días',
  pt: 'Todos os dias',
  de: 'Täglich',
})

/**
 * Spanish, Portuguese and German spell out Monday to Friday, so the text is right only for a rule
 * with exactly those five days.
 */
export const repeatWeekdays = message({
  en: 'Every weekday',
  'zh-CN': '每个工作日',
  'zh-TW': '每個工作日',
  ja: '平日',
  fr: 'Tous les jours de semaine',
  es: 'De lunes a viernes',
  pt: 'De segunda a sexta',
  de: 'Montags bis freitags',
})

/**
 * Portuguese uses a colon, "Toda semana: domingo", and so needs no article that would have to
 * agree with the weekday's gender.
 */
export const repeatWeekly = message<{ weekday: string }>({
  en: ({ weekday }) => `Weekly on ${weekday}`,
  'zh-CN': ({ weekday }) => `每${weekday}`,
  'zh-TW': ({ weekday }) => `每${weekday}`,
  ja: ({ weekday }) => `毎週${weekday}`,
  fr: ({ weekday }) => `Chaque semaine le ${weekday}`,
  es: ({ weekday }) => `Cada ${weekday}`,
  pt: ({ weekday }) => `Toda semana: ${weekday}`,
  de: ({ weekday }) => `Wöchentlich am ${weekday}`,
})

/** `days` is one day, or a list such as "1 and 15". */
const forDays = (days: string, one: string, several: string) => (/\D/.test(days) ? several : one)

/**
 * The day arrives as text because it may be a list. "15" contains digits only and gives "Monthly
 * on day 15", while "1 and 15" contains other characters and gives "Monthly on days 1 and 15".
 */
export const repeatMonthly = message<{ day: string }>({
  en: ({ day }) => `Monthly on ${forDays(day, 'day', 'days')} ${day}`,
  'zh-CN': ({ day }) => `每月 ${day} 日`,
  'zh-TW': ({ day }) => `每月 ${day} 日`,
  ja: ({ day }) => `毎月${day}日`,
  // French writes the first of a month as 1er and other days as plain numbers. The word boundaries
  // keep the 1 in 15 or 21 untouched: "1 et 15" becomes "les 1er et 15". Only the first match is
  // replaced, which is enough when each day is listed once.
  fr: ({ day }) => `Chaque mois ${forDays(day, 'le', 'les')} ${day.replace(/\b1\b/, '1er')}`,
  es: ({ day }) => `Cada mes ${forDays(day, 'el día', 'los días')} ${day}`,
  pt: ({ day }) => `Todo mês ${forDays(day, 'no dia', 'nos dias')} ${day}`,
  // German ordinals take a full stop after the number. The g flag reaches each number in a list,
  // so "1 und 15" becomes "1. und 15."
  de: ({ day }) => `Monatlich am ${day.replace(/\d+/g, '$&.')}`,
})

/** Saturday and Sunday are masculine: "na primeira segunda-feira", but "no primeiro domingo". */
function inPortuguese({ ordinal, weekday }: { ordinal: string; weekday: string }): string {
  // Recognises the two masculine names by their text, with or without the accent and in either
  // case. Any other weekday counts as feminine, so the name must already be in Portuguese.
  const isMasculine = /s[áa]bado|domingo/i.test(weekday)
  // Only the final letter of the ordinal is swapped, so either gender may come in: "primeira" with
  // "domingo" gives "no primeiro domingo", and "última" with "sexta-feira" gives "na última
  // sexta-feira". An ordinal that ends in another letter stays as it is.
  return `${isMasculine ? 'no' : 'na'} ${ordinal.replace(/[oa]$/, isMasculine ? 'o' : 'a')} ${weekday}`
}

/**
 * The ordinal has to be in the form the sentence needs. The exports repeatFirst to repeatLast have
 * that form: German "ersten" fits after "am", and Spanish "primer" is the short form used before a
 * noun.
 */
export const repeatMonthlyNth = message<{ ordinal: string; weekday: string }>({
  en: ({ ordinal, weekday }) => `Monthly on the ${ordinal} ${weekday}`,
  'zh-CN': ({ ordinal, weekday }) => `每月${ordinal}${weekday}`,
  'zh-TW': ({ ordinal, weekday }) => `每月${ordinal}${weekday}`,
  ja: ({ ordinal, weekday }) => `毎月${ordinal}${weekday}`,
  fr: ({ ordinal, weekday }) => `Chaque mois le ${ordinal} ${weekday}`,
  es: ({ ordinal, weekday }) => `Cada mes el ${ordinal} ${weekday}`,
  pt: (nth) => `Todo mês ${inPortuguese(nth)}`,
  de: ({ ordinal, weekday }) => `Monatlich am ${ordinal} ${weekday}`,
})

export const repeatYearly = message<{ date: string }>({
  en: ({ date }) => `Yearly on ${date}`,
  'zh-CN': ({ date }) => `每年 ${date}`,
  'zh-TW': ({ date }) => `每年 ${date}`,
  ja: ({ date }) => `毎年${date}`,
  fr: ({ date }) => `Chaque année le ${date}`,
  es: ({ date }) => `Cada año el ${date}`,
  pt: ({ date }) => `Todo ano em ${date}`,
  de: ({ date }) => `Jährlich am ${date}`,
})

/**
 * Worded for an interval of two or more, as are the other repeatEvery messages with a number. An
 * interval of one has its own texts, such as repeatDaily, which need no number.
 */
export const repeatEveryDays = message<{ n: number }>({
  en: ({ n }) => `Every ${n} days`,
  'zh-CN': ({ n }) => `每 ${n} 天`,
  'zh-TW': ({ n }) => `每 ${n} 天`,
  ja: ({ n }) => `${n}日ごと`,
  fr: ({ n }) => `Tous les ${n} jours`,
  es: ({ n }) => `Cada ${n} días`,
  pt: ({ n }) => `A cada ${n} dias`,
  de: ({ n }) => `Alle ${n} Tage`,
})

export const repeatEveryWeeks = message<{ n: number; weekday: string }>({
  en: ({ n, weekday }) => `Every ${n} weeks on ${weekday}`,
  'zh-CN': ({ n, weekday }) => `每 ${n} 周的${weekday}`,
  'zh-TW': ({ n, weekday }) => `每 ${n} 週的${weekday}`,
  ja: ({ n, weekday }) => `${n}週間ごと ${weekday}`,
  fr: ({ n, weekday }) => `Toutes les ${n} semaines le ${weekday}`,
  es: ({ n, weekday }) => `Cada ${n} semanas: ${weekday}`,
  pt: ({ n, weekday }) => `A cada ${n} semanas: ${weekday}`,
  de: ({ n, weekday }) => `Alle ${n} Wochen am ${weekday}`,
})

/**
 * Treats its days as repeatMonthly does, including the French 1er and the German full stops. With
 * n 2 and days "1 and 15" the English is "Every 2 months on days 1 and 15".
 */
export const repeatEveryMonths = message<{ n: number; days: string }>({
  en: ({ n, days }) => `Every ${n} months on ${forDays(days, 'day', 'days')} ${days}`,
  'zh-CN': ({ n, days }) => `每 ${n} 个月的 ${days} 日`,
  'zh-TW': ({ n, days }) => `每 ${n} 個月的 ${days} 日`,
  ja: ({ n, days }) => `${n}か月ごと ${days}日`,
  fr: ({ n, days }) => `Tous les ${n} mois ${forDays(days, 'le', 'les')} ${days.replace(/\b1\b/, '1er')}`,
  es: ({ n, days }) => `Cada ${n} meses ${forDays(days, 'el día', 'los días')} ${days}`,
  pt: ({ n, days }) => `A cada ${n} meses ${forDays(days, 'no dia', 'nos dias')} ${days}`,
  de: ({ n, days }) => `Alle ${n} Monate am ${days.replace(/\d+/g, '$&.')}`,
})

export const repeatEveryMonthsNth = message<{ n: number; ordinal: string; weekday: string }>({
  en: ({ n, ordinal, weekday }) => `Every ${n} months on the ${ordinal} ${weekday}`,
  'zh-CN': ({ n, ordinal, weekday }) => `每 ${n} 个月的${ordinal}${weekday}`,
  'zh-TW': ({ n, ordinal, weekday }) => `每 ${n} 個月的${ordinal}${weekday}`,
  ja: ({ n, ordinal, weekday }) => `${n}か月ごと ${ordinal}${weekday}`,
  fr: ({ n, ordinal, weekday }) => `Tous les ${n} mois le ${ordinal} ${weekday}`,
  es: ({ n, ordinal, weekday }) => `Cada ${n} meses el ${ordinal} ${weekday}`,
  // The rest pattern takes n out and leaves the ordinal and weekday, which is the shape
  // inPortuguese expects.
  pt: ({ n, ...nth }) => `A cada ${n} meses ${inPortuguese(nth)}`,
  de: ({ n, ordinal, weekday }) => `Alle ${n} Monate am ${ordinal} ${weekday}`,
})

export const repeatEveryYears = message<{ n: number; date: string }>({
  en: ({ n, date }) => `Every ${n} years on ${date}`,
  'zh-CN': ({ n, date }) => `每 ${n} 年的 ${date}`,
  'zh-TW': ({ n, date }) => `每 ${n} 年的 ${date}`,
  ja: ({ n, date }) => `${n}年ごと ${date}`,
  fr: ({ n, date }) => `Tous les ${n} ans le ${date}`,
  es: ({ n, date }) => `Cada ${n} años el ${date}`,
  pt: ({ n, date }) => `A cada ${n} anos em ${date}`,
  de: ({ n, date }) => `Alle ${n} Jahre am ${date}`,
})

/**
 * The label is a finished phrase from one of the messages above, in the same locale: "Every day"
 * with "3 May" gives "Every day, until 3 May". It comes first in all locales, so its capital
 * letter stays correct.
 */
export const repeatUntil = message<{ label: string; untilDate: string }>({
  en: ({ label, untilDate }) => `${label}, until ${untilDate}`,
  'zh-CN': ({ label, untilDate }) => `${label}，至 ${untilDate}`,
  'zh-TW': ({ label, untilDate }) => `${label}，至 ${untilDate}`,
  ja: ({ label, untilDate }) => `${label}、${untilDate}まで`,
  fr: ({ label, untilDate }) => `${label}, jusqu’au ${untilDate}`,
  es: ({ label, untilDate }) => `${label}, hasta el ${untilDate}`,
  pt: ({ label, untilDate }) => `${label}, até ${untilDate}`,
  de: ({ label, untilDate }) => `${label}, bis ${untilDate}`,
})

/**
 * The ordinals are fragments for the Nth messages, not labels to show alone. Portuguese stores the
 * feminine, which suits Monday to Friday, and inPortuguese changes the ending for the weekend.
 */
export const repeatFirst = message({
  en: 'first',
  'zh-CN': '第一个',
  'zh-TW': '第一個',
  ja: '第1',
  fr: 'premier',
  es: 'primer',
  pt: 'primeira',
  de: 'ersten',
})

export const repeatSecond = message({
  en: 'second',
  'zh-CN': '第二个',
  'zh-TW': '第二個',
  ja: '第2',
  fr: 'deuxième',
  es: 'segundo',
  pt: 'segunda',
  de: 'zweiten',
})

export const repeatThird = message({
  en: 'third',
  'zh-CN': '第三个',
  'zh-TW': '第三個',
  ja: '第3',
  fr: 'troisième',
  es: 'tercer',
  pt: 'terceira',
  de: 'dritten',
})

export const repeatFourth = message({
  en: 'fourth',
  'zh-CN': '第四个',
  'zh-TW': '第四個',
  ja: '第4',
  fr: 'quatrième',
  es: 'cuarto',
  pt: 'quarta',
  de: 'vierten',
})

export const repeatLast = message({
  en: 'last',
  'zh-CN': '最后一个',
  'zh-TW': '最後一個',
  ja: '最終',
  fr: 'dernier',
  es: 'último',
  pt: 'última',
  de: 'letzten',
})

export const repeatDialogTitle = message({
  en: 'Custom repeat',
  'zh-CN': '自定义重复',
  'zh-TW': '自訂重複',
  ja: '繰り返しの設定',
  fr: 'Répétition personnalisée',
  es: 'Repetición personalizada',
  pt: 'Repetição personalizada',
  de: 'Eigene Wiederholung',
})

/**
 * English, Spanish and Portuguese read on into a number and a unit, as in "Repeat every 2 weeks".
 * French and German use a noun for the interval instead, so the label reads well before any unit.
 */
export const repeatInterval = message({
  en: 'Repeat every',
  'zh-CN': '重复间隔',
  'zh-TW': '重複間隔',
  ja: '繰り返す間隔',
  fr: 'Intervalle',
  es: 'Repetir cada',
  pt: 'Repetir a cada',
  de: 'Abstand',
})

/**
 * Returns the unit alone, without the number, so that the count can stand in its own field. The
 * count still has to be passed, since it decides between "day" and "days"; Chinese and Japanese
 * ignore it because their nouns don't change.
 */
export const repeatUnitDays = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: 'day', other: 'days' }),
  'zh-CN': () => '天',
  'zh-TW': () => '天',
  ja: () => '日',
  fr: ({ count }) => plural('fr', count, { one: 'jour', other: 'jours' }),
  es: ({ count }) => plural('es', count, { one: 'día', other: 'días' }),
  pt: ({ count }) => plural('pt', count, { one: 'dia', other: 'dias' }),
  de: ({ count }) => plural('de', count, { one: 'Tag', other: 'Tage' }),
})

export const repeatUnitWeeks = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: 'week', other: 'weeks' }),
  'zh-CN': () => '周',
  'zh-TW': () => '週',
  ja: () => '週間',
  fr: ({ count }) => plural('fr', count, { one: 'semaine', other: 'semaines' }),
  es: ({ count }) => plural('es', count, { one: 'semana', other: 'semanas' }),
  pt: ({ count }) => plural('pt', count, { one: 'semana', other: 'semanas' }),
  de: ({ count }) => plural('de', count, { one: 'Woche', other: 'Wochen' }),
})

export const repeatUnitMonths = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: 'month', other: 'months' }),
  'zh-CN': () => '个月',
  'zh-TW': () => '個月',
  ja: () => 'か月',
  // The French word is the same in singular and plural, so the count is not needed here.
  fr: () => 'mois',
  es: ({ count }) => plural('es', count, { one: 'mes', other: 'meses' }),
  pt: ({ count }) => plural('pt', count, { one: 'mês', other: 'meses' }),
  de: ({ count }) => plural('de', count, { one: 'Monat', other: 'Monate' }),
})

export const repeatUnitYears = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: 'year', other: 'years' }),
  'zh-CN': () => '年',
  'zh-TW': () => '年',
  ja: () => '年',
  fr: ({ count }) => plural('fr', count, { one: 'an', other: 'ans' }),
  es: ({ count }) => plural('es', count, { one: 'año', other: 'años' }),
  pt: ({ count }) => plural('pt', count, { one: 'ano', other: 'anos' }),
  de: ({ count }) => plural('de', count, { one: 'Jahr', other: 'Jahre' }),
})

export const repeatOn = message({
  en: 'Repeat on',
  'zh-CN': '重复日期',
  'zh-TW': '重複日期',
  ja: '繰り返す日',
  fr: 'Jours de répétition',
  es: 'Días de repetición',
  pt: 'Dias de repetição',
  de: 'Wiederholen am',
})

/**
 * This and repeatByWeekday name the two ways to place a monthly repeat: by number, as in
 * repeatMonthly, or by position of a weekday, as in repeatMonthlyNth.
 */
export const repeatByMonthDay = message({
  en: 'Days of the month',
  'zh-CN': '按日期',
  'zh-TW': '依日期',
  ja: '日付で指定',
  fr: 'Jours du mois',
  es: 'Días del mes',
  pt: 'Dias do mês',
  de: 'Tage des Monats',
})

export const repeatByWeekday = message({
  en: 'A weekday',
  'zh-CN': '按星期',
  'zh-TW': '依星期',
  ja: '曜日で指定',
  fr: 'Un jour de la semaine',
  es: 'Un día de la semana',
  pt: 'Um dia da semana',
  de: 'Ein Wochentag',
})

export const repeatEnds = message({
  en: 'Ends',
  'zh-CN': '结束',
  'zh-TW': '結束',
  ja: '終了',
  fr: 'Fin',
  es: 'Termina',
  pt: 'Termina',
  de: 'Ende',
})

/**
 * Means that the repetition has no end. An event that does not repeat at all is repeatNever, so
 * the two are easy to confuse and not interchangeable.
 */
export const repeatEndsNever = message({
  en: 'Never',
  'zh-CN': '永不',
  'zh-TW': '永不',
  ja: 'なし',
  fr: 'Jamais',
  es: 'Nunca',
  pt: 'Nunca',
  de: 'Nie',
})

export const repeatEndsOnDay = message({
  en: 'On a date',
  'zh-CN': '指定日期',
  'zh-TW': '指定日期',
  ja: '日付を指定',
  fr: 'À une date',
  es: 'En una fecha',
  pt: 'Em uma data',
  de: 'An einem Datum',
})
