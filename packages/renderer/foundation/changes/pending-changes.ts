import { hashKey, partialMatchKey, type QueryClient, type QueryKey, useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { createExternalStore } from '../browser/external-store'
import { useStore } from '../browser/use-store'
import { subscribeAuthChange } from '../session/session'
import { type Change, sendChange } from './send-change'

type Apply<Data> = (data: Data, queryKey: QueryKey) => Data

/** Without a reply when only the backend's state tells that the change was made. */
interface Answer<Reply> {
  readonly reply?: Reply
}

interface PendingChange {
  readonly queryKey: QueryKey
  readonly apply: Apply<unknown>
}

export interface OptimisticChange<Data, Reply> extends Pick<Change<Reply>, 'repeatCodes'> {
  /** The keys of all queries that the change concerns begin with it. */
  readonly queryKey: QueryKey
  /** Gives the data as it is with the change. Data that has the change already stays as it is. */
  readonly apply?: Apply<Data>
  /** The whole change, where `apply` shows only a part of it. */
  readonly applyAll?: Apply<Data>
  send(): Promise<Reply>
  /** Puts what the backend has answered into the data, in place of `apply`. */
  readonly confirm?: (reply: Reply) => Apply<Data> | undefined
  /** False where the reply is all there is to know. */
  readonly isReadAgain?: boolean
  /** `send` itself finds out what became of a change without an answer. */
  readonly isSendSure?: boolean
}

export type PendingChanges = ReturnType<typeof createPendingChanges>

const ofClient = new WeakMap<QueryClient, PendingChanges>()

/**
 * The changes that the backend has not answered yet. The query cache holds the backend's last state only, and the
 * changes are laid over it for the screen: a refused one takes nothing but itself away.
 */
export function pendingChangesOf(client: QueryClient): PendingChanges {
  const known = ofClient.get(client) ?? createPendingChanges(client)
  ofClient.set(client, known)
  return known
}

function createPendingChanges(client: QueryClient) {
  const changes = createExternalStore<readonly PendingChange[]>([])
  const concerns = (queryKey: QueryKey) => (change: PendingChange) => partialMatchKey(queryKey, change.queryKey)
  // The keys of many changes fit the lists of every account, also those of the next user.
  subscribeAuthChange(() => changes.set([]))

  function layOver<Data>(queryKey: QueryKey, data: Data): Data {
    return changes
      .get()
      .filter(concerns(queryKey))
      .reduce((shown, { apply }) => apply(shown, queryKey) as Data, data)
  }

  function changeCache(queryKey: QueryKey, apply: Apply<unknown>): void {
    for (const [key, data] of client.getQueriesData({ queryKey })) {
      if (data !== undefined) client.setQueryData(key, apply(data, key))
    }
  }

  /** Whether the change makes no difference to what the backend has now. */
  async function isIncluded(queryKey: QueryKey, apply: Apply<unknown>): Promise<boolean> {
    await client.refetchQueries({ queryKey }, { throwOnError: true })
    const lists = client.getQueriesData({ queryKey }).filter(([, data]) => data !== undefined)
    return lists.length > 0 && lists.every(([key, data]) => hashKey([apply(data, key)]) === hashKey([data]))
  }

  /**
   * Shows the change until it is answered. Resolves to undefined when the answer was lost, but the change was made: only
   * a sure `send` always has a reply.
   */
  function run<Data, Reply>(options: OptimisticChange<Data, Reply> & { readonly isSendSure: true }): Promise<Reply>
  function run<Data, Reply>(options: OptimisticChange<Data, Reply>): Promise<Reply | undefined>
  async function run<Data, Reply>(options: OptimisticChange<Data, Reply>): Promise<Reply | undefined> {
    const {
      queryKey,
      send,
      confirm,
      repeatCodes,
      isReadAgain = true,
      isSendSure = options.apply === undefined,
    } = options
    const apply = (options.apply ?? ((data) => data)) as Apply<unknown>
    const applyAll = (options.applyAll ?? apply) as Apply<unknown>
    const change: PendingChange = { queryKey, apply }
    changes.set([...changes.get(), change])
    try {
      const answer = async (): Promise<Answer<Reply>> => ({ reply: await send() })
      const find = async (): Promise<Answer<Reply> | undefined> =>
        (await isIncluded(queryKey, applyAll)) ? {} : undefined
      const { reply } = await (isSendSure ? answer() : sendChange({ send: answer, find, repeatCodes }))
      if (changes.get().includes(change)) {
        // What is being read now may be from before the change.
        await client.cancelQueries({ queryKey })
        changeCache(queryKey, ((reply !== undefined && confirm?.(reply)) || apply) as Apply<unknown>)
      }
      return reply
    } finally {
      changes.set(changes.get().filter((other) => other !== change))
      const isLast = !changes.get().some(concerns(queryKey))
      if (isReadAgain && isLast) void client.invalidateQueries({ queryKey })
      // Cancelled above before it had anything to show.
      else void client.refetchQueries({ queryKey, type: 'active', predicate: ({ state }) => state.data === undefined })
    }
  }

  return {
    changes,
    layOver,
    run,

    /** The data with the pending changes; undefined when the cache has none. */
    read<Data>(queryKey: QueryKey): Data | undefined {
      const data = client.getQueryData<Data>(queryKey)
      return data && layOver(queryKey, data)
    },
  }
}

/** A query's data with the pending changes laid over it. */
export function useWithPendingChanges<Data>(queryKey: QueryKey, data: Data): Data {
  const pending = pendingChangesOf(useQueryClient())
  const changes = useStore(pending.changes)
  const hash = hashKey(queryKey)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key by its content, and the changes that are laid over
  return useMemo(() => (data === undefined ? data : pending.layOver(queryKey, data)), [pending, changes, hash, data])
}

export function useIsChanging(queryKey: QueryKey): boolean {
  const changes = useStore(pendingChangesOf(useQueryClient()).changes)
  return changes.some((change) => partialMatchKey(queryKey, change.queryKey))
}
