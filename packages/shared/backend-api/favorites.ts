import { z } from 'zod'
import { comparableTag } from '../note-domain/hashtags'
import { defineCall } from './call'

export const MAX_FAVORITE_BATCH = 100

/** A "folder" is a folder or a smart topic; a tag's id is its text. */
const FAVORITE_TARGET_TYPES = ['note', 'chat', 'folder', 'tag'] as const
export const FAVORITE_STATES = ['visible', 'archived', 'trashed'] as const
export const FAVORITE_OUTCOMES = ['applied', 'unchanged', 'rejected'] as const
export const FAVORITE_FOLDER_TYPE = { normal: 0, smart: 1 } as const

export const favoriteTargetSchema = z.object({
  targetType: z.enum(FAVORITE_TARGET_TYPES),
  targetId: z.string().regex(/\S/),
})
export type FavoriteTarget = Readonly<z.infer<typeof favoriteTargetSchema>>

const mutationId = z.string().min(1)

const mutationSchema = z.discriminatedUnion('op', [
  z.strictObject({ mutationId, op: z.literal('set'), ...favoriteTargetSchema.shape, fav: z.boolean() }),
  z.strictObject({
    mutationId,
    op: z.literal('order'),
    mode: z.enum(['replace', 'initialize']),
    items: z.array(favoriteTargetSchema),
  }),
])

const records = z.array(z.record(z.string(), z.unknown()))

/**
 * Applies the mutations in order, each id at most once, and replies with one result for each and all favorites.
 * An empty batch only reads. The page checks the records itself, so that it can name what is wrong with them.
 */
export const sendFavoritesBatch = defineCall({
  method: 'POST',
  path: '/favorites/batch',
  body: z.strictObject({ mutations: z.array(mutationSchema).max(MAX_FAVORITE_BATCH) }),
  reply: z.object({ results: records, items: records }),
})

export function favoriteTargetKey({ targetType, targetId }: FavoriteTarget): string {
  return `${targetType}:${targetType === 'tag' ? comparableTag(targetId) : targetId}`
}
