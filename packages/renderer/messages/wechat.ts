import { message } from './message'

export const weChatTitle = message({
  en: 'Scan with WeChat',
  'zh-CN': '微信扫码登录',
  'zh-TW': '微信掃碼登入',
  ja: 'WeChatで読み取る',
  fr: 'Scannez avec WeChat',
  es: 'Escanea con WeChat',
  pt: 'Escaneie com o WeChat',
  de: 'Mit WeChat scannen',
})

// In Chinese the service has a name of its own.
export const weChatContinue = message({
  en: 'Continue with WeChat',
  'zh-CN': '使用微信继续',
  'zh-TW': '使用微信繼續',
  ja: 'WeChatで続ける',
  fr: 'Continuer avec WeChat',
  es: 'Continuar con WeChat',
  pt: 'Continuar com o WeChat',
  de: 'Weiter mit WeChat',
})

export const weChatSigningIn = message({
  en: 'Signing in with WeChat...',
  'zh-CN': '正在使用微信登录…',
  'zh-TW': '正在使用微信登入…',
  ja: 'WeChatでログイン中…',
  fr: 'Connexion avec WeChat…',
  es: 'Iniciando sesión con WeChat…',
  pt: 'Entrando com o WeChat…',
  de: 'Anmeldung mit WeChat läuft…',
})

export const weChatFailed = message({
  en: 'WeChat sign-in failed',
  'zh-CN': '微信登录失败',
  'zh-TW': '微信登入失敗',
  ja: 'WeChatでログインできませんでした',
  fr: 'La connexion avec WeChat a échoué',
  es: 'No se pudo iniciar sesión con WeChat',
  pt: 'Não foi possível entrar com o WeChat',
  de: 'Die Anmeldung mit WeChat hat nicht geklappt',
})

export const weChatReturn = message({
  en: 'Return to sign in',
  'zh-CN': '返回登录',
  'zh-TW': '返回登入',
  ja: 'ログイン画面に戻る',
  fr: 'Revenir à la connexion',
  es: 'Volver al inicio de sesión',
  pt: 'Voltar ao login',
  de: 'Zurück zur Anmeldung',
})
