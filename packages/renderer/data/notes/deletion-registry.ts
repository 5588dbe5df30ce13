/*
 * Keeps an entity for each key in use, holding its phase, its unsettled writes and the deletion
 * under way. Writes have to go through `track` before the deletion starts, because it waits for
 * those in the set at that moment. Watchers follow the phase through its store. When nothing holds
 * an entity any longer it is dropped, and the key starts again at `active`.
 */
import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'

export type DeletionPhase = 'active' | 'deleting' | 'deleted'

interface Entity {
  readonly phase: ExternalStore<DeletionPhase>
  readonly writes: Set<Promise<unknown>>
  deletion?: Promise<void>
  watchers: number
}

/** Orders a delete after the writes in flight, so that a late write cannot bring the entity back. */
export function createDeletionRegistry() {
  const entities = new Map<string, Entity>()

  function entityOf(key: string): Entity {
    const entity = entities.get(key) ?? {
      phase: createExternalStore<DeletionPhase>('active'),
      writes: new Set(),
      watchers: 0,
    }
    entities.set(key, entity)
    return entity
  }

  function release(key: string, entity: Entity): void {
    if (entity.writes.size === 0 && entity.deletion === undefined && entity.watchers === 0) entities.delete(key)
  }

  async function runDeletion(key: string, entity: Entity, remove: () => Promise<unknown>): Promise<void> {
    try {
      await Promise.allSettled(entity.writes)
      await remove()
      entity.phase.set('deleted')
    } catch (error) {
      entity.phase.set('active')
      throw error
    } finally {
      // Cleared before `release`, which keeps an entity that still has a deletion. After a failure
      // this also lets `??=` start a new attempt instead of returning the rejected promise.
      entity.deletion = undefined
      release(key, entity)
    }
  }

  return {
    async track<Result>(key: string, write: Promise<Result>): Promise<Result> {
      const entity = entityOf(key)
      entity.writes.add(write)
      try {
        return await write
      } finally {
        entity.writes.delete(write)
        release(key, entity)
      }
    },

    deleteAfterWrites(key: string, remove: () => Promise<unknown>): Promise<void> {
      const entity = entityOf(key)
      // `deleted` is remembered while a watcher or a write holds the entity; after that, `remove`
      // would run again.
      if (entity.phase.get() === 'deleted') return Promise.resolve()
      entity.deletion ??= runDeletion(key, entity, remove)
      // `runDeletion` has stopped at its first `await` by now, so `deleting` is set before
      // `deleted` or `active`.
      entity.phase.set('deleting')
      return entity.deletion
    },

    /** Calls the listener with every change of phase, and at once when a deletion has begun already. */
    watch(key: string, listener: (phase: DeletionPhase) => void): () => void {
      const entity = entityOf(key)
      const unsubscribe = entity.phase.subscribe(() => listener(entity.phase.get()))
      entity.watchers += 1
      if (entity.phase.get() !== 'active') listener(entity.phase.get())
      return () => {
        unsubscribe()
        entity.watchers -= 1
        release(key, entity)
      }
    },
  }
}
