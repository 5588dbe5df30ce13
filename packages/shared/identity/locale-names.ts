import { type AppLocale, isAppLocale } from './app-locale'
import { FLAVORS } from './flavors'

export const SIMPLIFIED_CHINESE_DISPLAY_NAME = '织言'
export const TRADITIONAL_CHINESE_DISPLAY_NAME = '織言'

const toTag = (locale: string) => locale.trim().replaceAll('_', '-')
const isChinese = (tag: string) => tag.toLowerCase().startsWith('zh')

function isTraditionalChinese(tag: string): boolean {
  try {
    return new Intl.Locale(tag).maximize().script === 'Hant'
  } catch {
    return false
  }
}

/** The application's language for a system's language tag. */
export function normalizeAppLocale(locale: string): AppLocale {
  const tag = toTag(locale)
  if (isChinese(tag)) return isTraditionalChinese(tag) ? 'zh-TW' : 'zh-CN'
  const language = tag.split('-')[0]?.toLowerCase()
  return isAppLocale(language) ? language : 'en'
}

/** The backend names Chinese by its script, every other language as it comes. */
export function toServerLanguageTag(tag: string): string {
  if (!isChinese(tag)) return tag
  return isTraditionalChinese(tag) ? 'zh-Hant' : 'zh-Hans'
}

/** The product has its own name in Chinese; the flavor suffix follows it. */
export function resolveLocaleDisplayName(locale: string, flavorDisplayName: string): string {
  const tag = toTag(locale)
  if (!isChinese(tag)) return flavorDisplayName
  const base = FLAVORS.stable.displayName
  const suffix = flavorDisplayName.startsWith(base) ? flavorDisplayName.slice(base.length) : ''
  return (isTraditionalChinese(tag) ? TRADITIONAL_CHINESE_DISPLAY_NAME : SIMPLIFIED_CHINESE_DISPLAY_NAME) + suffix
}
