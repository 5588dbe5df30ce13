import { z } from 'zod'
import { APP_LOCALES, type AppLocaleSnapshot } from '../identity/app-locale'
import { platformChannels } from './channels'
import { request } from './contract'

export const localeRequests = {
  [platformChannels.locale.set]: request({
    args: [z.enum(APP_LOCALES, { error: ({ input }) => `Invalid app locale: ${input}` })],
    reply: z.custom<AppLocaleSnapshot>(),
  }),
}

export interface LocalePushes {
  [platformChannels.locale.changed]: AppLocaleSnapshot
}

export interface LocaleReads {
  [platformChannels.locale.getSync]: AppLocaleSnapshot
}
