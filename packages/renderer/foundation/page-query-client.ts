import { QueryClient } from '@tanstack/react-query'
import { classifyRequestError, isTimeoutError } from './errors/classify-request-error'
import { FetchReportingQueryCache } from './errors/fetch-reporting-query-cache'
import { addRendererBreadcrumb } from './telemetry/renderer-reporter'

const MAX_RETRIES = 2

let client: QueryClient | undefined

/** The page's one query client, for work that goes on without a screen. Components use `useQueryClient`. */
export function getPageQueryClient(): QueryClient {
  client ??= createPageQueryClient()
  return client
}

function createPageQueryClient(): QueryClient {
  return new QueryClient({
    queryCache: new FetchReportingQueryCache(addRendererBreadcrumb),
    defaultOptions: {
      // The core works offline, and a backend call must fail instead of being paused silently.
      mutations: { networkMode: 'always' },
      queries: {
        networkMode: 'always',
        refetchOnReconnect: true,
        // A service that hangs is asked only once more: by then, somebody has been waiting for long.
        retry: (failures, error) => failures < (isTimeoutError(error) ? 1 : MAX_RETRIES) && isTransientError(error),
      },
    },
  })
}

export function isTransientError(error: unknown): boolean {
  const { type } = classifyRequestError(error)
  return type === 'network' || type === 'server'
}
