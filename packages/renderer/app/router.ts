import { QueryClient } from '@tanstack/react-query'
import { createRouter, lazyRouteComponent } from '@tanstack/react-router'
import { classifyRequestError } from '../foundation/errors/classify-request-error'
import { FetchReportingQueryCache } from '../foundation/errors/fetch-reporting-query-cache'
import { reportRouteBoundaryError } from '../foundation/errors/report-route-boundary-error'
import { getPlatform } from '../foundation/platform/platform'
import { createPageHistory } from '../foundation/routing/page-history'
import { currentAccessToken, subscribeAccount } from '../foundation/session/session'
import { addRendererBreadcrumb } from '../foundation/telemetry/renderer-reporter'
import { createQueryAuthBoundary } from './query-persistence'
import { routeTree } from './route-tree'

const MAX_RETRIES = 2

declare module '@tanstack/react-router' {
  interface Register {
    router: ReturnType<typeof createPageRouter>
  }
}

export function createPageRouter() {
  const queryClient = createPageQueryClient()
  const boundary = createQueryAuthBoundary(queryClient, getPlatform().env.version)
  subscribeAccount(() => boundary.reconcile(currentAccessToken()))
  const router = createRouter({
    routeTree,
    context: { queryClient },
    history: createPageHistory(),
    defaultPreload: 'intent',
    defaultErrorComponent: lazyRouteComponent(() => import('./route-failure'), 'RouteFailure'),
    defaultNotFoundComponent: lazyRouteComponent(() => import('./unknown-route'), 'UnknownRoute'),
    defaultOnCatch: (error) => reportRouteBoundaryError(error, router.state.matches.at(-1)?.routeId ?? ''),
  })
  return router
}

function createPageQueryClient(): QueryClient {
  return new QueryClient({
    queryCache: new FetchReportingQueryCache(addRendererBreadcrumb),
    defaultOptions: {
      // Without a network the core still answers, and a call of the backend has to fail instead of waiting in silence.
      mutations: { networkMode: 'always' },
      queries: {
        networkMode: 'always',
        refetchOnReconnect: true,
        retry: (failures, error) => failures < MAX_RETRIES && isTransient(error),
      },
    },
  })
}

function isTransient(error: unknown): boolean {
  const { type } = classifyRequestError(error)
  return type === 'network' || type === 'server'
}
