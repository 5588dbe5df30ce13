import { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createQueryAuthBoundary, persistenceSettings, restorePersistedQueryCache } from './query-persistence'

const DAY_MS = 24 * 60 * 60_000
const KEPT = {
  queryKey: ['user', 'profile'],
  queryFn: () => ({ name: 'Ida', avatar: 'https://files/1?signature=secret' }),
  meta: { persist: ({ name }: { name: string }) => ({ name }) },
}
const stored = new Map<string, string>()

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  stored.clear()
  const localStorage = {
    get length() {
      return stored.size
    },
    key: (index: number) => [...stored.keys()][index],
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  }
  vi.stubGlobal('window', { localStorage })
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Lets a page fetch its queries for a token, long enough to store them. */
async function keepQueries(token: string) {
  const client = new QueryClient()
  const boundary = createQueryAuthBoundary(client, '1.0')
  boundary.reconcile(token)
  await client.fetchQuery(KEPT)
  await client.fetchQuery({ queryKey: ['mcp-access'], queryFn: () => 'secret' })
  await vi.runOnlyPendingTimersAsync()
  return { client, boundary }
}

function restore(token: string, version: string, ageMs: number) {
  const client = new QueryClient()
  const settings = persistenceSettings(token, version)
  if (settings === null) throw new Error('Nobody is signed in')
  const outcome = restorePersistedQueryCache(client, settings, () => Date.now() + ageMs)
  return { outcome, data: client.getQueryData(KEPT.queryKey) }
}

test('stores marked queries under a key that does not reveal the token', async () => {
  await keepQueries('tok-1')
  expect(stored.size).toBe(1)
  expect(JSON.stringify([...stored])).not.toMatch(/tok-1|secret/)
  expect(restore('tok-1', '1.0', 0)).toEqual({ outcome: 'restored', data: { name: 'Ida' } })
})

test.each([
  { record: 'of this very moment a day ago', token: 'tok-1', version: '1.0', ageMs: DAY_MS, outcome: 'restored' },
  { record: 'older than a day', token: 'tok-1', version: '1.0', ageMs: DAY_MS + 1, outcome: 'discarded' },
  { record: 'of a clock that was ahead', token: 'tok-1', version: '1.0', ageMs: -DAY_MS, outcome: 'discarded' },
  { record: 'of another version', token: 'tok-1', version: '1.1', ageMs: 0, outcome: 'discarded' },
  { record: 'of another account', token: 'tok-2', version: '1.0', ageMs: 0, outcome: 'empty' },
])('a record $record is $outcome', async ({ token, version, ageMs, outcome }) => {
  await keepQueries('tok-1')
  expect(restore(token, version, ageMs).outcome).toBe(outcome)
  expect(stored.size).toBe(outcome === 'discarded' ? 0 : 1)
})

test('a damaged record is removed', () => {
  stored.set(`tessaloom.query-cache:${persistenceSettings('tok-1', '1.0')?.scope}`, '{"timestamp":1')
  expect(restore('tok-1', '1.0', 0).outcome).toBe('discarded')
  expect(stored.size).toBe(0)
})

test('signing out leaves nothing of the account, in memory or on disk', async () => {
  const { client, boundary } = await keepQueries('tok-1')
  boundary.reconcile('')
  await vi.runOnlyPendingTimersAsync()
  expect({ data: client.getQueryData(KEPT.queryKey), stored: stored.size }).toEqual({ data: undefined, stored: 0 })
})

test.each(['', 'tok-2'])('removes the record of a lost token when the next run starts with "%s"', async (token) => {
  await keepQueries('tok-1')
  createQueryAuthBoundary(new QueryClient(), '1.0').reconcile(token)
  expect(stored.size).toBe(0)
})

test('two windows keep each other’s queries', async () => {
  const other = new QueryClient()
  createQueryAuthBoundary(other, '1.0').reconcile('tok-1')
  await keepQueries('tok-1')
  await other.fetchQuery({ queryKey: ['topic', 'list'], queryFn: () => ['Garden'], meta: { persist: true } })
  await vi.runOnlyPendingTimersAsync()
  expect(restore('tok-1', '1.0', 0).data).toEqual({ name: 'Ida' })
  expect([...stored.values()].join()).toContain('Garden')
})
