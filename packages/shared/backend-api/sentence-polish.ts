import { z } from 'zod'
import { defineCall } from './call'

export const polishLevelSchema = z.enum(['none', 'basic', 'deep'])
export type PolishLevel = z.infer<typeof polishLevelSchema>

export const polishSchema = z.object({
  sessionId: z.string().min(1).max(128),
  status: z.enum(['pending', 'transcribing', 'polishing', 'complete', 'failed']),
  /** Always there with `complete`. */
  polishedText: z.string().optional(),
})
export type Polish = z.infer<typeof polishSchema>

export const polishSentence = defineCall({
  method: 'POST',
  path: '/ai/sentence/polish',
  form: z.strictObject({
    polishLevel: polishLevelSchema,
    ime: z.literal('true'),
    inputDevice: z.literal('ring').optional(),
  }),
  reply: polishSchema,
})

/** Also tells the state of a dictation over the websocket, by its session id. */
export const getPolishStatus = defineCall({
  method: 'GET',
  path: '/ai/sentence/polish/status',
  query: z.strictObject({ sessionId: z.string() }),
  reply: polishSchema,
})
