import { z } from 'zod'
import { APP_THEMES } from '../identity/app-theme'
import { platformChannels } from './channels'
import { request } from './contract'

/** The background of a page: the system's translucent material, or a colour that the page paints itself. */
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
