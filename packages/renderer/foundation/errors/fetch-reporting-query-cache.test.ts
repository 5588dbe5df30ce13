import { QueryClient } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { FetchReportingQueryCache, withQueryFetchReporting } from './fetch-reporting-query-cache'

/** Runs one query whose attempts fail as often as told, and lists what was reported and noted. */
async function fetchFailing(failures: number, attempts: number) {
  const log: unknown[] = []
  const queryCache = new FetchReportingQueryCache((_category, message, data) => log.push([message, data]))
  const client = new QueryClient({ queryCache, defaultOptions: { queries: { retry: attempts - 1, retryDelay: 0 } } })
  let attempt = 0
  await client
    .fetchQuery({
      queryKey: ['notes'],
      queryFn: async (context) => {
        attempt += 1
        if (attempt > failures) return 'notes'
        const error = new Error(`attempt ${attempt}`)
        withQueryFetchReporting(context).fetchErrorReporting?.defer(error, () => log.push(error.message))
        throw error
      },
    })
    .catch(() => {})
  return log
}

const failed = (failedAttempts: number) => ['query fetch attempt failed', { failedAttempts }]

test('a fetch that recovers is not reported', async () => {
  expect(await fetchFailing(2, 3)).toEqual([failed(1), failed(2), ['query fetch recovered', { failedAttempts: 2 }]])
})

test('a fetch that fails for good is reported once, for its last failure', async () => {
  expect(await fetchFailing(3, 3)).toEqual([failed(1), failed(2), failed(3), 'attempt 3'])
})
