/*
 * Connects the favorites store to the signed-in account and to the events that call for a new
 * sync. The effect hands over the session first and then subscribes; its cleanup undoes both when
 * the token changes or the component unmounts. Content changes trigger the store directly, while a
 * return to the page or to the network goes through a short delay.
 */
import { useEffect } from 'react'
import { accountStorageKey } from '#renderer/foundation/session/account-storage'
import { currentAccessToken, subscribeAccount } from '#renderer/foundation/session/session'
import { favoriteTargetKey } from '#shared/backend-api/favorites'
import type { ContentWindowChange } from '#shared/ipc/content-windows'
import { subscribeContentChanges } from '../sync/content-changes'
import { favoritesStorageKey } from './favorites-document'
import { favoritesStore } from './favorites-store'

const WAKE_DELAY_MS = 1000

/** Gives the favorites store its account and wakes it. Mount it once per signed-in window. */
export function FavoritesSyncMount({ token }: { token: string }) {
  useEffect(() => {
    if (token === '') return
    // Runs again on each account change, because the storage key may change while the token stays
    // the same.
    const handOver = () => favoritesStore.setSession(token, accountStorageKey('', token))
    handOver()
    const stops = [subscribeAccount(handOver), subscribeContentChanges(refreshChangedFavorite), listenToPage()]
    return () => {
      for (const stop of stops) stop()
      // A changed token also ends up here, so the titles are forgotten only when no access token
      // is left.
      if (currentAccessToken() === '') favoritesStore.forgetTitles()
      favoritesStore.setSession('', '')
    }
  }, [token])
  return null
}

/** The backend's list knows whether a favorite went to the trash or came back from it. */
function refreshChangedFavorite({ target, type }: ContentWindowChange): void {
  const key = favoriteTargetKey({ targetType: target.kind, targetId: target.id })
  const item = favoritesStore.getSnapshot().overlayItems.find((candidate) => favoriteTargetKey(candidate) === key)
  // A change to a trashed favorite may mean that it was restored, so it triggers too; other
  // changes to a favorite do not.
  if (item !== undefined && (type === 'deleted' || item.state === 'trashed')) favoritesStore.trigger()
}

function listenToPage(): () => void {
  const listening = new AbortController()
  const options = { signal: listening.signal }
  let timer: ReturnType<typeof setTimeout> | undefined

  function wake(): void {
    favoritesStore.markWake()
    // Restarts the wait, so page and network events in quick succession lead to one trigger, 1000
    // ms after the last.
    clearTimeout(timer)
    timer = setTimeout(favoritesStore.trigger, WAKE_DELAY_MS)
  }

  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && wake(), options)
  window.addEventListener('online', wake, options)
  // The browser sends this event to the other windows, not to the one that wrote, so it brings in
  // their changes.
  window.addEventListener('storage', ({ key }) => isFavoritesKey(key) && favoritesStore.reload(), options)
  return () => {
    listening.abort()
    clearTimeout(timer)
  }
}

function isFavoritesKey(key: string | null): boolean {
  // The key is null when the whole storage was cleared, which concerns the favorites too.
  return key === null || key.startsWith(favoritesStorageKey(''))
}
