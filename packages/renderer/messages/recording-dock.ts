/*
 * Pairs the label for adding a marker with the confirmation that one was added; show `dockMarked`
 * only after the marker exists.
 */
import { message } from './message'

export const dockMark = message({
  en: 'Add marker',
  'zh-CN': '添加标记',
  'zh-TW': '新增標記',
  ja: 'マーカーを追加',
  fr: 'Ajouter un repère',
  es: 'Añadir marcador',
  pt: 'Adicionar marcador',
  de: 'Markierung setzen',
})

export const dockMarked = message({
  en: 'Marker added',
  'zh-CN': '已添加标记',
  'zh-TW': '已新增標記',
  ja: 'マーカーを追加しました',
  fr: 'Repère ajouté',
  es: 'Marcador añadido',
  pt: 'Marcador adicionado',
  de: 'Markierung gesetzt',
})
