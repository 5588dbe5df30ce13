import { message } from './message'

export const announcementConfirm = message({
  en: 'Got it',
  'zh-CN': '知道了',
  'zh-TW': '知道了',
  ja: 'わかりました',
  fr: 'Compris',
  es: 'Entendido',
  pt: 'Entendi',
  de: 'Verstanden',
})
