/*
 * Holds the wording of the landing page for each app locale. The texts work as pairs of heading
 * and detail, and the page moves from the first pair to one of the other two. Since the table is a
 * `Record` over `AppLocale`, a new locale does not compile until its texts are added.
 */
import type { AppLocale } from '#shared/identity/app-locale'

interface LandingTexts {
  /**
   * Shown while the token is being submitted. This text and `wait` are put into the HTML as they
   * are, so a `<` or `&` in them would be read as markup.
   */
  readonly finishing: string
  readonly wait: string
  /**
   * Shown with `goOn` once the submission was accepted. The script sets it as `textContent`, so
   * markup would appear literally.
   */
  readonly done: string
  readonly goOn: string
  /**
   * Shown with `retry`, also when the address held no token and nothing was submitted.
   */
  readonly failed: string
  readonly retry: string
}

export const LANDING_TEXTS: Record<AppLocale, LandingTexts> = {
  'zh-CN': {
    finishing: '正在完成登录',
    wait: '请稍候',
    done: '登录已完成',
    goOn: '请返回 tessaLoom 继续',
    failed: '登录未完成',
    retry: '请返回 tessaLoom 重试',
  },
  'zh-TW': {
    finishing: '正在完成登入',
    wait: '請稍候',
    done: '登入已完成',
    goOn: '請返回織言繼續',
    failed: '登入未完成',
    retry: '請返回織言重試',
  },
  en: {
    finishing: 'Signing you in…',
    wait: 'This takes a moment.',
    done: 'You are signed in',
    goOn: 'Go back to tessaLoom.',
    failed: 'You are not signed in yet',
    retry: 'Go back to tessaLoom and try again.',
  },
  de: {
    finishing: 'Du wirst angemeldet…',
    wait: 'Das dauert einen Moment.',
    done: 'Du bist angemeldet',
    goOn: 'Weiter geht es in tessaLoom.',
    failed: 'Du bist noch nicht angemeldet',
    retry: 'Versuche es in tessaLoom noch einmal.',
  },
  es: {
    finishing: 'Iniciando sesión…',
    wait: 'Tardará un momento.',
    done: 'Sesión iniciada',
    goOn: 'Vuelve a tessaLoom.',
    failed: 'Aún no has iniciado sesión',
    retry: 'Vuelve a tessaLoom e inténtalo de nuevo.',
  },
  fr: {
    finishing: 'Connexion en cours…',
    wait: 'Cela prend un instant.',
    done: 'Connexion réussie',
    goOn: 'Retournez dans tessaLoom.',
    failed: 'La connexion n’a pas abouti',
    retry: 'Retournez dans tessaLoom et réessayez.',
  },
  ja: {
    finishing: 'ログインしています…',
    wait: '少しお待ちください。',
    done: 'ログインしました',
    goOn: 'tessaLoomに戻って続けてください。',
    failed: 'ログインが完了していません',
    retry: 'tessaLoomに戻って、もう一度お試しください。',
  },
  pt: {
    finishing: 'Entrando…',
    wait: 'Isso leva um instante.',
    done: 'Você entrou',
    goOn: 'Volte ao tessaLoom.',
    failed: 'Você ainda não entrou',
    retry: 'Volte ao tessaLoom e tente de novo.',
  },
}
