import { message } from './message'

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
