/*
 * Looks up what an app language is called, in English and in the language itself, from a fixed
 * table.
 */
import type { AppLocale } from '#shared/identity/app-locale'

export interface LocaleLabel {
  /** In English. */
  readonly name: string
  /** In the language itself. */
  readonly nativeName: string
}

/**
 * Record over AppLocale makes the type checker demand an entry for each locale, so getLocaleLabel
 * needs no fallback.
 */
const LOCALE_LABELS: Readonly<Record<AppLocale, LocaleLabel>> = {
  en: { name: 'English', nativeName: 'English' },
  'zh-CN': { name: 'Simplified Chinese', nativeName: '简体中文' },
  'zh-TW': { name: 'Traditional Chinese', nativeName: '繁體中文' },
  ja: { name: 'Japanese', nativeName: '日本語' },
  fr: { name: 'French', nativeName: 'Français' },
  es: { name: 'Spanish', nativeName: 'Español' },
  pt: { name: 'Portuguese', nativeName: 'Português' },
  de: { name: 'German', nativeName: 'Deutsch' },
}

export function getLocaleLabel(locale: AppLocale): LocaleLabel {
  return LOCALE_LABELS[locale]
}
