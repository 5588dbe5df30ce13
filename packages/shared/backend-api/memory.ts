import { z } from 'zod'
import { defineCall, noData, replaces } from './call'
import { lenientList, lenientText } from './lenient'

const memorySchema = z.object({
  id: z.union([z.string(), z.number().transform(String)]),
  /** Plain text. */
  content: z.string(),
  /** ISO 8601. */
  createTime: lenientText,
})
/** Something that the AI remembers about the user. */
export type AgentMemory = z.infer<typeof memorySchema>

const id = z.string()
const content = z.string().trim().min(1)

/** Newest first. */
export const listMemories = defineCall({ method: 'GET', path: '/agent/memory/list', reply: lenientList(memorySchema) })

export const searchMemories = defineCall({
  method: 'POST',
  path: '/agent/memory/search',
  body: z.strictObject({ keyword: z.string() }),
  reply: lenientList(memorySchema),
})

/** The client makes the id. An id that exists already changes nothing, so a lost answer can be followed by a retry. */
export const createMemory = defineCall({
  method: 'POST',
  path: '/agent/memory/create',
  body: z.strictObject({ id, content }),
  reply: noData,
})

export const updateMemory = defineCall({
  method: 'POST',
  path: '/agent/memory/update',
  body: z.strictObject({ id, content, replaces }),
  reply: noData,
})

export const deleteMemory = defineCall({
  method: 'POST',
  path: '/agent/memory/delete',
  body: z.strictObject({ id }),
  reply: noData,
})

export const clearMemories = defineCall({ method: 'POST', path: '/agent/memory/clear', reply: noData })
