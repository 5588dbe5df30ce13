import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

export const APP_THEMES = ['light', 'dark', 'system'] as const

export type AppTheme = (typeof APP_THEMES)[number]

export function isAppTheme(value: unknown): value is AppTheme {
  return APP_THEMES.includes(value as AppTheme)
}

/** What stands behind a page: the system's translucent material, or a colour that the page paints itself. */
export type GlassMaterial = 'native' | 'css'

export const themeRequests = {
  [platformChannels.theme.set]: request({
    args: [z.enum(APP_THEMES, { error: ({ input }) => `Invalid app theme: ${input}` })],
    reply: z.void(),
  }),
}

export interface ThemeReads {
  [platformChannels.glass.getMaterialSync]: GlassMaterial
}
