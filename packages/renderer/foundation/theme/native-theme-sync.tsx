import { useEffect } from 'react'
import { useStore } from '../browser/use-store'
import { getPlatform } from '../platform/platform'
import { appThemeStore } from './app-theme-store'

/** Hands the chosen theme to the core, for the windows' own frames and materials. */
export function NativeThemeSync() {
  const theme = useStore(appThemeStore)

  useEffect(() => {
    // The page itself is already in its theme, and the core has the next choice again.
    getPlatform()
      .system.setNativeTheme(theme)
      .catch(() => {})
  }, [theme])

  useEffect(() => {
    writeThemeColour()
    if (theme !== 'system') return
    const systemDark = matchMedia('(prefers-color-scheme: dark)')
    systemDark.addEventListener('change', writeThemeColour)
    return () => systemDark.removeEventListener('change', writeThemeColour)
  }, [theme])

  return null
}

function writeThemeColour(): void {
  const colour = getComputedStyle(document.documentElement).getPropertyValue('--window')
  for (const meta of document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')) meta.content = colour
}
