/*
 * Defines the stored form of one owner's favorites: the confirmed snapshot plus the queue of
 * mutations still to be sent. Reading repairs what it can, so a damaged list entry is lost without
 * taking the document with it. Migration reads two owners' documents through the same parser,
 * merges them and writes the result under the target's key.
 */
import { z } from 'zod'
import { FAVORITE_STATES, favoriteTargetSchema } from '#shared/backend-api/favorites'
import { lenient } from '#shared/backend-api/lenient'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'

const KEY_PREFIX = 'tessaloom.favorites:'

const optionalText = z.string().nullable().catch(null)

/** Drops the items that do not fit and keeps the rest. */
function listOf<Item extends z.ZodType>(item: Item) {
  // The failed entries arrive here as undefined and are filtered out, so the list can shrink but
  // does not fail because of one entry.
  return z.array(lenient(item)).transform((items) => items.filter((entry) => entry !== undefined))
}

export const favoriteItemSchema = favoriteTargetSchema.extend({
  /** Null, with the state "unresolved", until the backend has confirmed the favorite. */
  id: optionalText,
  state: z.enum([...FAVORITE_STATES, 'unresolved']),
  title: optionalText,
  favAt: z.number(),
  sortOrder: z.int().nonnegative().nullable().catch(null),
  folderType: z.int().nullable().catch(null),
  emoji: optionalText,
})

const mutationSchema = z.discriminatedUnion('op', [
  favoriteTargetSchema.extend({ op: z.literal('set'), fav: z.boolean() }),
  z.object({ op: z.literal('order'), mode: z.enum(['replace', 'initialize']), items: listOf(favoriteTargetSchema) }),
])

const pendingSchema = z.object({ mutationId: z.string().min(1), mutation: mutationSchema, createdAt: z.number() })

const documentSchema = z.object({
  version: z.literal(1),
  /** The last snapshot that the backend confirmed. */
  cache: listOf(favoriteItemSchema),
  orderInitialized: z.boolean(),
  /** Oldest first. */
  pending: listOf(pendingSchema).transform(withoutRepeats),
  updatedAt: z.number(),
})

export type FavoriteItem = z.infer<typeof favoriteItemSchema>
export type FavoriteMutation = z.infer<typeof mutationSchema>
export type PendingFavoriteMutation = z.infer<typeof pendingSchema>
export type FavoritesDocument = z.infer<typeof documentSchema>

export interface FavoritesStorage {
  read(key: string): string | null
  /** Null removes the key. Returns whether that succeeded. */
  write(key: string, text: string | null): boolean
}

export const EMPTY_DOCUMENT: FavoritesDocument = {
  version: 1,
  cache: [],
  orderInitialized: false,
  pending: [],
  updatedAt: 0,
}

export function favoritesStorageKey(owner: string): string {
  return KEY_PREFIX + owner.trim()
}

/**
 * Gives null for missing text, broken JSON or another version. Damaged entries inside the lists do
 * not cause that.
 */
export function parseFavoritesDocument(text: string | null): FavoritesDocument | null {
  return parseJsonAs(documentSchema, text ?? '')
}

/** Merges one owner's document into another's. The source stays when the result cannot be written. */
export function migrateFavoritesDocument(sourceOwner: string, targetOwner: string, storage: FavoritesStorage): void {
  const sourceKey = favoritesStorageKey(sourceOwner)
  const targetKey = favoritesStorageKey(targetOwner)
  // Owners that differ only in outer spaces share a key. Without this return the merged document
  // would be written there and then removed as the source.
  if (sourceOwner.trim() === '' || targetOwner.trim() === '' || sourceKey === targetKey) return
  const source = parseFavoritesDocument(storage.read(sourceKey))
  if (source === null) return
  const target = parseFavoritesDocument(storage.read(targetKey))
  const merged = target === null ? source : mergeDocuments(source, target)
  // The target is written first, so a failed write leaves the source as the remaining copy. Should
  // the removal fail, a second migration adds no repeats, because the mutation ids are the same.
  if (storage.write(targetKey, JSON.stringify(merged))) storage.write(sourceKey, null)
}

function mergeDocuments(source: FavoritesDocument, target: FavoritesDocument): FavoritesDocument {
  // One cache is taken whole, not item by item. A non-empty source wins when the target's cache is
  // empty or older, so 9 beats 0; on equal times the target stays.
  const prefersSource = source.cache.length > 0 && (target.cache.length === 0 || source.updatedAt > target.updatedAt)
  return {
    version: 1,
    cache: prefersSource ? source.cache : target.cache,
    orderInitialized: source.orderInitialized || target.orderInitialized,
    pending: withoutRepeats([...target.pending, ...source.pending]),
    updatedAt: Math.max(source.updatedAt, target.updatedAt),
  }
}

/**
 * Has to stay a function declaration: `documentSchema` refers to it while the module loads, before
 * this line is reached.
 */
function withoutRepeats(entries: PendingFavoriteMutation[]): PendingFavoriteMutation[] {
  const seen = new Set<string>()
  // `seen.add` returns the set, which is truthy, so the first entry with an id passes and is
  // remembered in one step.
  return entries.filter(({ mutationId }) => !seen.has(mutationId) && seen.add(mutationId))
}
