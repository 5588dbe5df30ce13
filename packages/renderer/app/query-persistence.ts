import { type DehydratedState, dehydrate, hydrate, type QueryClient } from '@tanstack/react-query'
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { accessTokenDigest } from '#shared/account/access-token-digest'

declare module '@tanstack/react-query' {
  interface Register {
    queryMeta: {
      /**
       * Kept on disk for a quick start, whole or what the function leaves of it. Never for details, secrets, or addresses
       * that open a file to whoever has them.
       */
      readonly persist?: true | ((data: never) => unknown)
    }
  }
}

const KEY_PREFIX = 'tessaloom.query-cache:'
const MAX_AGE_MS = 24 * 60 * 60_000
const WRITE_DELAY_MS = 1000

export interface PersistenceSettings {
  /** The storage slot of one sign-in. */
  readonly scope: string
  /** A record with another one is stale. */
  readonly buster: string
  readonly maxAge?: number
}

interface PersistedRecord {
  readonly timestamp: number
  readonly buster: string
  readonly clientState: DehydratedState
}

/** Null when nobody is signed in: then nothing is kept. */
export function persistenceSettings(token: string, version: string): PersistenceSettings | null {
  return token === '' ? null : { scope: accessTokenDigest(token), buster: version }
}

/** Fills the cache from the last run. A stale or damaged record is removed. */
export function restorePersistedQueryCache(
  client: QueryClient,
  { scope, buster, maxAge = MAX_AGE_MS }: PersistenceSettings,
  now: () => number = Date.now,
): 'empty' | 'discarded' | 'restored' {
  const text = readLocalPreference(KEY_PREFIX + scope)
  if (text === null) return 'empty'
  try {
    const record = JSON.parse(text) as PersistedRecord
    const isFresh = record.timestamp > 0 && now() - record.timestamp <= maxAge && record.buster === buster
    if (!isFresh) throw new Error('The record is stale')
    hydrate(client, record.clientState)
    return 'restored'
  } catch {
    writeLocalPreference(KEY_PREFIX + scope, null)
    return 'discarded'
  }
}

/** Writes the queries marked for it, a moment after they changed. */
function keepPersisted(client: QueryClient, { scope, buster }: PersistenceSettings): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined

  function write(): void {
    timer = undefined
    const { queries } = dehydrate(client, {
      shouldDehydrateMutation: () => false,
      shouldDehydrateQuery: ({ meta, state }) => meta?.persist !== undefined && state.status === 'success',
    })
    const clientState = { mutations: [], queries: queries.map(toPersistedQuery) }
    const record: PersistedRecord = { timestamp: Date.now(), buster, clientState }
    // A full storage only costs the quick start.
    writeLocalPreference(KEY_PREFIX + scope, JSON.stringify(record))
  }

  const stopListening = client.getQueryCache().subscribe(({ type, query }) => {
    if (type === 'updated' && query.meta?.persist) timer ??= setTimeout(write, WRITE_DELAY_MS)
  })
  return () => {
    stopListening()
    clearTimeout(timer)
  }
}

type DehydratedQuery = DehydratedState['queries'][number]

/** What comes back from disk is shown at once and fetched anew all the same. */
function toPersistedQuery({ meta, state, ...query }: DehydratedQuery): DehydratedQuery {
  const data = typeof meta?.persist === 'function' ? meta.persist(state.data as never) : state.data
  return { ...query, state: { ...state, data, isInvalidated: true } }
}

/** Keeps the cache to one account: what belonged to the last one is gone before the next one is shown. */
export function createQueryAuthBoundary(client: QueryClient, version: string) {
  let current: { readonly settings: PersistenceSettings; readonly stop: () => void } | null = null

  return {
    reconcile(token: string): void {
      const settings = persistenceSettings(token, version)
      if (settings?.scope === current?.settings.scope) return
      if (current !== null) {
        current.stop()
        writeLocalPreference(KEY_PREFIX + current.settings.scope, null)
        client.clear()
      }
      if (settings !== null) restorePersistedQueryCache(client, settings)
      current = settings && { settings, stop: keepPersisted(client, settings) }
    },
  }
}
