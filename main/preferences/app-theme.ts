/*
 * Keeps the chosen theme in a small JSON file: reading treats an unrecognised stored value as no
 * choice, and writing logs a failure instead of throwing it.
 */
import { readJsonFile, replaceFileSync } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'
import { type AppTheme, isAppTheme } from '#shared/identity/app-theme'

export function readPersistedTheme(path: string): AppTheme | null {
  const { theme } = readJsonFile(path)
  return isAppTheme(theme) ? theme : null
}

export function writePersistedTheme(path: string, theme: AppTheme, log: MainLogger): void {
  try {
    replaceFileSync(path, JSON.stringify({ theme }))
  } catch (error) {
    log.warn('theme-store', 'Failed to persist app theme', { error: String(error) })
  }
}
