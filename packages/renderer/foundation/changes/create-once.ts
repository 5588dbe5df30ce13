import type { QueryKey } from '@tanstack/react-query'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { getPageQueryClient } from '../page-query-client'
import { readSessionAccount } from '../session/session'
import { type Change, isAnswerLost, sendChange } from './send-change'

const RETRY_WINDOW_MS = 10 * 60_000
/** After a tunnel, a system waits about that long before it sends again what was written into a connection. */
const LATE_ARRIVAL_MS = 60_000
/** By then, another device has removed what it takes for a double. */
const OTHER_DEVICE_MS = 5000

interface Stored {
  readonly id: string
}

export interface Creation<Item extends Stored> extends Pick<Change<Item>, 'repeatCodes'> {
  /** What is created, with everything that is sent. */
  readonly content: readonly [kind: string, ...fields: unknown[]]
  /** The ids in the lists that the page has. Undefined when it has none that would show the item. */
  readonly knownIds: Iterable<string> | undefined
  send(): Promise<Item>
  /** Reads afresh which stored items are just like the one that was sent. */
  findEqual(): Promise<readonly Item[]>
  /** Absent where the backend itself refuses a second one. */
  remove?(item: Item): Promise<unknown>
  /** The keys of the lists that show the item begin with it. */
  readonly listKey: QueryKey
}

const inTurn = createKeyedQueue()
/** The items that a creation on this page has returned. */
const adoptedIds = new Set<string>()
/** Finds what is just like an item of which a double may still arrive. */
const awaitedDoubles = new Map<string, () => Promise<readonly Stored[]>>()
/** Those of these items that were changed or deleted since. */
const changedIds = new Set<string>()
/** What may have been created without an answer, with the ids from before if they are known. */
const unanswered = new Map<string, { readonly idsBefore: ReadonlySet<string> | undefined; readonly atMs: number }>()

/** Call it when an item was changed or deleted: a double that arrives later is then no longer like it. */
export function noteItemChange(id: string): void {
  const findEqual = awaitedDoubles.get(id)
  if (findEqual === undefined || changedIds.has(id)) return
  const keepOthers = (equal: readonly Stored[]) => {
    if (equal.some((item) => item.id === id)) return
    // The user may have seen two, and deleted only this one.
    for (const item of equal) adoptedIds.add(item.id)
    changedIds.add(id)
  }
  // Unread, a double stays.
  findEqual().then(keepOthers, () => {})
}

/**
 * Creates something whose id the backend chooses. When an answer was lost, the item is looked for before it is sent
 * again: a new item that is just like it is taken for it.
 */
export function createOnce<Item extends Stored>(creation: Creation<Item>): Promise<Item> {
  // The next user may want the same. The account's id is known too late to tell them apart.
  const key = JSON.stringify([readSessionAccount().epoch, ...creation.content])
  // Two that are alike wait for each other, so that neither is taken for the other.
  return inTurn(key, () => create(key, creation))
}

async function create<Item extends Stored>(key: string, creation: Creation<Item>): Promise<Item> {
  const { knownIds, send, findEqual, repeatCodes } = creation
  const last = unanswered.get(key)
  const isRetry = last !== undefined && Date.now() - last.atMs < RETRY_WINDOW_MS
  const idsBefore = isRetry ? last.idsBefore : knownIds && new Set(knownIds)
  const isNew = ({ id }: Item) => !idsBefore?.has(id) && !adoptedIds.has(id)
  const find = async () => (await findEqual()).findLast(isNew)

  async function sendAndRemember(): Promise<Item> {
    try {
      return await sendChange({ send, find, repeatCodes })
    } catch (error) {
      if (isAnswerLost(error)) unanswered.set(key, { idsBefore, atMs: Date.now() })
      throw error
    }
  }

  const found = isRetry ? await find() : undefined
  const item = found ?? (await sendAndRemember())
  unanswered.delete(key)
  adoptedIds.add(item.id)
  // A retry that found none before it was sent has made all that are new.
  const isSure = idsBefore !== undefined || (isRetry && found === undefined)
  const clean = (later?: () => void) => void inTurn(key, () => removeDoubles(item, isNew, creation, later))
  if (isSure) clean(() => setTimeout(clean, OTHER_DEVICE_MS))
  if (isSure && isRetry) {
    awaitedDoubles.set(item.id, findEqual)
    setTimeout(() => {
      awaitedDoubles.delete(item.id)
      clean()
    }, LATE_ARRIVAL_MS)
  }
  return item
}

/**
 * Takes away what the browser made by sending one request several times. All stay when one of them may be wanted. Two
 * devices that create the same at once take each other's for a double, so one of them calls `later` instead.
 */
async function removeDoubles<Item extends Stored>(
  created: Item,
  isNew: (item: Item) => boolean,
  { findEqual, remove, listKey }: Creation<Item>,
  later?: () => void,
): Promise<void> {
  if (remove === undefined) return
  try {
    const equal = await findEqual()
    const isKnown = changedIds.has(created.id) || equal.some(({ id }) => id === created.id)
    const doubles = isKnown ? equal.filter(isNew) : []
    if (later && doubles.some(({ id }) => id > created.id)) return later()
    await Promise.allSettled(doubles.map(remove))
    if (doubles.length > 0) await getPageQueryClient().invalidateQueries({ queryKey: listKey })
  } catch {
    // A double is visible, and the user can delete it.
  }
}
