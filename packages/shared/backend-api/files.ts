import { z } from 'zod'
import { defineCall } from './call'

/** The note need not exist yet. A file id that exists already is answered again and keeps its content. */
export const uploadFile = defineCall({
  method: 'POST',
  path: '/file/upload',
  form: z.strictObject({
    type: z.enum(['audio', 'image', 'video', 'document', 'avatar']),
    noteId: z.string().optional(),
    fileId: z.string().optional(),
  }),
  reply: z.object({
    fileId: z.string(),
    /** Always there for an avatar. */
    fileKey: z.string().nullish(),
    fileUrl: z.string().nullish(),
  }),
})

/** Ids that the account does not have are left out of the answer. */
export const getFileUrls = defineCall({
  method: 'POST',
  path: '/file/urls',
  body: z.strictObject({ fileIds: z.array(z.string()).max(100) }),
  reply: z.object({
    list: z.array(z.object({ fileId: z.string(), url: z.string() })),
    /** Epoch seconds. */
    expireTime: z.number(),
  }),
})
