/*
 * Holds the wording of a credit usage history in eight languages: its filters, day picker,
 * headings, empty state and paging. Each label is made by one message call, whose object maps a
 * locale code to the text. Fixed texts are plain strings, while texts with a value in them are
 * functions of a named argument object, typed through the type argument of message. Numbers and
 * dates go in exactly as the caller passes them, with no formatting or checks. The chat label
 * comes from common-words and is only renamed, so its wording is changed there.
 */
import { message, plural } from './message'

export { commonChat as usageChat } from './common-words'

export const usageHistory = message({
  en: 'Usage history',
  'zh-CN': '用量记录',
  'zh-TW': '用量記錄',
  ja: '使用履歴',
  fr: 'Historique d’utilisation',
  es: 'Historial de uso',
  pt: 'Histórico de uso',
  de: 'Nutzungsverlauf',
})

export const usagePeriod = message({
  en: 'Period',
  'zh-CN': '时间范围',
  'zh-TW': '時間範圍',
  ja: '期間',
  fr: 'Période',
  es: 'Periodo',
  pt: 'Período',
  de: 'Zeitraum',
})

export const usageCategory = message({
  en: 'Category',
  'zh-CN': '类别',
  'zh-TW': '類別',
  ja: 'カテゴリ',
  fr: 'Catégorie',
  es: 'Categoría',
  pt: 'Categoria',
  de: 'Kategorie',
})

/**
 * Gives only the length of the span, as in 7 days. The text does not say that these are the latest
 * days, so its surroundings have to make that clear.
 */
export const usageLastDays = message<{ count: number }>({
  // Both forms are built before plural picks one, so count 7 prepares "7 day" and "7 days". The
  // locale code must match the language of the entry, because plural rules differ between
  // languages.
  en: ({ count }) => plural('en', count, { one: `${count} day`, other: `${count} days` }),
  'zh-CN': ({ count }) => `${count} 天`,
  'zh-TW': ({ count }) => `${count} 天`,
  // Japanese nouns, like the Chinese ones above, do not change with number, so one template covers
  // every count.
  ja: ({ count }) => `${count}日間`,
  // French treats zero as singular where English does not, so a plain test for 1 could not replace
  // the call to plural.
  fr: ({ count }) => plural('fr', count, { one: `${count} jour`, other: `${count} jours` }),
  es: ({ count }) => plural('es', count, { one: `${count} día`, other: `${count} días` }),
  pt: ({ count }) => plural('pt', count, { one: `${count} dia`, other: `${count} dias` }),
  de: ({ count }) => plural('de', count, { one: `${count} Tag`, other: `${count} Tage` }),
})

export const usageAllTime = message({
  en: 'All time',
  'zh-CN': '全部时间',
  'zh-TW': '所有時間',
  ja: '全期間',
  fr: 'Tout',
  es: 'Desde siempre',
  pt: 'Todo o período',
  de: 'Gesamt',
})

/**
 * Kept apart from the all-time label although French says Tout for both. German, for one, needs
 * two words: Gesamt for the time span and Alle for the choice of everything.
 */
export const usageEverything = message({
  en: 'All',
  'zh-CN': '全部',
  'zh-TW': '全部',
  ja: 'すべて',
  fr: 'Tout',
  es: 'Todo',
  pt: 'Tudo',
  de: 'Alle',
})

export const usageTranscription = message({
  en: 'Transcription',
  'zh-CN': '转写',
  'zh-TW': '轉錄',
  ja: '文字起こし',
  fr: 'Transcription',
  es: 'Transcripción',
  pt: 'Transcrição',
  de: 'Transkription',
})

export const usageDictation = message({
  en: 'Dictation',
  'zh-CN': '听写',
  'zh-TW': '聽寫',
  ja: 'ディクテーション',
  fr: 'Dictée',
  es: 'Dictado',
  pt: 'Ditado',
  de: 'Diktat',
})

export const usageMonthlyCredits = message({
  en: 'Monthly credits',
  'zh-CN': '每月额度',
  'zh-TW': '每月額度',
  ja: '毎月のクレジット',
  fr: 'Crédits mensuels',
  es: 'Créditos mensuales',
  pt: 'Créditos mensais',
  de: 'Monatsguthaben',
})

/**
 * Both ends arrive as finished text, so the caller formats them for the locale and puts them in
 * order. "May 1" and "May 7" give "May 1 – May 7" in English.
 */
export const usageDays = message<{ from: string; to: string }>({
  en: ({ from, to }) => `${from} – ${to}`,
  'zh-CN': ({ from, to }) => `${from}至${to}`,
  'zh-TW': ({ from, to }) => `${from}至${to}`,
  // The joining mark belongs to the language: a wave dash in Japanese and 至 in Chinese, both
  // without spaces, and a spaced en dash in the others.
  ja: ({ from, to }) => `${from}〜${to}`,
  fr: ({ from, to }) => `${from} – ${to}`,
  es: ({ from, to }) => `${from} – ${to}`,
  pt: ({ from, to }) => `${from} – ${to}`,
  de: ({ from, to }) => `${from} – ${to}`,
})

export const usageChooseDays = message({
  en: 'Choose days',
  'zh-CN': '选择日期',
  'zh-TW': '選擇日期',
  ja: '日付を選択',
  fr: 'Choisir les jours',
  es: 'Elegir días',
  pt: 'Escolher dias',
  de: 'Tage auswählen',
})

export const usageChooseFirstDay = message({
  en: 'Choose the first day.',
  'zh-CN': '选择第一天。',
  'zh-TW': '選擇第一天。',
  ja: '最初の日を選択してください。',
  fr: 'Choisissez le premier jour.',
  es: 'Elige el primer día.',
  pt: 'Escolha o primeiro dia.',
  de: 'Wähle den ersten Tag.',
})

/**
 * Follows the prompt for the first day. "Now" and its counterparts, such as maintenant and jetzt,
 * make sense only once that day has been picked.
 */
export const usageChooseLastDay = message({
  en: 'Now choose the last day.',
  'zh-CN': '再选择最后一天。',
  'zh-TW': '再選擇最後一天。',
  ja: '次に最後の日を選択してください。',
  fr: 'Choisissez maintenant le dernier jour.',
  es: 'Ahora elige el último día.',
  pt: 'Agora escolha o último dia.',
  de: 'Wähle jetzt den letzten Tag.',
})

/**
 * French, Spanish and Portuguese say date rather than time, so the value under this label should
 * include the day and not just the hour.
 */
export const usageTime = message({
  en: 'Time',
  'zh-CN': '时间',
  'zh-TW': '時間',
  ja: '日時',
  fr: 'Date',
  es: 'Fecha',
  pt: 'Data',
  de: 'Zeit',
})

export const usageFeature = message({
  en: 'Used for',
  'zh-CN': '功能',
  'zh-TW': '功能',
  ja: '機能',
  fr: 'Fonction',
  es: 'Función',
  pt: 'Recurso',
  de: 'Funktion',
})

/**
 * German uses Betrag, an amount, and keeps Guthaben for the monthly credits, so the two labels do
 * not share a word there as they do in English.
 */
export const usageAmount = message({
  en: 'Credits',
  'zh-CN': '额度',
  'zh-TW': '額度',
  ja: 'クレジット',
  fr: 'Crédits',
  es: 'Créditos',
  pt: 'Créditos',
  de: 'Betrag',
})

export const usageSource = message({
  en: 'Source',
  'zh-CN': '来源',
  'zh-TW': '來源',
  ja: '対象',
  fr: 'Origine',
  es: 'Origen',
  pt: 'Origem',
  de: 'Herkunft',
})

/**
 * Repeats the noun of the source label in each language, as in Origine and Sans origine, so the
 * two need to change together.
 */
export const usageNoSource = message({
  en: 'No source',
  'zh-CN': '无来源',
  'zh-TW': '無來源',
  ja: '対象なし',
  fr: 'Sans origine',
  es: 'Sin origen',
  pt: 'Sem origem',
  de: 'Ohne Herkunft',
})

export const usageEmpty = message({
  en: 'Nothing was used in this period.',
  'zh-CN': '此时间范围内没有用量。',
  'zh-TW': '這段時間內沒有用量。',
  ja: 'この期間の使用履歴はありません。',
  fr: 'Rien n’a été utilisé pendant cette période.',
  es: 'No se usó nada en este periodo.',
  pt: 'Nada foi usado neste período.',
  de: 'In diesem Zeitraum wurde nichts genutzt.',
})

export const usagePages = message({
  en: 'Pages',
  'zh-CN': '页面',
  'zh-TW': '頁面',
  ja: 'ページ',
  fr: 'Pages',
  es: 'Páginas',
  pt: 'Páginas',
  de: 'Seiten',
})

/**
 * The number is shown without an offset: 1 reads "Page 1" and 0 would read "Page 0", so a
 * zero-based index must be raised by one before the call.
 */
export const usagePage = message<{ page: number }>({
  en: ({ page }) => `Page ${page}`,
  'zh-CN': ({ page }) => `第 ${page} 页`,
  'zh-TW': ({ page }) => `第 ${page} 頁`,
  ja: ({ page }) => `${page}ページ`,
  fr: ({ page }) => `Page ${page}`,
  es: ({ page }) => `Página ${page}`,
  pt: ({ page }) => `Página ${page}`,
  de: ({ page }) => `Seite ${page}`,
})

export const usagePreviousPage = message({
  en: 'Previous page',
  'zh-CN': '上一页',
  'zh-TW': '上一頁',
  ja: '前のページ',
  fr: 'Page précédente',
  es: 'Página anterior',
  pt: 'Página anterior',
  de: 'Vorherige Seite',
})

export const usageNextPage = message({
  en: 'Next page',
  'zh-CN': '下一页',
  'zh-TW': '下一頁',
  ja: '次のページ',
  fr: 'Page suivante',
  es: 'Página siguiente',
  pt: 'Próxima página',
  de: 'Nächste Seite',
})
