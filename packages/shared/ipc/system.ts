import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

export const systemRequests = {
  // The address is judged by the policy for outside addresses, which gives its own reason for every refusal.
  [platformChannels.system.openExternal]: request({ args: [z.unknown()], reply: z.void() }),
}

/** Where a swipe on the trackpad leads. */
export type HistoryGesture = 'back' | 'forward'

export interface SystemPushes {
  [platformChannels.system.historyGesture]: HistoryGesture
}
