import { z } from 'zod'
import { defineCall } from './call'

/** Settings of the service by name; each name's reader knows the form of its value. */
const appConfigSchema = z.object({
  appConfigs: z.array(z.object({ id: z.number(), name: z.string(), value: z.string() })),
  actionCards: z.array(z.object({ id: z.union([z.number(), z.string()]), localName: z.string() })).optional(),
  capDualChannel: z.boolean().optional(),
})
export type AppConfig = z.infer<typeof appConfigSchema>

export const getAppConfig = defineCall({ method: 'GET', path: '/app/config', isOpen: true, reply: appConfigSchema })

/** The JSON value of `attachments_max_size`. */
export const attachmentRulesSchema = z.array(
  z.object({
    type: z.enum(['image', 'video', 'audio', 'document']),
    /** “*” stands for every file that no other rule names. */
    extensions: z.array(z.string()),
    maxBytes: z.number(),
  }),
)
