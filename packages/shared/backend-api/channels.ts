import { z } from 'zod'
import { defineCall } from './call'
import { lenientFlag, lenientText } from './lenient'

const bindingSchema = z.object({
  status: z.enum(['bound', 'unbound']).catch('unbound'),
  iconUrl: lenientText,
  /** The chat in which the user bound the channel. A scheduled task can post there. */
  externalChatId: lenientText,
})
export type ChannelBinding = z.infer<typeof bindingSchema>

/** By the channel's id. A channel that is missing is not offered to the user. */
export const listChannelBindings = defineCall({
  method: 'GET',
  path: '/channel/bindings',
  reply: z.record(z.string(), bindingSchema).nullish(),
})

const bindSessionSchema = z.object({
  sessionKey: z.string().min(1),
  channel: z.string(),
  /** What the QR code says. */
  qrcodeUrl: lenientText,
  /** Opened instead of scanning the code, it binds the channel as well. */
  link: lenientText,
  /** Epoch milliseconds. */
  expiresAt: z.number(),
})
export type ChannelBindSession = z.infer<typeof bindSessionSchema>

const channelSchema = z.strictObject({ channel: z.string() })

export const startChannelBind = defineCall({
  method: 'POST',
  path: '/channel/bind/start',
  body: channelSchema,
  reply: bindSessionSchema,
})

/** Any status but "confirmed", "expired" and "failed" means that the user has not answered yet. */
export const getChannelBindStatus = defineCall({
  method: 'GET',
  path: '/channel/bind/status',
  query: z.strictObject({ sessionKey: z.string() }),
  reply: z.object({ status: z.string() }),
})

export const unbindChannel = defineCall({
  method: 'POST',
  path: '/channel/unbind',
  body: channelSchema,
  reply: z.object({ success: lenientFlag }),
})
