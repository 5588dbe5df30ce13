import type { AppLocale } from '../identity/app-locale'

const LANGUAGES: Readonly<Record<AppLocale, string>> = {
  en: 'eng',
  'zh-CN': 'zho',
  'zh-TW': 'zho',
  ja: 'jpn',
  fr: 'fra',
  es: 'spa',
  pt: 'por',
  de: 'deu',
}

/** The language that dictation expects: the one that the user has chosen, or else the application's. */
export function resolveDictationLanguage(chosen: string, locale: AppLocale): string {
  return chosen || LANGUAGES[locale]
}
