/*
 * Supplies the texts shown when signing in through a provider fails, is already under way in
 * another window, or is stopped by the browser's pop-up blocker. The two failure texts are
 * functions that put the provider's name into the sentence, and the other two are fixed strings. A
 * caller that has an explanation to show takes the failure text with a reason; the one without a
 * reason tells the user what to do next instead.
 */
import { message } from './message'

/**
 * The name goes into the sentence exactly as given, so pass the form a user should read, in its
 * proper capitals, and not an internal key.
 */
interface Provider {
  readonly provider: string
}

export const providerFailed = message<Provider>({
  en: ({ provider }) => `${provider} sign-in failed. Please try again or contact support.`,
  'zh-CN': ({ provider }) => `${provider} 登录失败。请重试，或联系客服。`,
  'zh-TW': ({ provider }) => `${provider} 登入失敗。請再試一次，或聯絡客服。`,
  ja: ({ provider }) => `${provider}でのログインに失敗しました。もう一度試すか、サポートにお問い合わせください。`,
  fr: ({ provider }) => `La connexion avec ${provider} a échoué. Réessayez ou contactez l’assistance.`,
  es: ({ provider }) => `No se pudo iniciar sesión con ${provider}. Inténtalo de nuevo o contacta con soporte.`,
  pt: ({ provider }) => `Não foi possível entrar com ${provider}. Tente de novo ou fale com o suporte.`,
  de: ({ provider }) =>
    `Die Anmeldung mit ${provider} ist fehlgeschlagen. Versuche es noch einmal oder wende dich an den Support.`,
})

/**
 * The reason follows the colon unchanged and nothing is added after it. The caller therefore
 * supplies it in the user's language and with its own closing mark: "ABC" and "Access denied."
 * give "ABC sign-in failed: Access denied."
 */
export const providerFailedBecause = message<Provider & { readonly reason: string }>({
  en: ({ provider, reason }) => `${provider} sign-in failed: ${reason}`,
  'zh-CN': ({ provider, reason }) => `${provider} 登录失败：${reason}`,
  'zh-TW': ({ provider, reason }) => `${provider} 登入失敗：${reason}`,
  // The full-width colon brings its own spacing, so no space stands before the reason here or in
  // Chinese.
  ja: ({ provider, reason }) => `${provider}でのログインに失敗しました：${reason}`,
  fr: ({ provider, reason }) => `La connexion avec ${provider} a échoué : ${reason}`,
  es: ({ provider, reason }) => `No se pudo iniciar sesión con ${provider}: ${reason}`,
  pt: ({ provider, reason }) => `Não foi possível entrar com ${provider}: ${reason}`,
  de: ({ provider, reason }) => `Die Anmeldung mit ${provider} ist fehlgeschlagen: ${reason}`,
})

export const providerInProgress = message({
  en: 'Another sign-in window is still open. Finish there, or close it first.',
  'zh-CN': '还有一个登录窗口开着。请先在那里完成，或把它关闭。',
  'zh-TW': '還有一個登入視窗開著。請先在那裡完成，或把它關閉。',
  ja: '別のログインウインドウが開いています。そちらで続けるか、先に閉じてください。',
  fr: 'Une autre fenêtre de connexion est encore ouverte. Terminez-y, ou fermez-la d’abord.',
  es: 'Hay otra ventana de inicio de sesión abierta. Termina ahí o ciérrala primero.',
  pt: 'Outra janela de login ainda está aberta. Conclua nela ou feche-a primeiro.',
  de: 'Ein anderes Anmeldefenster ist noch offen. Mach dort weiter oder schließe es zuerst.',
})

/**
 * Offers a code as the second way out, so it fits only where signing in with a code is possible.
 */
export const providerPopupBlocked = message({
  en: 'The browser blocked the sign-in window. Allow pop-ups on this page and try again, or sign in with a code.',
  'zh-CN': '浏览器拦截了登录窗口。请允许此页面弹出窗口后重试，或用验证码登录。',
  'zh-TW': '瀏覽器封鎖了登入視窗。請允許此頁面的彈出式視窗後再試一次，或用驗證碼登入。',
  ja: 'ブラウザがログインウインドウをブロックしました。このページのポップアップを許可してもう一度試すか、コードでログインしてください。',
  fr: 'Le navigateur a bloqué la fenêtre de connexion. Autorisez les fenêtres contextuelles sur cette page et réessayez, ou connectez-vous avec un code.',
  es: 'El navegador bloqueó la ventana de inicio de sesión. Permite las ventanas emergentes en esta página e inténtalo de nuevo, o entra con un código.',
  pt: 'O navegador bloqueou a janela de login. Permita pop-ups nesta página e tente de novo, ou entre com um código.',
  de: 'Der Browser hat das Anmeldefenster blockiert. Erlaube Pop-ups auf dieser Seite und versuche es noch einmal, oder melde dich mit einem Code an.',
})
