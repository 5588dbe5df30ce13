export const APP_THEMES = ['light', 'dark', 'system'] as const

export type AppTheme = (typeof APP_THEMES)[number]

export function isAppTheme(value: unknown): value is AppTheme {
  return APP_THEMES.includes(value as AppTheme)
}
