import { systemPreferences } from 'electron'
import type { HostPlatform } from '#main/lib/host-platform'
import type { MainLogger } from '#main/lib/logger'
import type { AppLocale } from '#shared/identity/app-locale'

/** Tells macOS to draw this application's own menus and dialogs in the chosen language from the next launch on. */
export function writeSystemLanguage(platform: HostPlatform, locale: AppLocale, log: MainLogger): void {
  if (platform.nativeOs !== 'mac' || !platform.isPackaged) return
  try {
    systemPreferences.setUserDefault('AppleLanguages', 'array', [locale] as never)
  } catch (error) {
    log.warn('desktop', 'Failed to write per-app language', { error: String(error) })
  }
}
