import { type AppTheme, isAppTheme } from '#shared/identity/app-theme'
import { createExternalStore } from '../browser/external-store'
import { readLocalPreference, writeLocalPreference } from '../browser/local-preference'

const STORAGE_KEY = 'theme'

/** The theme that the user chose; `system` follows the machine. Shared by all windows. */
export const appThemeStore = createExternalStore<AppTheme>(readStoredTheme())

export function setAppTheme(theme: AppTheme): void {
  writeLocalPreference(STORAGE_KEY, theme)
  appThemeStore.set(theme)
}

/** Keeps the page in the chosen theme. The page file has already applied it once, before the first paint. */
export function startAppTheme(): void {
  const systemDark = matchMedia('(prefers-color-scheme: dark)')
  const apply = () => {
    const theme = appThemeStore.get()
    const isDark = theme === 'dark' || (theme === 'system' && systemDark.matches)
    document.documentElement.classList.toggle('dark', isDark)
    document.documentElement.classList.toggle('light', !isDark)
  }
  appThemeStore.subscribe(apply)
  systemDark.addEventListener('change', apply)
  window.addEventListener('storage', ({ key }) => {
    if (key === STORAGE_KEY || key === null) appThemeStore.set(readStoredTheme())
  })
}

function readStoredTheme(): AppTheme {
  const stored = readLocalPreference(STORAGE_KEY)
  return isAppTheme(stored) ? stored : 'system'
}
