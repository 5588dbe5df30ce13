import { z } from 'zod'
import { isDay } from '../calendar-domain/day'
import { CHAT_SESSION_ID } from '../voice-input-domain/chat-session-id'
import { platformChannels } from './channels'
import { request } from './contract'

const INVALID_TEXT = 'Invalid notification: title must be a non-empty string and body a string'
const INVALID_TARGET = 'Invalid notification: navigate target is not allowed'

const navigateTargetSchema = z.union(
  [
    z.object({ kind: z.literal('app-update') }),
    z.object({
      kind: z.literal('agent-session'),
      sessionId: z.string().regex(CHAT_SESSION_ID, { error: INVALID_TARGET }),
    }),
    z.object({ kind: z.literal('calendar'), date: z.string().refine(isDay, { error: INVALID_TARGET }) }),
  ],
  { error: INVALID_TARGET },
)

const notificationSchema = z.object(
  {
    title: z.string({ error: INVALID_TEXT }).regex(/\S/, { error: INVALID_TEXT }),
    body: z.string({ error: INVALID_TEXT }),
    // A notification that could not be clicked as intended is refused as a whole.
    target: navigateTargetSchema.optional(),
    /** It also comes while its target is in front. */
    isReminder: z.boolean().optional(),
  },
  { error: INVALID_TEXT },
)

export type SystemNotification = z.infer<typeof notificationSchema>

export const notificationRequests = {
  /** Replies whether the system could show it; for a reminder, only once that has gone, whether the user took it away. */
  [platformChannels.notification.show]: request({ args: [notificationSchema], reply: z.boolean() }),
}
