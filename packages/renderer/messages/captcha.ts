/*
 * Provides the texts for a slide-the-piece puzzle in eight languages: the instruction, the reason
 * for it and two failures. None takes a value, so each is a plain string per language. The two
 * failures differ in what the user can do next: a wrong position leaves the puzzle open to another
 * try, while too many attempts sends the user back to ask for a new code.
 */
import { message } from './message'

export const captchaTitle = message({
  en: 'Slide the piece into the gap',
  'zh-CN': '把拼图移到缺口处',
  'zh-TW': '把拼圖移到缺口處',
  ja: 'ピースを空いた場所に合わせてください',
  fr: 'Glissez la pièce dans l’espace vide',
  es: 'Desliza la pieza hasta el hueco',
  pt: 'Deslize a peça até o espaço vazio',
  de: 'Schiebe das Teil in die Lücke',
})

/**
 * The Chinese, Japanese and Portuguese texts speak of automated logins, while the English one
 * mentions only bots. Reusing it outside a login would make those translations wrong.
 */
export const captchaDescription = message({
  en: 'This keeps bots out.',
  'zh-CN': '这样可以防止自动程序登录。',
  'zh-TW': '這樣可以防止自動程式登入。',
  ja: '自動プログラムによるログインを防ぐためです。',
  fr: 'Cela tient les robots à l’écart.',
  es: 'Así se evitan los accesos automáticos.',
  pt: 'Isso impede logins automáticos.',
  de: 'So bleiben Bots draußen.',
})

export const captchaWrong = message({
  en: 'The piece does not fit there.',
  'zh-CN': '拼图没有对准缺口。',
  'zh-TW': '拼圖沒有對準缺口。',
  ja: '位置が合っていません。',
  fr: 'La pièce ne va pas ici.',
  es: 'La pieza no encaja ahí.',
  pt: 'A peça não encaixa aí.',
  de: 'Das Teil passt dort nicht.',
})

/**
 * The "code" is the verification code the user asked for, as the Chinese texts spell out, not the
 * puzzle. "Later" matters, because asking again at once is not what the text promises will work.
 */
export const captchaExhausted = message({
  en: 'Too many attempts. Ask for a new code later.',
  'zh-CN': '尝试次数过多，请稍后重新获取验证码。',
  'zh-TW': '嘗試次數過多，請稍後重新取得驗證碼。',
  ja: '試行回数が多すぎます。しばらくしてから、もう一度コードを送信してください。',
  fr: 'Trop de tentatives. Demandez un nouveau code plus tard.',
  es: 'Demasiados intentos. Pide un código nuevo más tarde.',
  pt: 'Tentativas demais. Peça um novo código mais tarde.',
  de: 'Zu viele Versuche. Fordere später einen neuen Code an.',
})
