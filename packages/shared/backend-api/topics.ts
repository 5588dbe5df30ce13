import { z } from 'zod'
import { defineCall, noData } from './call'

/** A "normal" topic is a folder that notes are moved into; a "smart" one lists the notes that carry its tags. */
const topicTypeSchema = z.enum(['normal', 'smart'])
export type TopicType = z.infer<typeof topicTypeSchema>

const topicSchema = z.object({
  id: z.string(),
  name: z.string(),
  type: topicTypeSchema.catch('smart'),
  emoji: z.string().nullable().catch(null),
  isPinned: z.boolean().catch(false),
  tags: z.array(z.string()).catch([]),
})
export type Topic = z.infer<typeof topicSchema>

/** In the user's order. */
export const listTopics = defineCall({ method: 'GET', path: '/topic/list', reply: z.array(topicSchema).nullish() })

const appearance = { emoji: z.string().optional(), tags: z.array(z.string()).optional() }

/** A name that is blank, too long or taken is refused with `API_CODE.topicRefused`. */
export const addTopic = defineCall({
  method: 'POST',
  path: '/topic/add',
  body: z.strictObject({ name: z.string(), type: topicTypeSchema, ...appearance }),
  reply: topicSchema,
})

/** An empty `emoji` removes it. */
export const editTopic = defineCall({
  method: 'POST',
  path: '/topic/edit',
  body: z.strictObject({
    id: z.string(),
    type: topicTypeSchema,
    name: z.string().optional(),
    isPinned: z.boolean().optional(),
    ...appearance,
  }),
  reply: topicSchema,
})

/** The topic's notes stay, unfiled. */
export const deleteTopic = defineCall({
  method: 'POST',
  path: '/topic/delete',
  body: z.strictObject({ id: z.string() }),
  reply: noData,
})

/** Takes all topics, in their new order. */
export const orderTopics = defineCall({
  method: 'POST',
  path: '/topic/order',
  body: z.strictObject({ items: z.array(z.strictObject({ id: z.string(), isPinned: z.boolean() })) }),
  reply: noData,
})
