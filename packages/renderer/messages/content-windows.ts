/*
 * Holds the texts for content shown in windows: when it cannot be shown, when it is already open
 * elsewhere, and when a window does not open or respond as asked. The titles carry no full stop
 * and the messages do, so the two kinds are not interchangeable in a layout. None of them takes
 * values, so each is called without arguments.
 */
import { message } from './message'

export const contentFailedTitle = message({
  en: 'This content could not be shown',
  'zh-CN': '无法显示此内容',
  'zh-TW': '無法顯示這個內容',
  ja: 'この内容を表示できませんでした',
  fr: 'Impossible d’afficher ce contenu',
  es: 'No se pudo mostrar este contenido',
  pt: 'Não foi possível mostrar este conteúdo',
  de: 'Dieser Inhalt konnte nicht angezeigt werden',
})

/**
 * Follows contentFailedTitle and refers back to its noun: "ihn" in German stands for "Inhalt",
 * "le" in French for "contenu". A new noun in the title may need another pronoun here. The
 * reassurance covers only what had already been saved, not edits still pending.
 */
export const contentFailedMessage = message({
  en: 'Close it and open it again; what was saved is safe.',
  'zh-CN': '已保存的内容不受影响，关闭后重新打开即可。',
  'zh-TW': '已儲存的內容不受影響，關閉後重新開啟即可。',
  ja: '保存済みの内容は失われていません。閉じてから開き直してください。',
  fr: 'Ce qui a été sauvegardé est conservé : fermez-le, puis rouvrez-le.',
  es: 'Lo guardado se conserva: ciérralo y ábrelo de nuevo.',
  pt: 'O que foi salvo está seguro: feche e abra de novo.',
  de: 'Gespeichertes bleibt erhalten: Schließe ihn und öffne ihn erneut.',
})

export const contentElsewhereTitle = message({
  en: 'Already open in another window',
  'zh-CN': '已在另一个窗口中打开',
  'zh-TW': '已在另一個視窗中開啟',
  ja: '別のウインドウで開いています',
  fr: 'Ouvert dans une autre fenêtre',
  es: 'Abierto en otra ventana',
  pt: 'Aberto em outra janela',
  de: 'In einem anderen Fenster geöffnet',
})

/**
 * Brings forward a window that exists, which suits contentElsewhereTitle; contentOpenInWindow is
 * the label for making a new one.
 */
export const contentShowWindow = message({
  en: 'Show window',
  'zh-CN': '显示窗口',
  'zh-TW': '顯示視窗',
  ja: 'ウインドウを表示',
  fr: 'Afficher la fenêtre',
  es: 'Mostrar ventana',
  pt: 'Mostrar janela',
  de: 'Fenster anzeigen',
})

export const contentWindowOpenFailed = message({
  en: 'The window could not be opened. Try again.',
  'zh-CN': '无法打开窗口，请重试。',
  'zh-TW': '無法開啟視窗，請再試一次。',
  ja: 'ウインドウを開けませんでした。もう一度お試しください。',
  fr: 'La fenêtre n’a pas pu s’ouvrir. Réessayez.',
  es: 'No se pudo abrir la ventana. Inténtalo de nuevo.',
  pt: 'Não foi possível abrir a janela. Tente de novo.',
  de: 'Das Fenster konnte nicht geöffnet werden. Versuche es erneut.',
})

/**
 * Says "this" without naming the content, because the same text serves whatever the main window
 * was asked to show.
 */
export const mainWindowRouteFailed = message({
  en: 'The main window could not show this. Try again.',
  'zh-CN': '主窗口无法显示此内容，请重试。',
  'zh-TW': '主視窗無法顯示這個內容，請再試一次。',
  ja: 'メインウインドウで表示できませんでした。もう一度お試しください。',
  fr: 'La fenêtre principale n’a pas pu l’afficher. Réessayez.',
  es: 'La ventana principal no pudo mostrarlo. Inténtalo de nuevo.',
  pt: 'A janela principal não conseguiu mostrar isso. Tente de novo.',
  de: 'Das Hauptfenster konnte das nicht anzeigen. Versuche es erneut.',
})

export const contentOpenInWindow = message({
  en: 'Open in new window',
  'zh-CN': '在新窗口中打开',
  'zh-TW': '在新視窗中開啟',
  ja: '新しいウインドウで開く',
  fr: 'Ouvrir dans une nouvelle fenêtre',
  es: 'Abrir en una ventana nueva',
  pt: 'Abrir em nova janela',
  de: 'In neuem Fenster öffnen',
})
