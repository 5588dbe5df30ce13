/** The languages that the application speaks, in the order of its pickers. */
export const APP_LOCALES = ['en', 'zh-CN', 'zh-TW', 'ja', 'fr', 'es', 'pt', 'de'] as const

export type AppLocale = (typeof APP_LOCALES)[number]

export function isAppLocale(value: unknown): value is AppLocale {
  return APP_LOCALES.includes(value as AppLocale)
}

/** What the core tells every window about the current language. */
export interface AppLocaleSnapshot {
  readonly locale: AppLocale
  /** The application's name in that language. */
  readonly displayName: string
  /** Its name when it was launched; it stays while the application runs. */
  readonly launchDisplayName: string
}
