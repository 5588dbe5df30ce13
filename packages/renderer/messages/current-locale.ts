import type { AppLocale } from '#shared/identity/app-locale'

let currentLocale: AppLocale = 'en'

/** The page's current language; every message reads it when called. */
export function getCurrentLocale(): AppLocale {
  return currentLocale
}

/** Only the page's locale provider calls this, before it draws the page again. */
export function setCurrentLocale(locale: AppLocale): void {
  currentLocale = locale
}
