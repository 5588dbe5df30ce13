/*
 * Builds the window's one favorites store from its surroundings: local preferences for storage,
 * the backend call for sending, a reporter, a toast and a browser lock. Components read it through
 * `useIsFavorite`. An error counts as a refusal when it is a business error outside the passing
 * codes or an HTTP 400 or 422.
 */
import { useSyncExternalStore } from 'react'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { ApiBusinessError, HttpError } from '#renderer/foundation/http/request-errors'
import { libraryFavoriteRefused } from '#renderer/messages/library'
import { toastApi } from '#renderer/ui/toast-api'
import { PASSING_CODES } from '#shared/backend-api/codes'
import { type FavoriteTarget, favoriteTargetKey, sendFavoritesBatch } from '#shared/backend-api/favorites'
import { createFavoritesStore } from './create-favorites-store'
import { createFavoritesSyncReporter } from './favorites-sync-reporter'

/**
 * Web Locks are shared across an origin, so windows that use this name run their exclusive tasks
 * one after another.
 */
const SYNC_LOCK = 'tessaloom:favorites:sync'

export const favoritesStore = createFavoritesStore({
  storage: { read: readLocalPreference, write: writeLocalPreference },
  reporter: createFavoritesSyncReporter(),
  send(token, entries) {
    // Puts the id beside the mutation's own fields; `createdAt` is not sent.
    const mutations = entries.map(({ mutationId, mutation }) => ({ mutationId, ...mutation }))
    return callBackend(sendFavoritesBatch, { token, domain: 'favorites', body: { mutations }, reportErrors: false })
  },
  isRefusal: (error) =>
    (error instanceof ApiBusinessError && !PASSING_CODES.includes(error.code)) ||
    (error instanceof HttpError && [400, 422].includes(error.status)),
  onGivenUp: () => toastApi.error(libraryFavoriteRefused()),
  runExclusively: (task) => navigator.locks.request(SYNC_LOCK, task),
})

export function useIsFavorite(target: FavoriteTarget | null | undefined): boolean {
  // The snapshot is a plain boolean, so a store change renders the component again only when this
  // target's membership changes. Without a target it is false.
  return useSyncExternalStore(
    favoritesStore.subscribe,
    () => !!target && favoritesStore.getSnapshot().overlayKeySet.has(favoriteTargetKey(target)),
  )
}
