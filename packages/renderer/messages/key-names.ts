/*
 * Gives keyboard key names as readers of eight languages know them, so that shortcuts match the
 * keys in front of them; German, for one, has "Strg" for Ctrl.
 */
import { message } from './message'

/** As printed on a PC's keyboard. */
export const keyControl = message({
  en: 'Ctrl',
  'zh-CN': 'Ctrl',
  'zh-TW': 'Ctrl',
  ja: 'Ctrl',
  fr: 'Ctrl',
  es: 'Ctrl',
  pt: 'Ctrl',
  de: 'Strg',
})

/**
 * A complete name per language, since the side goes before the key in English and after it in
 * German: "Right Ctrl", "Strg rechts".
 */
export const keyRightControl = message({
  en: 'Right Ctrl',
  'zh-CN': '右 Ctrl',
  'zh-TW': '右 Ctrl',
  ja: '右Ctrl',
  fr: 'Ctrl droite',
  es: 'Ctrl derecha',
  pt: 'Ctrl direita',
  de: 'Strg rechts',
})

export const keySpace = message({
  en: 'Space',
  'zh-CN': '空格',
  'zh-TW': '空白鍵',
  ja: 'スペース',
  fr: 'Espace',
  es: 'Espacio',
  pt: 'Espaço',
  de: 'Leertaste',
})
