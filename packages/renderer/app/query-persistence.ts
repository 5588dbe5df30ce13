import { type DehydratedState, dehydrate, hydrate, type QueryClient } from '@tanstack/react-query'
import {
  listLocalPreferenceKeys,
  readLocalPreference,
  writeLocalPreference,
} from '#renderer/foundation/browser/local-preference'
import { accessTokenDigest } from '#shared/account/access-token-digest'

declare module '@tanstack/react-query' {
  interface Register {
    queryMeta: {
      /**
       * Stored on disk for a quick start: all of the data, or what the function returns. Never for details, secrets or
       * signed URLs.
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
  /** A record with a different value is stale. */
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
  const key = KEY_PREFIX + scope
  if (readLocalPreference(key) === null) return 'empty'
  const queries = readStoredQueries({ scope, buster, maxAge }, now())
  if (queries === null) {
    writeLocalPreference(key, null)
    return 'discarded'
  }
  hydrate(client, { mutations: [], queries })
  return 'restored'
}

/** Returns null for a record that is missing, stale or damaged. What a clock that was ahead has dated is stale, too. */
function readStoredQueries(
  { scope, buster, maxAge = MAX_AGE_MS }: PersistenceSettings,
  nowMs: number,
): DehydratedQuery[] | null {
  const isFresh = (atMs: number) => atMs <= nowMs && nowMs - atMs <= maxAge
  try {
    const record = JSON.parse(readLocalPreference(KEY_PREFIX + scope) ?? '') as PersistedRecord
    if (!isFresh(record.timestamp) || record.buster !== buster) return null
    return record.clientState.queries.filter(({ state }) => isFresh(state.dataUpdatedAt))
  } catch {
    return null
  }
}

/** Other windows store their queries in the same record: of each query the newest result is kept. */
function mergeQueries(stored: readonly DehydratedQuery[], own: readonly DehydratedQuery[]): DehydratedQuery[] {
  const oldestFirst = [...stored, ...own].sort((a, b) => a.state.dataUpdatedAt - b.state.dataUpdatedAt)
  return [...new Map(oldestFirst.map((query) => [query.queryHash, query])).values()]
}

/** Also covers a former user whose token was lost between two runs, so that nobody signed out. */
function removeOtherRecords(settings: PersistenceSettings | null): void {
  for (const key of listLocalPreferenceKeys(KEY_PREFIX)) {
    if (settings === null || key !== KEY_PREFIX + settings.scope) writeLocalPreference(key, null)
  }
}

/** Writes the queries marked for it, a moment after they changed. */
function keepPersisted(client: QueryClient, { scope, buster }: PersistenceSettings): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined

  function write(): void {
    timer = undefined
    const { queries } = dehydrate(client, {
      shouldDehydrateMutation: () => false,
      shouldDehydrateQuery: ({ meta, state }) => meta?.persist !== undefined && state.data !== undefined,
    })
    const stored = readStoredQueries({ scope, buster }, Date.now()) ?? []
    const clientState = { mutations: [], queries: mergeQueries(stored, queries.map(toPersistedQuery)) }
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

/** Restored data is shown at once but still refetched. */
function toPersistedQuery({ meta, state, ...query }: DehydratedQuery): DehydratedQuery {
  const data = typeof meta?.persist === 'function' ? meta.persist(state.data as never) : state.data
  // A failed refresh is not stored with the data: the next start shows the data and tries again.
  const settled = { status: 'success', error: null, fetchFailureReason: null, fetchMeta: null } as const
  return { ...query, state: { ...state, ...settled, data, isInvalidated: true } }
}

/** Keeps the cache to one account: what belonged to the last one is gone before the next one is shown. */
export function createQueryAuthBoundary(client: QueryClient, version: string) {
  let current: { readonly settings: PersistenceSettings; readonly stop: () => void } | null = null

  return {
    reconcile(token: string): void {
      const settings = persistenceSettings(token, version)
      removeOtherRecords(settings)
      if (settings?.scope === current?.settings.scope) return
      // The last user's screens stay mounted for a moment, and would fetch again what is deleted here.
      const { queries, ...others } = client.getDefaultOptions()
      client.setDefaultOptions({ ...others, queries: { ...queries, enabled: settings !== null } })
      if (current !== null) {
        current.stop()
        client.clear()
      }
      if (settings !== null) restorePersistedQueryCache(client, settings)
      current = settings && { settings, stop: keepPersisted(client, settings) }
    },
  }
}
