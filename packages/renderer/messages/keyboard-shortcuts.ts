import { message } from './message'

export const shortcutsTitle = message({
  en: 'Keyboard shortcuts',
  'zh-CN': '快捷键',
  'zh-TW': '快速鍵',
  ja: 'キーボードショートカット',
  fr: 'Raccourcis clavier',
  es: 'Atajos de teclado',
  pt: 'Atalhos de teclado',
  de: 'Tastenkürzel',
})

export const shortcutsCloseLead = message({
  en: 'Press',
  'zh-CN': '按',
  'zh-TW': '按',
  ja: 'この一覧は',
  fr: 'Appuyez sur',
  es: 'Pulsa',
  pt: 'Pressione',
  de: 'Drücke',
})

export const shortcutsCloseTail = message({
  en: 'to close this list.',
  'zh-CN': '关闭此列表。',
  'zh-TW': '關閉此列表。',
  ja: 'で閉じます。',
  fr: 'pour fermer cette liste.',
  es: 'para cerrar esta lista.',
  pt: 'para fechar esta lista.',
  de: 'zum Schließen dieser Liste.',
})

export const shortcutsGeneral = message({
  en: 'General',
  'zh-CN': '通用',
  'zh-TW': '一般',
  ja: '一般',
  fr: 'Général',
  es: 'General',
  pt: 'Geral',
  de: 'Allgemein',
})

export const shortcutsNavigation = message({
  en: 'Navigation',
  'zh-CN': '导航',
  'zh-TW': '導覽',
  ja: 'ナビゲーション',
  fr: 'Navigation',
  es: 'Navegación',
  pt: 'Navegação',
  de: 'Navigation',
})

export const shortcutsWriting = message({
  en: 'In a memo',
  'zh-CN': '在随记中',
  'zh-TW': '在隨記中',
  ja: 'メモの編集',
  fr: 'Dans un mémo',
  es: 'En un apunte',
  pt: 'Em uma anotação',
  de: 'In einem Memo',
})

export const shortcutBold = message({
  en: 'Bold',
  'zh-CN': '加粗',
  'zh-TW': '粗體',
  ja: '太字',
  fr: 'Gras',
  es: 'Negrita',
  pt: 'Negrito',
  de: 'Fett',
})

export const shortcutItalic = message({
  en: 'Italic',
  'zh-CN': '斜体',
  'zh-TW': '斜體',
  ja: '斜体',
  fr: 'Italique',
  es: 'Cursiva',
  pt: 'Itálico',
  de: 'Kursiv',
})

export const shortcutUndo = message({
  en: 'Undo',
  'zh-CN': '撤销',
  'zh-TW': '復原',
  ja: '元に戻す',
  fr: 'Annuler',
  es: 'Deshacer',
  pt: 'Desfazer',
  de: 'Rückgängig',
})

export const shortcutRedo = message({
  en: 'Redo',
  'zh-CN': '重做',
  'zh-TW': '重做',
  ja: 'やり直す',
  fr: 'Rétablir',
  es: 'Rehacer',
  pt: 'Refazer',
  de: 'Wiederholen',
})
