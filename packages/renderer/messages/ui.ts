/*
 * Supplies short texts that belong to no single feature: buttons, a month and year chooser, the
 * results of copying, a list separator and names for parts of the page. Nearly all are plain
 * strings per language; uiCodeDigit alone uses functions, because its text contains numbers.
 */
import { message } from './message'

export const uiLoading = message({
  en: 'Loading…',
  'zh-CN': '正在加载…',
  'zh-TW': '正在載入…',
  ja: '読み込み中…',
  fr: 'Chargement…',
  es: 'Cargando…',
  pt: 'Carregando…',
  de: 'Wird geladen…',
})

export const uiCancel = message({
  en: 'Cancel',
  'zh-CN': '取消',
  'zh-TW': '取消',
  ja: 'キャンセル',
  fr: 'Annuler',
  es: 'Cancelar',
  pt: 'Cancelar',
  de: 'Abbrechen',
})

/**
 * French has "Annuler" both here and in uiCancel, while the other seven languages use different
 * words. The two therefore have to stay separate constants.
 */
export const uiUndo = message({
  en: 'Undo',
  'zh-CN': '撤销',
  'zh-TW': '復原',
  ja: '元に戻す',
  fr: 'Annuler',
  es: 'Deshacer',
  pt: 'Desfazer',
  de: 'Rückgängig',
})

export const uiClose = message({
  en: 'Close',
  'zh-CN': '关闭',
  'zh-TW': '關閉',
  ja: '閉じる',
  fr: 'Fermer',
  es: 'Cerrar',
  pt: 'Fechar',
  de: 'Schließen',
})

export const uiBack = message({
  en: 'Back',
  'zh-CN': '返回',
  'zh-TW': '返回',
  ja: '戻る',
  fr: 'Retour',
  es: 'Atrás',
  pt: 'Voltar',
  de: 'Zurück',
})

/**
 * Five of the languages, among them German and Spanish, speak of the panel's height, so this text
 * suits only a panel that is resized vertically.
 */
export const uiResizePanel = message({
  en: 'Resize panel',
  'zh-CN': '调整面板高度',
  'zh-TW': '調整面板高度',
  ja: 'パネルの高さを変更',
  fr: 'Redimensionner le panneau',
  es: 'Cambiar la altura del panel',
  pt: 'Redimensionar o painel',
  de: 'Höhe des Bereichs ändern',
})

export const uiRetry = message({
  en: 'Retry',
  'zh-CN': '重试',
  'zh-TW': '重試',
  ja: '再試行',
  fr: 'Réessayer',
  es: 'Reintentar',
  pt: 'Tentar de novo',
  de: 'Erneut versuchen',
})

/** Name of one box of a field for a one-time code. */
export const uiCodeDigit = message<{ position: number; length: number }>({
  // The position is printed as given, so it has to count from one: position 1 and length 6 give
  // "Digit 1 of 6", while a zero-based index would give "Digit 0 of 6".
  en: ({ position, length }) => `Digit ${position} of ${length}`,
  'zh-CN': ({ position, length }) => `第 ${position} 位，共 ${length} 位`,
  'zh-TW': ({ position, length }) => `第 ${position} 位，共 ${length} 位`,
  // Japanese puts the total first, giving "6桁中1桁目" for the first of six. Passing the values by
  // name lets each language choose its own order.
  ja: ({ position, length }) => `${length}桁中${position}桁目`,
  fr: ({ position, length }) => `Chiffre ${position} sur ${length}`,
  es: ({ position, length }) => `Dígito ${position} de ${length}`,
  pt: ({ position, length }) => `Dígito ${position} de ${length}`,
  de: ({ position, length }) => `Ziffer ${position} von ${length}`,
})

export const uiPreviousMonth = message({
  en: 'Previous month',
  'zh-CN': '上个月',
  'zh-TW': '上個月',
  ja: '前の月',
  fr: 'Mois précédent',
  es: 'Mes anterior',
  pt: 'Mês anterior',
  de: 'Vorheriger Monat',
})

export const uiNextMonth = message({
  en: 'Next month',
  'zh-CN': '下个月',
  'zh-TW': '下個月',
  ja: '次の月',
  fr: 'Mois suivant',
  es: 'Mes siguiente',
  pt: 'Próximo mês',
  de: 'Nächster Monat',
})

/**
 * The word for the unit, not the name of a particular month.
 */
export const uiMonth = message({
  en: 'Month',
  'zh-CN': '月份',
  'zh-TW': '月份',
  ja: '月',
  fr: 'Mois',
  es: 'Mes',
  pt: 'Mês',
  de: 'Monat',
})

export const uiYear = message({
  en: 'Year',
  'zh-CN': '年份',
  'zh-TW': '年份',
  ja: '年',
  fr: 'Année',
  es: 'Año',
  pt: 'Ano',
  de: 'Jahr',
})

export const uiCopied = message({
  en: 'Copied',
  'zh-CN': '已复制',
  'zh-TW': '已複製',
  ja: 'コピーしました',
  fr: 'Copié',
  es: 'Copiado',
  pt: 'Copiado',
  de: 'Kopiert',
})

/**
 * Unlike uiCopyFailed it does not suggest trying again, since a second attempt would find nothing
 * to copy either.
 */
export const uiNothingToCopy = message({
  en: 'Nothing to copy',
  'zh-CN': '没有可复制的内容',
  'zh-TW': '沒有可複製的內容',
  ja: 'コピーする内容がありません',
  fr: 'Rien à copier',
  es: 'No hay nada que copiar',
  pt: 'Não há nada para copiar',
  de: 'Nichts zu kopieren',
})

/**
 * For a copy that was attempted and did not succeed, which is why it asks for another try.
 */
export const uiCopyFailed = message({
  en: 'The text was not copied. Try again.',
  'zh-CN': '文字没有复制成功，请重试。',
  'zh-TW': '文字沒有複製成功，請再試一次。',
  ja: 'テキストをコピーできませんでした。もう一度お試しください。',
  fr: 'Le texte n’a pas été copié. Réessayez.',
  es: 'No se copió el texto. Inténtalo de nuevo.',
  pt: 'O texto não foi copiado. Tente de novo.',
  de: 'Der Text wurde nicht kopiert. Versuche es erneut.',
})

/** Between the names of a list that stands in a text. */
export const uiListSeparator = message({
  en: ', ',
  'zh-CN': '、',
  'zh-TW': '、',
  ja: '、',
  fr: ', ',
  es: ', ',
  pt: ', ',
  de: ', ',
})

/** The region in which short notices about the page appear. */
export const uiNotices = message({
  en: 'Notices',
  'zh-CN': '提示',
  'zh-TW': '提示',
  ja: 'お知らせ',
  fr: 'Avis',
  es: 'Avisos',
  pt: 'Avisos',
  de: 'Hinweise',
})
