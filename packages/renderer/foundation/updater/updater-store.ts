import { useSyncExternalStore } from 'react'
import { isSameUpdaterSnapshot, type UpdaterSnapshot } from '#shared/ipc/updater'
import { createExternalStore, type ReadableStore } from '../browser/external-store'
import { getPlatform, type Platform } from '../platform/platform'
import { createLogger } from '../telemetry/console-logger'

const logger = createLogger({ prefix: 'Updater store', enableInProd: true })

export interface UpdaterStore extends ReadableStore<UpdaterSnapshot> {
  /** Begins to follow the core. The first subscriber does the same. */
  start(): Promise<void>
  /** Lets go of the core and of every subscriber. */
  dispose(): void
}

/** Mirrors the core's updater. */
export function createUpdaterStore({ env, updater }: Pick<Platform, 'env' | 'updater'>): UpdaterStore {
  const isDesktop = env.target === 'desktop'
  const createStore = () =>
    createExternalStore<UpdaterSnapshot>(
      {
        updatesEnabled: isDesktop && env.updatesEnabled,
        phase: 'idle',
        currentVersion: isDesktop ? env.version : undefined,
      },
      isSameUpdaterSnapshot,
    )
  let store = createStore()
  let stop: (() => void) | null = null

  async function start(): Promise<void> {
    if (stop !== null || !isDesktop) return
    // Answers that come after "dispose" reach only the store that it has replaced.
    const started = store
    let hasPush = false
    stop = updater.onState((snapshot) => {
      hasPush = true
      started.set(snapshot)
    })
    try {
      const snapshot = await updater.getState()
      // A push is newer than the reply to a question from before it.
      if (!hasPush) started.set(snapshot)
    } catch (error) {
      if (started === store) logger.warn('Failed to hydrate updater snapshot.', error)
    }
  }

  return {
    getSnapshot: () => store.get(),
    subscribe(listener) {
      const unsubscribe = store.subscribe(listener)
      void start()
      return unsubscribe
    },
    start,
    dispose() {
      stop?.()
      stop = null
      store = createStore()
    },
  }
}

let pageStore: UpdaterStore | undefined

export function useDesktopUpdater(): UpdaterSnapshot {
  pageStore ??= createUpdaterStore(getPlatform())
  return useSyncExternalStore(pageStore.subscribe, pageStore.getSnapshot, pageStore.getSnapshot)
}
