import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

export const systemRequests = {
  // The policy for external URLs validates the argument and gives its own reason for each refusal.
  [platformChannels.system.openExternal]: request({ args: [z.unknown()], reply: z.void() }),
}

/** Where a swipe on the trackpad leads. */
export type HistoryGesture = 'back' | 'forward'

export type SuspendReason = 'system-sleep' | 'screen-locked'

/** A resume carries the epoch of the suspension that it ends. */
export interface SystemSuspendEvent {
  readonly suspendEpoch: number
  readonly reason: SuspendReason
}

export interface SystemPushes {
  [platformChannels.system.suspended]: SystemSuspendEvent
  [platformChannels.system.resumed]: SystemSuspendEvent
  [platformChannels.system.historyGesture]: HistoryGesture
}
