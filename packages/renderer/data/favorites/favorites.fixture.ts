/*
 * Builds short test data for the favorites: confirmed notes, mutations, a queue and a storage in
 * memory. Only the target id has to be given, and the rest gets fixed values that a test can
 * predict.
 */
import type { FavoriteTarget } from '#shared/backend-api/favorites'
import type { FavoriteItem, FavoriteMutation, FavoritesStorage, PendingFavoriteMutation } from './favorites-document'

export const note = (targetId: string): FavoriteTarget => ({ targetType: 'note', targetId })

export function item(targetId: string, fields: Partial<FavoriteItem> = {}): FavoriteItem {
  const confirmed = { id: `fav-${targetId}`, state: 'visible', title: targetId, favAt: 1 } as const
  // `fields` comes last, so a test can replace any default, the target type included.
  return { ...note(targetId), ...confirmed, sortOrder: null, folderType: null, emoji: null, ...fields }
}

export const set = (targetId: string, fav: boolean): FavoriteMutation => ({ op: 'set', ...note(targetId), fav })

export function queue(...mutations: FavoriteMutation[]): PendingFavoriteMutation[] {
  // The ids restart at m0 with each call, so two queues share ids unless a test changes them.
  return mutations.map((mutation, index) => ({ mutationId: `m${index}`, mutation, createdAt: 100 + index }))
}

export function createMemoryStorage(): FavoritesStorage & { readonly texts: Map<string, string> } {
  const texts = new Map<string, string>()
  return {
    texts,
    read: (key) => texts.get(key) ?? null,
    write(key, text) {
      if (text === null) texts.delete(key)
      else texts.set(key, text)
      // Writing always succeeds here; a test of a full storage has to put its own `write` in
      // place.
      return true
    },
  }
}
