import { message } from './message'

export const accountSignOut = message({
  en: 'Sign out',
  'zh-CN': '退出登录',
  'zh-TW': '登出',
  ja: 'ログアウト',
  fr: 'Se déconnecter',
  es: 'Cerrar sesión',
  pt: 'Sair da conta',
  de: 'Abmelden',
})

export const accountSignOutFailed = message({
  en: 'Signing out failed. Try again.',
  'zh-CN': '没能退出登录，请重试。',
  'zh-TW': '無法登出，請再試一次。',
  ja: 'ログアウトできませんでした。もう一度お試しください。',
  fr: 'La déconnexion a échoué. Réessayez.',
  es: 'No se pudo cerrar la sesión. Inténtalo de nuevo.',
  pt: 'Não foi possível sair da conta. Tente de novo.',
  de: 'Die Abmeldung hat nicht geklappt. Versuche es erneut.',
})
