/*
 * Provides the wording of a keyboard shortcut list in eight languages: its title, a closing
 * instruction, three group headings and the names of the actions. The closing instruction is split
 * in two so that a key can stand between the halves. Bold and italic come from the shared common
 * words under local names, so a change there shows up here too.
 */
import { message } from './message'

export { commonBold as shortcutBold, commonItalic as shortcutItalic } from './common-words'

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

/**
 * First half of the closing instruction; the key follows, then shortcutsCloseTail. With Esc the
 * English reads "Press Esc to close this list." The halves carry no spaces at the joins, so
 * whatever puts them together must supply the spacing. Translate both halves together: Japanese
 * already names the list here and leaves the verb to the tail.
 */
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

/**
 * Second half, ending the sentence with its full stop. On its own the Japanese part is only a
 * particle and a verb.
 */
export const shortcutsCloseTail = message({
  en: 'to close this list.',
  'zh-CN': '关闭此列表。',
  'zh-TW': '關閉此清單。',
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

export const shortcutNextColumn = message({
  en: 'Next column',
  'zh-CN': '下一栏',
  'zh-TW': '下一欄',
  ja: '次の列',
  fr: 'Colonne suivante',
  es: 'Columna siguiente',
  pt: 'Próxima coluna',
  de: 'Nächste Spalte',
})

export const shortcutInList = message({
  en: 'Move through a list',
  'zh-CN': '在列表中移动',
  'zh-TW': '在清單中移動',
  ja: 'リスト内を移動',
  fr: 'Parcourir une liste',
  es: 'Recorrer una lista',
  pt: 'Percorrer uma lista',
  de: 'Durch eine Liste gehen',
})

export const shortcutToolbar = message({
  en: 'Formatting toolbar',
  'zh-CN': '格式工具栏',
  'zh-TW': '格式工具列',
  ja: '書式ツールバー',
  fr: 'Barre de mise en forme',
  es: 'Barra de formato',
  pt: 'Barra de formatação',
  de: 'Formatleiste',
})

export const shortcutFinish = message({
  en: 'Finish the memo',
  'zh-CN': '完成随记',
  'zh-TW': '完成隨記',
  ja: 'メモの編集を終了',
  fr: 'Terminer le mémo',
  es: 'Terminar el apunte',
  pt: 'Concluir a anotação',
  de: 'Memo abschließen',
})

/**
 * One label for both directions, as the Chinese texts spell out with "rewind or fast-forward". The
 * 5 is written into the strings, so changing the length of the skip means editing eight
 * translations.
 */
export const shortcutSkip = message({
  en: 'Skip 5 seconds',
  'zh-CN': '快退或快进 5 秒',
  'zh-TW': '倒轉或快轉 5 秒',
  ja: '5秒移動',
  fr: 'Sauter 5 secondes',
  es: 'Saltar 5 segundos',
  pt: 'Pular 5 segundos',
  de: '5 Sekunden springen',
})
