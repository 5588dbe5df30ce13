import { hashKey, partialMatchKey, type QueryClient, type QueryKey, useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { createExternalStore } from '../browser/external-store'
import { useStore } from '../browser/use-store'
import { subscribeAuthChange } from '../session/session'

type Apply<Data> = (data: Data, queryKey: QueryKey) => Data

interface PendingChange {
  readonly queryKey: QueryKey
  readonly apply: Apply<unknown>
}

export interface OptimisticChange<Data, Reply> {
  /** The keys of all queries that the change concerns begin with it. */
  readonly queryKey: QueryKey
  /** Gives the data as it is with the change. */
  readonly apply?: Apply<Data>
  send(): Promise<Reply>
  /** Puts what the backend has answered into the data, in place of `apply`. */
  readonly confirm?: (reply: Reply) => Apply<Data> | undefined
  /** False where the reply is all there is to know. */
  readonly isReadAgain?: boolean
  /** Changes of one queue are sent in order; by default those of the same lists. */
  readonly queue?: string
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
  let inTurn = createKeyedQueue()
  // The keys of many changes fit the lists of every account, also those of the next user.
  subscribeAuthChange(() => {
    changes.set([])
    inTurn = createKeyedQueue()
  })

  function layOver<Data>(queryKey: QueryKey, data: Data): Data {
    return changes
      .get()
      .filter(concerns(queryKey))
      .reduce((shown, { apply }) => apply(shown, queryKey) as Data, data)
  }

  /** The rest of a list is as old as before. */
  function changeCache(queryKey: QueryKey, apply: Apply<unknown>): void {
    for (const [key, data] of client.getQueriesData({ queryKey })) {
      const updatedAt = client.getQueryState(key)?.dataUpdatedAt
      if (data !== undefined) client.setQueryData(key, apply(data, key), { updatedAt })
    }
  }

  /** Shows the change until it is answered. One that is sent again must not arrive after a later one. */
  async function run<Data, Reply>(options: OptimisticChange<Data, Reply>): Promise<Reply> {
    const { queryKey, send, confirm, isReadAgain = true, queue = hashKey(queryKey) } = options
    const apply = (options.apply ?? ((data) => data)) as Apply<unknown>
    const change: PendingChange = { queryKey, apply }
    changes.set([...changes.get(), change])
    async function submit(): Promise<Reply> {
      const reply = await send()
      if (changes.get().includes(change)) {
        // What is being read now may be from before the change.
        await client.cancelQueries({ queryKey })
        changeCache(queryKey, (confirm?.(reply) ?? apply) as Apply<unknown>)
      }
      return reply
    }
    try {
      return await inTurn(queue, submit)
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
