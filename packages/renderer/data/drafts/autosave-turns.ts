import { createDeferred, type Deferred } from '#shared/async/deferred'

export const NOTE_TITLE_ENTITY = 'note-title'

export function memoEntityKey(memoId: string): string {
  return `memo:${memoId}`
}

export interface AutosaveTurnRequest {
  /** The access token. */
  readonly scope: string
  /** The note id. */
  readonly key: string
  /** Left out by a save that creates its entity. */
  readonly entityKey?: string
}

export interface AutosaveTurn {
  /** Await this before saving. */
  readonly wait: Promise<void> | undefined
  /** Names the entity that this turn saves. Returns the end of that entity's previous turn. */
  bindEntity(entityKey: string): Promise<void> | undefined
  /** Lets the next creating save start. */
  created(): void
  release(): void
}

interface Slot {
  /** The end of each entity's latest turn. */
  readonly entities: Map<string, Promise<void>>
  users: number
  /** The end of the latest creating turn. */
  creation?: Promise<void>
  /** Pending while a creating turn has not named its entity. */
  discovery?: Promise<void>
}

const slots = new Map<string, Slot>()

/** Orders the saves of one note across the page: those of one entity run in turn, and so do those that create one. */
export function acquireAutosaveTurn({ scope, key, entityKey }: AutosaveTurnRequest): AutosaveTurn {
  const slotKey = JSON.stringify([scope, key])
  const slot: Slot = slots.get(slotKey) ?? { entities: new Map(), users: 0 }
  slots.set(slotKey, slot)
  slot.users += 1

  let bound: { entityKey: string; end: Deferred<void>; predecessor: Promise<void> | undefined } | undefined
  let creation: Deferred<void> | undefined
  let discovery: Deferred<void> | undefined
  let isReleased = false

  function endDiscovery(): void {
    if (slot.discovery === discovery?.promise) slot.discovery = undefined
    discovery?.resolve()
  }

  function endBoundTurn(): void {
    if (bound === undefined) return
    if (slot.entities.get(bound.entityKey) === bound.end.promise) slot.entities.delete(bound.entityKey)
    bound.end.resolve()
  }

  function bindEntity(next: string): Promise<void> | undefined {
    if (!isReleased && bound?.entityKey !== next) {
      endBoundTurn()
      bound = { entityKey: next, end: createDeferred(), predecessor: slot.entities.get(next) }
      slot.entities.set(next, bound.end.promise)
    }
    endDiscovery()
    return bound?.predecessor
  }

  function created(): void {
    endDiscovery()
    if (slot.creation === creation?.promise) slot.creation = undefined
    creation?.resolve()
  }

  function beginDiscovery(): undefined {
    if (isReleased) return
    discovery = createDeferred()
    slot.discovery = discovery.promise
  }

  function enter(): Promise<void> | undefined {
    if (entityKey !== undefined) return slot.discovery?.then(() => bindEntity(entityKey)) ?? bindEntity(entityKey)
    const previous = slot.creation
    creation = createDeferred()
    slot.creation = creation.promise
    return previous?.then(beginDiscovery) ?? beginDiscovery()
  }

  return {
    wait: enter(),
    bindEntity,
    created,
    release() {
      if (isReleased) return
      isReleased = true
      created()
      endBoundTurn()
      slot.users -= 1
      if (slot.users === 0) slots.delete(slotKey)
    },
  }
}
