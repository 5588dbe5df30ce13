import type { AppLocale } from '../identity/app-locale'

/** Japanese writes "2分", and simplified Chinese "2 分钟". `Intl` has it the other way round. */
export function spaceUnits(text: string, locale: AppLocale): string {
  if (locale === 'ja') return text.replace(/\s/g, '')
  return locale === 'zh-CN' ? text.replace(/(\d)(?=\p{Script=Han})/gu, '$1 ') : text
}
