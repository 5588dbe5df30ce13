/*
 * Supplies the texts of a search palette: its placeholder, group headings and the two messages for
 * a search that found nothing or did not finish. Words shared with other screens are re-exported
 * from `common-words` under palette names, so editing such a word there changes it for each of its
 * users.
 */
import { message } from './message'

export {
  commonFolders as paletteFolders,
  commonOpen as paletteHintOpen,
  commonSelect as paletteHintSelect,
} from './common-words'

/**
 * Lists four kinds of result in the same order in each language. Adding or dropping a searchable
 * kind means changing all eight strings.
 */
export const palettePlaceholder = message({
  en: 'Search notes, chats, folders and pages',
  'zh-CN': '搜索笔记、对话、文件夹和页面',
  'zh-TW': '搜尋筆記、對話、資料夾和頁面',
  ja: 'ノート、チャット、フォルダ、ページを検索',
  fr: 'Rechercher des notes, discussions, dossiers et pages',
  es: 'Buscar notas, chats, carpetas y páginas',
  pt: 'Buscar notas, conversas, pastas e páginas',
  de: 'Notizen, Chats, Ordner und Seiten suchen',
})

export const paletteGoTo = message({
  en: 'Go to',
  'zh-CN': '前往',
  'zh-TW': '前往',
  ja: '移動',
  fr: 'Aller à',
  es: 'Ir a',
  pt: 'Ir para',
  de: 'Gehe zu',
})

export const paletteRecentNotes = message({
  en: 'Recent notes',
  'zh-CN': '最近的笔记',
  'zh-TW': '最近的筆記',
  ja: '最近のノート',
  fr: 'Notes récentes',
  es: 'Notas recientes',
  pt: 'Notas recentes',
  de: 'Letzte Notizen',
})

export const paletteMoreNotes = message({
  en: 'More notes',
  'zh-CN': '更多笔记',
  'zh-TW': '更多筆記',
  ja: 'ほかのノート',
  fr: 'Autres notes',
  es: 'Más notas',
  pt: 'Mais notas',
  de: 'Weitere Notizen',
})

/**
 * Claims that nothing matches, so it fits only a search that ran to its end; `paletteSearchFailed`
 * covers an incomplete one, where matches may exist but be absent.
 */
export const paletteNoResults = message({
  en: 'Nothing matches. Try other words.',
  'zh-CN': '没有匹配的内容，换个词试试。',
  'zh-TW': '沒有符合的內容，換個詞試試。',
  ja: '一致するものがありません。別の言葉をお試しください。',
  fr: 'Aucun résultat. Essayez d’autres mots.',
  es: 'No hay resultados. Prueba con otras palabras.',
  pt: 'Nenhum resultado. Tente outras palavras.',
  de: 'Keine Treffer. Versuche es mit anderen Wörtern.',
})

export const paletteSearchFailed = message({
  en: 'The search did not finish, so results may be missing.',
  'zh-CN': '搜索没有完成，结果可能不全。',
  'zh-TW': '搜尋沒有完成，結果可能不完整。',
  ja: '検索が完了しなかったため、結果が不足している可能性があります。',
  fr: 'La recherche n’a pas abouti. Des résultats peuvent manquer.',
  es: 'La búsqueda no terminó. Pueden faltar resultados.',
  pt: 'A busca não terminou. Podem faltar resultados.',
  de: 'Die Suche wurde nicht abgeschlossen. Es können Treffer fehlen.',
})
