/*
 * Holds the application's language in memory, seeded from the stored choice or else from the
 * system. A change updates memory first, then tries to store it and to tell the system, then
 * notifies the listeners with one shared snapshot. The file helpers at the end are separate from
 * the store, which reaches storage through its options.
 */
import { readJsonFile, replaceFileSync } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'
import { type AppLocale, type AppLocaleSnapshot, isAppLocale } from '#shared/identity/app-locale'
import { normalizeAppLocale, resolveLocaleDisplayName } from '#shared/identity/locale-names'

export interface AppLocaleOptions {
  readonly flavorDisplayName: string
  readonly log: MainLogger
  readPersisted(): AppLocale | null
  writePersisted(locale: AppLocale): void
  readSystemLocale(): string
  writeSystemLanguageOverride(locale: AppLocale): void
}

export interface AppLocaleStore {
  getSnapshot(): AppLocaleSnapshot
  set(locale: AppLocale): AppLocaleSnapshot
  subscribe(listener: (snapshot: AppLocaleSnapshot) => void): void
}

export function createAppLocale(options: AppLocaleOptions): AppLocaleStore {
  const listeners: ((snapshot: AppLocaleSnapshot) => void)[] = []
  let current = options.readPersisted() ?? normalizeAppLocale(options.readSystemLocale())
  // Worked out once, so it keeps the name the application started with while displayName follows
  // later changes.
  const launchDisplayName = resolveLocaleDisplayName(current, options.flavorDisplayName)

  const getSnapshot = (): AppLocaleSnapshot => ({
    locale: current,
    displayName: resolveLocaleDisplayName(current, options.flavorDisplayName),
    launchDisplayName,
  })

  // Each side effect gets its own guard, so a failed write to disk neither skips the system
  // language nor keeps listeners from hearing of the change.
  function attempt(task: string, run: () => void): void {
    try {
      run()
    } catch (error) {
      options.log.warn('app-locale', `Failed to ${task}`, { error: String(error) })
    }
  }

  function set(locale: AppLocale): AppLocaleSnapshot {
    // Choosing the current language again writes nothing and notifies nobody.
    if (locale === current) return getSnapshot()
    // This must precede getSnapshot, which reads the variable; otherwise listeners would receive
    // the old language.
    current = locale
    const snapshot = getSnapshot()
    attempt('persist app locale', () => options.writePersisted(locale))
    attempt('write per-app language', () => options.writeSystemLanguageOverride(locale))
    for (const listener of listeners) listener(snapshot)
    return snapshot
  }

  return { getSnapshot, set, subscribe: (listener) => void listeners.push(listener) }
}

export function readPersistedLocale(path: string): AppLocale | null {
  const { locale } = readJsonFile(path)
  return isAppLocale(locale) ? locale : null
}

export function writePersistedLocale(path: string, locale: AppLocale, log: MainLogger): void {
  try {
    replaceFileSync(path, JSON.stringify({ locale }))
  } catch (error) {
    log.warn('locale-store', 'Failed to persist app locale', { error: String(error) })
  }
}
