import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

export const uploadsRequests = {
  /** Whether the page has unfinished uploads. */
  [platformChannels.uploads.setPending]: request({ args: [z.boolean()], reply: z.void() }),
}
