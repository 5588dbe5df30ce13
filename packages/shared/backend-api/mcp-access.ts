import { z } from 'zod'
import { defineCall } from './call'

const text = z.string().nullish()

const accessKeySchema = z.object({
  id: z.number(),
  accessKey: text,
  name: text,
  resource: text,
  createTime: text,
  lastUsedTime: text,
  expireTime: z.union([z.string(), z.number()]).nullish(),
})
export type McpAccessKeyRecord = z.infer<typeof accessKeySchema>

/** The keys with which outside programs reach the user's data. */
export const listMcpAccessKeys = defineCall({
  method: 'GET',
  path: '/mcp/access-keys',
  reply: z.array(accessKeySchema),
})

/** The old key stops working. */
export const resetMcpAccessKey = defineCall({
  method: 'POST',
  path: '/mcp/access-keys/reset',
  reply: accessKeySchema.extend({ accessKey: z.string() }),
})

/** An outside program's request for access. An unknown or answered one is refused with HTTP 400 "invalid_request". */
export const getMcpConsentInfo = defineCall({
  method: 'GET',
  path: '/oauth/consent-info',
  query: z.strictObject({ request_id: z.string() }),
  reply: z.object({ clientName: text, redirectUri: z.string(), redirectUriHost: z.string(), resource: text }),
})

export const submitMcpConsent = defineCall({
  method: 'POST',
  path: '/oauth/consent',
  body: z.strictObject({ requestId: z.string(), approve: z.boolean() }),
  /** Where the outside program waits for the answer. */
  reply: z.object({ redirectUri: z.string() }),
})
