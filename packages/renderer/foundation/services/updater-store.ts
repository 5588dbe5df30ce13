import { useSyncExternalStore } from 'react'
import { isSameUpdaterSnapshot, type UpdaterSnapshot } from '#shared/ipc/updater'
import { createExternalStore, type ReadableStore } from '../browser/external-store'
import { getPlatform, type Platform } from '../platform/platform'

/** Mirrors the core's updater. It begins to follow with the first subscriber. */
export function createUpdaterStore({
  env,
  updater,
}: Pick<Platform, 'env' | 'updater'>): ReadableStore<UpdaterSnapshot> {
  const isDesktop = env.target === 'desktop'
  const store = createExternalStore<UpdaterSnapshot>(
    {
      updatesEnabled: isDesktop && env.updatesEnabled,
      phase: 'idle',
      currentVersion: isDesktop ? env.version : undefined,
    },
    isSameUpdaterSnapshot,
  )
  let isStarted = false

  async function start(): Promise<void> {
    if (isStarted || !isDesktop) return
    isStarted = true
    let hasPush = false
    updater.onState((snapshot) => {
      hasPush = true
      store.set(snapshot)
    })
    try {
      const snapshot = await updater.getState()
      // A push is newer than the reply to a question from before it.
      if (!hasPush) store.set(snapshot)
    } catch (error) {
      console.warn('[Updater store] Failed to hydrate updater snapshot.', error)
    }
  }

  return {
    getSnapshot: store.get,
    subscribe(listener) {
      const unsubscribe = store.subscribe(listener)
      void start()
      return unsubscribe
    },
  }
}

let pageStore: ReadableStore<UpdaterSnapshot> | undefined

export function useDesktopUpdater(): UpdaterSnapshot {
  pageStore ??= createUpdaterStore(getPlatform())
  return useSyncExternalStore(pageStore.subscribe, pageStore.getSnapshot)
}
