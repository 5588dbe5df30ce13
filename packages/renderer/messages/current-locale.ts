import type { AppLocale } from '#shared/identity/app-locale'

let currentLocale: AppLocale = 'en'

/** The language that the page speaks now; every message asks for it when it is called. */
export function getCurrentLocale(): AppLocale {
  return currentLocale
}

/** Only the page's locale provider calls this, before it draws the page anew. */
export function setCurrentLocale(locale: AppLocale): void {
  currentLocale = locale
}
